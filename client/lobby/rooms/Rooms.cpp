/*
 * Asks the hall for a room, joins one through a function registered by name, reports how sharing
 * went and fills picture rows. open turns a Wish into one service call and leads the outcomes back
 * to the wish's callbacks; the number that it hands over as text has the form that join takes.
 * joinByNumber gives join to the number pad as its callback.
 */
#include "lobby/rooms/Rooms.h"

#include "engine/ui/Button.h"
#include "framework/JsonUtil.h"
#include "framework/layout/QELReader.h"
#include "session/services/MissingCoins.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "ui/NumInputCenterController.h"
#include "ui/Texts.h"
#include "wire/game2.h"

namespace rooms {

namespace {
constexpr int TooManyRooms = 427; // an HTTP status
constexpr engine::Color3 White{255, 255, 255};
constexpr engine::Color3 Touched{240, 240, 240};
} // namespace

// onOpened has no default, so each wish must set it: an empty std::function throws when called.
void open(Wish wish) {
    const auto tellNumber = [onOpened = std::move(wish.onOpened)](const service::Reply& reply) {
        onOpened(std::to_string(JsonUtil::getInt(reply.body, game2::Id)));
        MessageController::tipRes("main", "msg33"); // over what that has opened
    };
    // The refusal is explained to the player before the caller acts on the code.
    const auto refuse = [onRefused = std::move(wish.onRefused)](const service::Reply& reply) {
        service::explainRefusal(reply);
        onRefused(reply.code);
    };
    service::ask({.path = "/rest/game2/room",
                  .texts = std::move(wish.form),
                  .keys = service::Game,
                  .onAnswered = std::move(wish.onEnd),
                  .onSuccess = tellNumber,
                  .onRefused = refuse,
                  .tips = {{TooManyRooms, "create_room_max"}},
                  .owner = wish.owner,
                  .changesCoins = true, // it may cost some
                  .wish = service::newWish()});
}

void join(const std::string& number) { fn::FunctionFactory::getInstance()->invoke("joinRoom", number); }

void joinByNumber(engine::Node* parent, const std::string& mode) {
    NumInputCenterController::showSelectRoom(parent, mode, join);
}

void hearShareResults() {
    // Nothing of the screen is captured, so the function can outlive it. Only the word before the
    // first space counts: "shareFault 3" gives msg32, and an answer without a space is taken
    // whole.
    qel::QELDirector::getInstance()->addFunction("sharegame_callback", [](const std::string& answer) {
        const std::string result = answer.substr(0, answer.find(' '));
        const char* key = result == "shareSuccess" ? "msg31" : result == "shareFault" ? "msg32" : nullptr;
        MessageController::tip(key ? ui::text(key) : "");
    });
}

void fillPictureRow(qel::QELReader* row, const std::string& frame, std::function<void()> onTap) {
    auto* button = row->find<engine::Button>("visit");
    if (!button) return;
    button->setName(frame);
    button->setNormalPicture(frame, engine::PictureSource::Frame);
    button->setPressedPicture(frame, engine::PictureSource::Frame);
    button->setOnTouch([onTap = std::move(onTap)](engine::Widget* sender, engine::TouchPhase phase) {
        // A moving finger keeps the colour. Ended and Cancelled both restore it, but only Ended
        // taps, and that last, as onTap may open another screen.
        if (phase == engine::TouchPhase::Moved) return;
        sender->setColor(phase == engine::TouchPhase::Began ? Touched : White);
        if (phase == engine::TouchPhase::Ended) onTap();
    });
}

} // namespace rooms
