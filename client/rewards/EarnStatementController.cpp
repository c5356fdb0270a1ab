/*
 * Lists the user's earnings statements and lets him ask for the settlement of those still open.
 * Each row shows either a button or a status, depending on the statement's state. Both the answer
 * to a settlement request and an outcome reported through "settlement_callback" load the list
 * again, so the rows follow the server's state and are not altered locally.
 */
#include "rewards/EarnStatementController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/services/ServiceCall.h"
#include "ui/Texts.h"
#include "wire/earn2.h"

#include <algorithm>

using qel::StringUtil;

namespace {

constexpr int TapPause = 2; // seconds
constexpr int LongestText = 50;

constexpr int Open = 0;
struct State {
    int state;
    const char* key; // of its text
};
// Open is left out because such a row has a button and no status. A state found neither here nor
// there, such as 3, shows the status label with whatever text it already has.
constexpr State States[] = {{1, "earn_asked"}, {2, "earn_settled"}, {4, "earn_deleted"}};

} // namespace

void EarnStatementController::onEnter() {
    QELController::onEnter();
    statements_.open(this, "layout/earnstatement_item.qel", {"/rest/earn2/statements", earn2::Start, earn2::Count},
                     [this](const rapidjson::Document& reply) {
                         statements_.show(JsonUtil::getArray(reply),
                                          [this](qel::QELReader* row, const rapidjson::Value& statement) {
                                              fillRow(row, statement);
                                          });
                     });
    // Needs the list opened above, which holds the address and the handler of the reply.
    loadData();
    qel::QELDirector::getInstance()->addFunction(
        "settlement_callback",
        [this](const std::string& outcome) {
            // An empty outcome does not cause a new load.
            if (!outcome.empty()) loadData();
        },
        this);
}

void EarnStatementController::loadData() { statements_.load(); }

void EarnStatementController::fillRow(qel::QELReader* row, const rapidjson::Value& statement) {
    row->setLabelString("title", StringUtil::format(ui::text("earn_amount"), LongestText,
                                                    JsonUtil::getString(statement, earn2::Amount)));
    row->setLabelString(
        "detail", StringUtil::format(ui::text("earn_time"), LongestText, JsonUtil::getString(statement, earn2::Day)));
    const int id = JsonUtil::getInt(statement, earn2::Number);
    const int state = JsonUtil::getInt(statement, earn2::State);
    // Searches by the state member and gives the end of the table when the state is not listed.
    const auto* known = std::ranges::find(States, state, &State::state);
    if (known != std::end(States)) row->setLabelString("status", ui::text(known->key));
    row->setNodeVisiable("status", state != Open);
    // State 0 with id 7 shows the button; state 0 with id 0 shows neither button nor status, as
    // there is no statement to name in a request.
    row->setNodeVisiable("visit", state == Open && id >= 1);
    row->addClickDelayEventListener("visit", TapPause, [this, id] { settle(id); });
}

// The list is loaded again after a refusal too, so a statement settled elsewhere in the meantime
// loses its button. The server's message is shown only on success here, and the coins are marked
// as possibly changed.
void EarnStatementController::settle(int id) {
    service::ask({.path = "/rest/earn2/settlement",
                  .values = {{earn2::Statement, std::to_string(id)}},
                  .keys = {earn2::Code, earn2::Message},
                  .onAnswered = [this] { loadData(); }, // whatever has come of it
                  .onSuccess = &service::Reply::runMessage,
                  .owner = this,
                  .changesCoins = true,
                  .wish = service::newWish()});
}
