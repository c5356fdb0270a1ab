// Every change of the user's coins, the latest first, ten at a time.
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "framework/StringUtil.h"
#include "profile/HistoryRow.h"
#include "ui/PagedList.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"

#include <algorithm>

using qel::StringUtil;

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
    const long long amount = JsonUtil::getLong(change, "Z");
    fillHistoryRow(row, JsonUtil::getString(change, "16"), JsonUtil::getString(change, "13"), amount,
                   StringUtil::getNumberByEurope(amount));
    ui::shrinkTo(row->setLabelString("total", StringUtil::getNumberByEurope(JsonUtil::getLong(change, "l"))),
                 row->getPropertyFloat("valueWidth"));
}

} // namespace

void UserScoreController::onEnter() {
    QELController::onEnter();
    reader->setNodeVisiable("page", false);
    changes_.open(this, "layout/user_item.qel", {"/rest/game2/scores", "37", "38"},
                  [this](const rapidjson::Document& reply) { loadUserScoresResult(reply); });
    changes_.loadAfter(OpeningDelay);
}

void UserScoreController::loadUserScoresResult(const rapidjson::Document& reply) {
    if (!JsonUtil::getValue(reply, "n").IsArray()) return;
    constexpr int PageSize = ui::PagedList::PageSize;
    const int total = JsonUtil::getInt(reply, "l");
    const int pages = std::max(1, total / PageSize + (total % PageSize > 0));
    const std::string format = ui::text("page_text");
    reader->setLabelString("page", StringUtil::fill(format, changes_.start() / PageSize + 1, pages));
    reader->setNodeVisiable("page", true);
    changes_.show(JsonUtil::getArray(reply, "n"), fillRow, total);
}
