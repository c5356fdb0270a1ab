// Turns what the platform answers into notices in the event queue, and counts connections for the statistics.
#pragma once

#include <string>

class DDZCallback {
public:
    static void callRoomConnected(const std::string& host, int port);
    static void callRoomConnectFailed(const std::string& host, int port);
    static void callRoomDisconnected(bool flag);
    static void callRoomDataRecv(const void* data, unsigned int length);

    static void callMasterConnected();
    static void callMasterConnectFailed(const std::string& host, int port);
    static void callMasterDisconnected();

    static void callRemoveChargeLoading();
    static void callAvatarChange(const void* data, int length);
    // The code signs the user in when the state is "login"; otherwise it only proves who the user is.
    static void callWeixinLoginSuccess(const std::string& code, const std::string& state);
    static void callWeixinLoginRetrun();
    static void callWeixinShareSuccess(const std::string& share);
    static void callWeixinPaySuccess(const std::string& payment);
};
