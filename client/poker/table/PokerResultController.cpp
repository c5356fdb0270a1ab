/*
 * Fills the list of results from the message text in the scene owner's user data, one row for each
 * entry under Results. The list is opened first, so without that text it simply stays without
 * rows.
 */
#include "poker/table/PokerResultController.h"

#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "poker/kit/PokerPlayerManager.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "wire/pokertable.h"

using namespace pokertable;

void PokerResultController::onEnter() {
    QELController::onEnter();
    players_.open(this, "listView", "layout/poker_result_item.qel");
    const std::string* text = owner()->userData<std::string>();
    if (!text) return;
    const rapidjson::Document message = JsonUtil::getDocument(*text);
    const PokerPlayer* mine = PokerPlayerManager::getInstance()->getMine();
    // Taken once, before the rows are built, and captured by value; 0 stands in when the own
    // player is not known.
    const int ownPosition = mine ? mine->position : 0;
    players_.show(JsonUtil::getArray(message, Results),
                  [ownPosition](qel::QELReader* row, const rapidjson::Value& entry) {
                      const std::int64_t change = JsonUtil::getLong(entry, Change);
                      ui::setShortText(row->find<engine::Label>("name"), JsonUtil::getString(entry, Name));
                      // Just one of the two labels is written for a row, and a change of 0 goes to
                      // "lost".
                      row->setLabelString(change > 0 ? "won" : "lost", MainUtil::formatChange(change));
                      row->setLabelString("score", qel::StringUtil::getNumberByEurope(JsonUtil::getLong(entry, Coins)));
                      row->setNodeVisiable("own", JsonUtil::getInt(entry, Position) == ownPosition);
                  });
}
