// The first screen. It tells the director where the servers are and tries to sign the user in by itself: then the lobby
// follows, else the login screen, also after half a minute without an answer. When the user is known and the hall
// cannot be loaded, he is offered another try.
#pragma once

#include "framework/QELController.h"

class LoadingController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    // From now on the session ends when the server answers any request of the user by 403.
    static void setTimeout();

    QEL_COMPONENT(LoadingController)

private:
    void startLoading();
    void readReply(const rapidjson::Document& reply);
    void showLoginAfter(float seconds);
};
