// The programme that rewards invitations: the user's own link as a code, ways to pass it on, and who has invited him.
#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/QELController.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/ConfirmController.h"
#include "ui/Load.h"
#include "ui/MessageController.h"
#include "ui/QrPicture.h"
#include "ui/ShortText.h"
#include "ui/Texts.h"
#include "wire/earn2.h"

using qel::StringUtil;

// One reply fills the whole page: the texts, the inviter, the link and the agent's button.
// Membership is not part of that reply but is read from the session, so showAgent() runs after the
// reply and again whenever a purchase or "refreshData" is reported.
class EarnInviteController : public qel::QELController {
public:
    void onEnter() override;
    void onExit() override;
    void loadData();

    QEL_COMPONENT(EarnInviteController)

private:
    void show(const rapidjson::Document& reply);
    void showLink(const std::string& link);
    void showAgent();
    void showText(const char* label, const std::string& text);
};

namespace {

constexpr int AgentService = 3;

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

// The picture's path is copied into the closure, as the user confirms only later; until then
// nothing is saved.
void askToSave(const std::string& picture) {
    ConfirmController::confirm(ui::text("earn_save_ask"),
                               [picture](engine::Widget*) { bus()->invoke("platform", "download file " + picture); });
}

} // namespace

void EarnInviteController::onEnter() {
    QELController::onEnter();
    qel::QELDirector* director = qel::QELDirector::getInstance();
    // Nobody's: the phone may take longer than the user looks at this page.
    director->addFunction("download_callback", [](const std::string& result) { MessageController::tip(result); });
    director->addFunction(
        "buy_callback", [this](const std::string&) { showAgent(); }, this);
    // The shop may lie above this page when the membership is bought.
    engine::notifications().observe(
        "refreshData", [this](const std::any&) { showAgent(); }, this);
    // Comes after the handlers are set, so a purchase reported while the reply is awaited is not
    // missed.
    loadData();
}

void EarnInviteController::onExit() {
    // The observer captures this page, so it has to be removed before the page goes.
    engine::notifications().removeAll(this);
    QELController::onExit();
}

// A refusal hides only the text node; show() does not run then, so the buttons get no listeners.
void EarnInviteController::loadData() {
    ui::load(owner(), {.url = "/rest/earn2/invite",
                       .onAnswered = [this](const rapidjson::Document& reply) { show(reply); },
                       .onRefused = [this](int) { reader->setNodeVisiable("textNode", false); },
                       .owner = this});
}

// An empty text hides its label, and a later text shows it again.
void EarnInviteController::showText(const char* label, const std::string& text) {
    ui::setShortText(reader->find<engine::Label>(label), text);
    reader->setNodeVisiable(label, !text.empty());
}

void EarnInviteController::show(const rapidjson::Document& reply) {
    const std::string inviter = JsonUtil::getString(reply, earn2::Inviter);
    const int inviterId = JsonUtil::getInt(reply, earn2::InviterNumber);
    const std::string agentCommand = JsonUtil::getString(reply, earn2::AgentCommand);
    // The first of several lines says what there is to win.
    const std::string text = JsonUtil::getString(reply, earn2::Text);
    // "Win coins\nInvite a friend\nToday" gives the lead "Win coins" and leaves the other two
    // lines for the description. A text of one line has no lead and goes into the description
    // whole.
    const std::size_t lead = text.find('\n');
    showText("inviteLead", lead == text.npos ? "" : text.substr(0, lead));
    showText("inviteDesc", lead == text.npos ? text : text.substr(lead + 1));
    // A layout without a lead label gets the full text in the description, or the first line would
    // be lost.
    if (!reader->find("inviteLead")) reader->setLabelString("inviteDesc", text);
    showText("inviteName", inviter.empty() ? "" : StringUtil::format(ui::text("earn_inviter"), 100, inviter));
    // The button depends on the inviter's number and the label above on his name, so one can be
    // shown without the other. For number 42 the chat is opened with "u:42".
    reader->setNodeVisiable("inviterShow", inviterId > 0);
    reader->addClickEventListener("inviterShow",
                                  [inviterId] { bus()->invoke("showChat", "u:" + std::to_string(inviterId)); });
    showLink(JsonUtil::getString(reply, earn2::Link));
    reader->setNodeVisiable("agentBtn", !agentCommand.empty());
    // The command's text comes from the reply, and the bus is told so by naming the server as its
    // source.
    reader->addClickEventListener("agentBtn", [agentCommand] { bus()->invoke(agentCommand, fn::Source::Server); });
    // Must come last: for an agent it hides the button that the lines above may just have shown.
    showAgent();
}

void EarnInviteController::showLink(const std::string& link) {
    // Saving is offered only once the picture exists, so the code's button gets its listener in
    // this callback.
    ui::showQrPicture(this, link, [this](const std::string& picture) {
        reader->addClickEventListener("qrcodeBtn", [picture] { askToSave(picture); });
    });
    // The link and the path of its picture are handed to the window as parameters, after the word
    // "earn" and the invitation text.
    reader->addClickEventListener("inviteBtn", [this, link] {
        qel::QELDirector::getInstance()->addNode(
            owner(), "layout/invitetype.qel",
            StringUtil::fill("earn %s %s %s", ui::text("earn_invitation"), link, ui::qrPicturePath(link)));
    });
}

// Who is an agent already has a word for it in the place of the button.
void EarnInviteController::showAgent() {
    const bool isAgent = UserManager::getInstance()->containUserService(AgentService);
    reader->setNodeVisiable("agentLabel", isAgent);
    // Whoever is not an agent keeps the button as show() left it.
    if (!isAgent) return;
    reader->setNodeVisiable("agentBtn", false);
    auto* invite = reader->find("inviteBtn");
    const auto* place = reader->find("pos0");
    // The invitation button moves to a fixed place in the layout, so repeated calls do not shift
    // it further. A layout without either node is left as it is.
    if (invite && place) invite->setPosition(place->position());
}
