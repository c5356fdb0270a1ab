// Asks for a few words that go with a friend request. What was written and not sent is there again when the same player
// is asked, and what was refused in the next request to anybody.
#pragma once

#include "engine/ui/TextInput.h"
#include "social/SocialBaseController.h"

#include <functional>
#include <string>

class SocialHelloController : public SocialBaseController {
public:
    using Submit = std::function<void(const std::string& greeting)>;

    // Opens it over the parent, or over the running scene. Without a title it has the layout's. `onSubmit` is not
    // called when the player closes the dialog. `playerId` says whom the words are for.
    static void showHelloDialog(engine::Node* parent, const std::string& title, Submit onSubmit,
                                const std::string& playerId = "");

    // The dialog's user data.
    struct Greeting {
        std::string title;
        Submit onSubmit;
        std::string playerId;
    };

    void onEnter() override;
    void onExit() override;

    QEL_COMPONENT(SocialHelloController)

private:
    void submit();
    std::string draft() const; // the setting that keeps what was not sent

    engine::Weak<engine::TextInputWidget> edit_;
};
