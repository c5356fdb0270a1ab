/*
 * Fetches the hall's offers for a table and lets the player take one at a time. load() filters the
 * answer and hands over what can be drawn; take() registers its callbacks for the table, starts a
 * timer and only then sends the request. Whichever comes first, answer or timer, clears the
 * callbacks, which also opens take() again.
 */
#include "tables/Offers.h"

#include "engine/draw/SpriteFrame.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "ui/ActivityOffer.h"
#include "wire/game2/rewards.h"

namespace tables {

namespace activity = game2::activity;

namespace {

constexpr int HttpOk = 200;
constexpr float MostSeconds = 20; // nobody answers when the player has closed a question, or the part outside
constexpr const char* Timer = "offer";

// Dropping the doActivity callback also drops the shared_ptr that it holds; with that `taking_`
// expires and take() accepts the next tap.
void removeAnswers(qel::Owner table) {
    qel::QELDirector::getInstance()->unschedule(table, Timer);
    for (const char* name : {"buy_callback", "doActivity_callback"})
        fn::FunctionFactory::getInstance()->removeFunction(name, table);
}

} // namespace

void Offers::load(qel::Owner table, Show show) const {
    qel::QELDirector::getInstance()->httpGetJson(
        "/rest/game2/activities", {{activity::Place, "2"}},
        [pictures = pictures_, show = std::move(show)](int status, rapidjson::Document& activities) {
            if (status != HttpOk) return;
            std::vector<Offer> offers;
            for (const rapidjson::Value& entry : JsonUtil::getArray(activities)) {
                Offer offer{JsonUtil::getInt(entry, game2::Id),
                            qel::StringUtil::formatString(pictures, JsonUtil::getString(entry, activity::Button)),
                            JsonUtil::getString(entry, activity::Note), JsonUtil::getBool(entry, activity::IsTaken)};
                // An offer without its frame is left out, which keeps the promise of `picture`:
                // with "btn_over_%s.png" and the button "gift" the frame must be
                // "btn_over_gift.png".
                if (ui::canOffer(entry) && engine::spriteFrames().find(offer.picture))
                    offers.push_back(std::move(offer));
            }
            show(offers);
        },
        table);
}

void Offers::take(qel::Owner table, int id, std::function<void()> onTaken) {
    if (!taking_.expired()) return;
    const auto taking = std::make_shared<const int>(id);
    taking_ = taking;
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "buy_callback", [](const std::string&) {}, table);
    director->addFunction(
        "doActivity_callback",
        [table, taking, onTaken = std::move(onTaken)](const std::string& answer) {
            removeAnswers(table);
            if (answer.starts_with("doActivitySuccess")) onTaken();
        },
        table);
    director->schedule([table](float) { removeAnswers(table); }, 0, 0, MostSeconds, table, Timer);
    fn::FunctionFactory::getInstance()->invoke("doActivity", std::to_string(id) + " 1");
}

} // namespace tables
