// How the number of an item that the user owns has changed. Opened with the item's type.
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "profile/HistoryRow.h"
#include "session/services/ServiceCall.h"
#include "ui/RowList.h"
#include "wire/game2/shop.h"

class PropertyRecordController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(PropertyRecordController)

private:
    // Needs a type that is not empty; onEnter checks that before it plans the call.
    void loadUserScores(const std::string& propertyType);

    ui::RowList changes_;
};

namespace {

constexpr float OpeningDelay = 0.5f;

void fillRow(qel::QELReader* row, const rapidjson::Value& change) {
    const int amount = JsonUtil::getInt(change, game2::item::Change);
    fillHistoryRow(row, JsonUtil::getString(change, game2::item::Time),
                   JsonUtil::getString(change, game2::item::Reason), amount,
                   (amount >= 0 ? "+" : "") + std::to_string(amount));
}

} // namespace

void PropertyRecordController::onEnter() {
    QELController::onEnter();
    const std::string propertyType = owner()->userText();
    // Without a type there is no history to ask for, so the list is not even opened.
    if (propertyType.empty()) return;
    changes_.open(this, "listView", "layout/propertyrecord_item.qel");
    // The type is copied into the closure because the local is gone when the delay ends.
    changes_.loadAfter(OpeningDelay, [this, propertyType] { loadUserScores(propertyType); });
}

void PropertyRecordController::loadUserScores(const std::string& propertyType) {
    changes_.load("/rest/game2/property/history/" + service::pathSegment(propertyType), {},
                  [this](const rapidjson::Document& reply) {
                      // The rows stand under a key of the reply, not at its root, so the key has
                      // to be given to getArray.
                      changes_.show(JsonUtil::getArray(reply, game2::item::Changes), fillRow);
                  });
}
