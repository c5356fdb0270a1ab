// What those whom the user has invited have bought, and what it has earned him.
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "framework/StringUtil.h"
#include "ui/PagedList.h"
#include "ui/Texts.h"
#include "wire/earn2.h"

using qel::StringUtil;

// The paged list requests the orders and hands each reply to a handler that passes its array
// straight back to be shown. The rows have no buttons, so fillRow() needs nothing from the page.
class EarnOrderController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(EarnOrderController)

private:
    ui::PagedList orders_;
};

namespace {

constexpr float OpeningDelay = 1;
constexpr int LongestText = 50;

void fillRow(qel::QELReader* row, const rapidjson::Value& order) {
    // Captures the order by reference, which holds because the helper is used only within this
    // call.
    const auto text = [&order](const char* key) { return JsonUtil::getString(order, key); };
    row->setLabelString("time", text(earn2::Time));
    row->setLabelString("earn", StringUtil::format(ui::text("earn_share"), LongestText, text(earn2::Earned)));
    // Relation, buyer and product have to stand in the order in which the text "earn_order" takes
    // them.
    row->setLabelString("order", StringUtil::format(ui::text("earn_order"), LongestText, text(earn2::Relation),
                                                    text(earn2::Buyer), text(earn2::Product)));
}

} // namespace

void EarnOrderController::onEnter() {
    QELController::onEnter();
    orders_.open(this, "layout/earnorder_item.qel", {"/rest/earn2/orders", earn2::Start, earn2::Count},
                 [this](const rapidjson::Document& reply) { orders_.show(JsonUtil::getArray(reply), fillRow); });
    // Asks for the first page a second after opening.
    orders_.loadAfter(OpeningDelay);
}
