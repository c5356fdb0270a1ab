// Every change of the user's coins, the latest first, ten at a time.
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "framework/StringUtil.h"
#include "profile/HistoryRow.h"
#include "ui/PagedList.h"
#include "ui/ShortText.h"
#include "wire/game2.h"

using qel::StringUtil;

// The paged list sends the request with its start and size parameters and passes each reply to
// loadUserScoresResult(), which gives the rows and the total back to the same list. Opening it
// must therefore come before loading.
class UserScoreController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(UserScoreController)

private:
    void loadUserScoresResult(const rapidjson::Document& reply);

    ui::PagedList changes_;
};

namespace {

constexpr float OpeningDelay = 1;

void fillRow(qel::QELReader* row, const rapidjson::Value& change) {
    const long long amount = JsonUtil::getLong(change, game2::change::Amount);
    fillHistoryRow(row, JsonUtil::getString(change, game2::change::Time),
                   JsonUtil::getString(change, game2::change::Reason), amount, StringUtil::getNumberByEurope(amount));
    // The balance after the change can be long, so its label is shrunk to the width that the row's
    // own layout states in "valueWidth".
    ui::shrinkTo(
        row->setLabelString("total", StringUtil::getNumberByEurope(JsonUtil::getLong(change, game2::change::Coins))),
        row->getPropertyFloat("valueWidth"));
}

} // namespace

void UserScoreController::onEnter() {
    QELController::onEnter();
    changes_.open(this, "layout/user_item.qel", {"/rest/game2/scores", game2::page::Start, game2::page::Size},
                  [this](const rapidjson::Document& reply) { loadUserScoresResult(reply); });
    // The first page is asked for one second after the page opens, not at once.
    changes_.loadAfter(OpeningDelay);
}

void UserScoreController::loadUserScoresResult(const rapidjson::Document& reply) {
    // A reply without an array of changes is dropped here, so neither rows nor total reach the
    // list.
    if (!JsonUtil::getValue(reply, game2::page::Changes).IsArray()) return;
    // The total comes from the reply, since the array holds one page only.
    changes_.show(JsonUtil::getArray(reply, game2::page::Changes), fillRow,
                  JsonUtil::getInt(reply, game2::page::Total));
}
