// Those whom the user has invited.
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "lobby/ranks/RankRow.h"
#include "ui/MainUtil.h"
#include "ui/PagedList.h"
#include "ui/ShortText.h"
#include "wire/earn2.h"

// Loads the invitees page by page and builds a row for each, with place, name, level, picture and
// two buttons. The list calls the handler given in onEnter(), and that handler passes the rows
// back to the list.
class EarnInviteeController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(EarnInviteeController)

private:
    void fillRow(qel::QELReader* row, const rapidjson::Value& invitee, int place);

    ui::PagedList invitees_;
};

namespace {

constexpr float OpeningDelay = 1;
constexpr engine::Size AvatarSize{60, 60};

} // namespace

void EarnInviteeController::onEnter() {
    QELController::onEnter();
    const auto show = [this](const rapidjson::Document& reply) {
        // The counter lives inside the filler, hence mutable. It is made anew for each reply and
        // raised before use, so the first row filled from a reply gets place 1.
        const auto fill = [this, place = 0](qel::QELReader* row, const rapidjson::Value& invitee) mutable {
            fillRow(row, invitee, ++place);
        };
        invitees_.show(JsonUtil::getArray(reply), fill);
    };
    invitees_.open(this, "layout/earninvitee_item.qel", {"/rest/earn2/invitees", earn2::Start, earn2::Count}, show);
    // The list is opened first, since opening tells it what to request and who takes the reply.
    invitees_.loadAfter(OpeningDelay);
}

void EarnInviteeController::fillRow(qel::QELReader* row, const rapidjson::Value& invitee, int place) {
    const int id = JsonUtil::getInt(invitee, earn2::Number);
    const std::string name = JsonUtil::getString(invitee, earn2::Name);
    row->setLabelString("rankNum", std::to_string(place));
    // An invitee without a name still gets a text, so the label is never blank.
    ui::setShortText(row->find<engine::Label>("nameLabel"), name.empty() ? "unknow" : name);
    ui::setShortText(row->find<engine::Label>("levelNameLabel"), JsonUtil::getString(invitee, earn2::LevelName));
    // Despite its name, this label shows the number of rounds.
    row->setLabelString("timeLabel", JsonUtil::getString(invitee, earn2::Rounds));
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, JsonUtil::getString(invitee, earn2::Avatar),
                             JsonUtil::getInt(invitee, earn2::Gender), JsonUtil::getInt(invitee, earn2::Level),
                             AvatarSize, this);
    // Both buttons capture the id by value, because invitee refers to the reply and the tap comes
    // later. For id 42 the chat command gets "u:42".
    row->addClickEventListener("btn", [this, id] { openCardFromList(id, owner()); });
    row->addClickEventListener(
        "chatBtn", [id] { fn::FunctionFactory::getInstance()->invoke("showChat", "u:" + std::to_string(id)); });
}
