// Asks for a few words that go with a friend request. Words that have not got there are there again the next time.
#pragma once

#include "engine/ui/TextInput.h"
#include "social/SocialBaseController.h"

#include <functional>
#include <string>

class SocialHelloController : public SocialBaseController {
public:
    using Submit = std::function<void(const std::string& greeting)>;

    // Opens it over the parent, or over the running scene. Without a title it has the layout's. `onSubmit` is not
    // called when the player closes the dialog.
    static void showHelloDialog(engine::Node* parent, const std::string& title, Submit onSubmit);

    // The dialog's user data.
    struct Greeting {
        std::string title;
        Submit onSubmit;
    };

    void onEnter() override;
    void onExit() override;

    QEL_COMPONENT(SocialHelloController)

private:
    void submit();

    engine::Weak<engine::TextInputWidget> edit_;
};
