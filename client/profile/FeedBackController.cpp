// What the user wants to tell those who run the hall.
#include "engine/scene/Notifications.h"
#include "engine/ui/EditBox.h"
#include "framework/QELController.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/game2.h"

// Sends the text of the form to the hall. The submit button checks that there is something to
// send, then submitContent covers the board with the waiting sign and asks the service. The answer
// uncovers the board, and a success also thanks the user, tells the rest of the program to refresh
// its data and empties the field.
class FeedBackController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(FeedBackController)

private:
    void submitContent(const std::string& content);
    void tip(const char* key) { MessageController::tip(owner(), ui::text(key)); }
};

void FeedBackController::onEnter() {
    constexpr int TapPause = 2; // seconds
    QELController::onEnter();
    reader->addClickDelayEventListener("submit", TapPause, [this] {
        const auto* edit = reader->find<engine::EditBox>("contentEdit");
        // A missing field is treated like an empty one, and nothing is sent. Blanks count as text.
        if (!edit || edit->text().empty()) return tip("feedback_null");
        submitContent(edit->text());
    });
}

void FeedBackController::submitContent(const std::string& content) {
    engine::Node* board = reader->find("rootSprite");
    // Shown by hand over the board, as the request itself is told to show no waiting; onAnswered
    // takes it away.
    WaitingController::showDataWaiting(board);
    service::ask({.path = "/rest/game2/feedback",
                  .texts = {{game2::Text, content}},
                  .keys = service::Game,
                  .onAnswered = [board] { WaitingController::hideDataWaiting(board); },
                  .onSuccess =
                      [this, content](const service::Reply&) {
                          tip("feedback_ok");
                          engine::notifications().post("refreshData");
                          auto* edit = reader->find<engine::EditBox>("contentEdit");
                          if (edit && edit->text() == content) edit->setText(""); // else he has gone on writing
                      },
                  .owner = this,
                  .wish = service::newWish(),
                  .outlivesProgram = true,
                  .showsWaiting = false});
}
