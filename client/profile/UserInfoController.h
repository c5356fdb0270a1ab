// The user's own profile: picture, name, gender and figures, the code by which others find him, what is bound to the
// account, and the way out.
#pragma once

#include "engine/ui/Widget.h"
#include "framework/QELController.h"
#include "session/services/GameServices.h"

#include <functional>
#include <string>
#include <vector>

class UserInfoController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;

    void refreshUserAvatar();
    void refreshUserData();
    void postUserGender(int gender); // 1 female
    void postUserRealName(const std::string& name);
    static void postUserAvatar(const std::string& url, engine::Weak<UserInfoController> profile);

    // --- What is bound to the account (UserBindings.cpp)
    void loadUserBinds();
    void refreshUserBindBtns();
    void onInitBtns();
    void postUserBindWeChat(const std::string& code);
    void postLogout(GameServices::Forget forget = GameServices::Forget::Password);

    QEL_COMPONENT(UserInfoController)

private:
    void editAvatar();
    void editGender();
    void editName();
    void showFigures();
    void showScore();
    void showName();
    void showWhoHeIs();
    void showId();
    void showGender(int gender);
    // Asks the account's services; what fails or is refused says so itself.
    void post(const std::string& path, const qel::QELDirector::Params& texts,
              std::function<void(const rapidjson::Value& reply)> onSuccess, std::function<void()> onAnswered = {});
    void tip(const char* key);

    std::string shownName_; // by showName()

    void openBindings();
    bool areBindsKnown_ = false;
    std::vector<engine::Vec2> badgePlaces_;
    void onBindBtn(const std::string& kind);
    void confirmLogout();
    bool isLeaving_ = false; // the hall is asked whether he could come back
};
