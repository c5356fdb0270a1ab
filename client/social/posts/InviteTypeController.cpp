/*
 * Works out which ways of sharing can be offered, shows them as a centred row of buttons and
 * carries out the one that is tapped. onEnter splits the user data into fields, on which the texts
 * and links depend later. The choice of channels needs nothing but the kind, so it can be asked
 * for without a popup. inviteFriend writes an order for a module of the phone, or opens the list
 * of chats with the user data unchanged, and then closes the popup.
 */
#include "social/posts/InviteTypeController.h"

#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "framework/ConfigFunction.h"
#include "framework/StringUtil.h"
#include "ui/MessageController.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"

#include <algorithm>

using qel::StringUtil;
using ui::text;

namespace {

constexpr std::size_t MostBesidesOther = 3;

std::string call(const char* module, const std::string& argument) {
    return fn::FunctionFactory::getInstance()->invoke(module, argument);
}

} // namespace

void InviteTypeController::onEnter() {
    SocialBaseController::onEnter();
    argument_ = owner()->userText();
    if (argument_.empty()) return;
    const std::vector<std::string> words = StringUtil::splitString(argument_, " ");
    engine::log("InviteTypeController %s", words[0].c_str()); // the others are what a player writes
    // Fewer than three words leave the kind empty, and the channels are then chosen for an empty
    // kind.
    if (words.size() >= 3) {
        kind_ = words[0];
        id_ = words[1];
        text_ = words[2];
        if (words.size() >= 4) extra_ = words[3];
    }
    // Other kinds keep an empty action, by which link() recognises that the shared text may be the
    // address itself.
    if (kind_ == "room") action_ = "joinRoom";
    if (kind_ == "friend") action_ = "requestFriend";
    showChannels(channels(kind_));
}

// Without a list in its configuration the hall allows all.
std::vector<std::string> InviteTypeController::channels(const std::string& kind) {
    const std::vector<std::string> allowance = StringUtil::splitString(fn::config("SHARE_TYPE"), ";");
    const auto isAllowed = [&](const char* word) { return allowance.empty() || StringUtil::contains(allowance, word); };
    const auto isKind = [&](std::initializer_list<const char*> kinds) {
        return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
    };
    const bool hasSms = call("platform", "sendSmsSupport") == "true";
    const bool hasShareSheet = call("platform", "shareSupport") == "true";
    const bool hasWechat = fn::FunctionFactory::getInstance()->containsFunction("weixinapp") && isAllowed("weixinapp");
    const bool isLink = isKind({"earn", "new"});

    std::vector<std::string> offered;
    const auto offer = [&](const char* channel, bool isOffered) {
        if (isOffered) offered.emplace_back(channel);
    };
    offer("wechat", hasWechat);
    // The timeline is not offered for "room" and "friend"; timelineOrder has no text of its own
    // for them.
    offer("wechatTimeline", hasWechat && isKind({"game", "earn", "new"}));
    offer("gamefriend", isKind({"room", "game"}) && isAllowed("friend"));
    offer("gameshare", isKind({"game"}));
    offer("sms", hasSms && isAllowed("sms") && !isKind({"game", "earn", "new"}));
    // The kinds "earn" and "new" are links themselves and get this channel whatever the hall
    // allows. A "game" never does, and the rest depend on the allowance.
    offer("link", isLink || (!isKind({"game"}) && isAllowed("link")));
    // Has to be the last offer, as it counts those before it. A room with wechat, gamefriend, sms
    // and link has four and gets no "other"; without sms it has three, and "other" becomes the
    // fourth.
    offer("other", hasShareSheet && offered.size() <= MostBesidesOther);
    return offered;
}

void InviteTypeController::showChannels(const std::vector<std::string>& offered) {
    auto* board = reader->find("board");
    if (!board) return;
    const engine::Size size = board->contentSize();
    for (std::size_t i = 0; i < offered.size(); ++i) {
        const std::string& channel = offered[i];
        auto* item = qel::QELReader::create();
        auto* root = item->read("layout/invitetype_item.qel");
        if (!root) return;
        const float width = root->contentSize().width;
        root->setAnchorPoint({0.5f, 0.5f});
        // Spreads the items evenly about the middle of the board. With three items 100 wide on a
        // board of 600, they stand at 200, 300 and 400; with two, at 250 and 350.
        root->setPosition(size.width / 2 + width * (float(i) - float(offered.size() - 1) / 2), size.height / 2);
        // The item's layout holds the words and icons as properties named after the channel, such
        // as "sms" and "sms_icon". A new channel needs its label there, while a missing icon falls
        // back to the common one.
        item->setLabelString("label", item->getProperty(channel));
        const std::string icon = item->getProperty(channel + "_icon");
        if (auto* button = item->find<engine::Button>("btn"))
            button->setNormalPicture(icon.empty() ? "btn_invite_gamefriend.png" : icon, engine::PictureSource::Frame);
        item->addClickEventListener("btn", [this, channel] { inviteFriend(channel); });
        board->addChild(root);
    }
    WaitingController::showDataNone(board, offered.empty());
}

// --- What each way is told. The texts of the hall are whole orders of the phone's modules.

void InviteTypeController::inviteFriend(const std::string& channel) {
    const std::string app = call("platform", "appDisplayName");
    // The download host goes first, and the general host serves where none is configured.
    std::string site = fn::config("HOST_DL");
    if (site.empty()) site = fn::config("HOST");

    if (channel == "wechat") call("weixin", wechatOrder(app, site));
    if (channel == "wechatTimeline") call("weixin", timelineOrder(app));
    if (channel == "sms") call("platform", smsOrder(app, site));
    if (channel == "link") {
        call("platform", "pasteBoard " + link(site));
        MessageController::tipRes("main", "pasteboard_ok");
    }
    // The next window splits the same words again, so it gets the whole argument and not the
    // fields.
    if (channel == "gamefriend") qel::QELDirector::getInstance()->openWindow("layout/invitefri.qel", argument_);
    if (channel == "gameshare") call("createShare", "1 " + id_ + " " + extra_);
    if (channel == "other") call("platform", "share " + link(site));
    owner()->removeFromParent();
}

// The arguments must match the placeholders of each text in number and order: for a room these are
// the app twice, the room, the site, the action and the room again. A friend's text leaves out the
// first mention of the id.
std::string InviteTypeController::wechatOrder(const std::string& app, const std::string& site) const {
    if (kind_ == "room")
        return StringUtil::fill(text("invite_wechat_joinRoom_sendsession"), app, app, id_, site, action_, id_);
    if (kind_ == "friend")
        return StringUtil::fill(text("invite_wechat_requestfriend_sendsession"), app, app, site, action_, id_);
    if (kind_ == "game") return text("weixin_send_session") + " " + extra_;
    if (kind_ != "earn" && kind_ != "new") return "";
    return StringUtil::fill(text("invite_wechat_sendsession"), app, app, text_);
}

std::string InviteTypeController::timelineOrder(const std::string& app) const {
    if (kind_ == "game") return text("weixin_send_timeline") + " " + extra_;
    return StringUtil::fill(text("invite_wechat_sendtimeline"), app, app, text_);
}

// Only rooms and friends have a text here; channels does not offer sms for "game", "earn" and
// "new".
std::string InviteTypeController::smsOrder(const std::string& app, const std::string& site) const {
    if (kind_ == "room") return StringUtil::fill(text("invite_sms_joinRoom_send"), app, id_, site, action_, id_);
    if (kind_ == "friend") return StringUtil::fill(text("invite_sms_requestfriend_send"), app, site, action_, id_);
    return "";
}

// What is shared may be an address already. Others lead to the hall's page, which opens the game.
std::string InviteTypeController::link(const std::string& site) const {
    // For "earn" and "new" the third word is the link and is returned as it is. Room 12 has an
    // action, so its link ends in action=joinRoom&actionArg=12.
    if (action_.empty() && !text_.empty()) return text_;
    return StringUtil::fill("%s/mobile/open.jsp?action=%s&actionArg=%s", site, action_, action_.empty() ? "" : id_);
}
