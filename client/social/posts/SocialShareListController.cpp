/*
 * Shows the posts of one group, the chosen post with its comments, and at times a menu of groups
 * in place of the posts. loadShareList asks for a page; the answer goes through readFeed, which
 * takes over the group and its permissions, to refreshShareList, which adds the rows and chooses
 * one. choose sets curShareId and calls refreshGameShareInformation. A pull on the feed leads back
 * to loadShareList, past the top for a fresh start and past the bottom for the next page. Loading
 * changes offset and regionId once an answer is there, so a refused page leaves them as they were.
 */
#include "social/posts/SocialShareListController.h"

#include "engine/core/Log.h"
#include "engine/draw/Sprite.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "ui/TallWindow.h"
#include "ui/Texts.h"
#include "ui/WaitingController.h"
#include "wire/sns2.h"

using engine::TouchPhase;
using qel::StringUtil;
using ui::text;

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr int PageSize = 10;
constexpr float PullThatCounts = 50;
constexpr float RestsAtTheEnd = -10;          // of a long list: a pull that begins there does not mean its upper end
constexpr engine::Size ShortDetail{810, 440}; // above the line for comments
constexpr engine::Size LongDetail{810, 620};

void logPlace(const engine::ListView* list, float began) {
    engine::log("listHeight==%f,listContainerHeight==%f,listBeganY==%f", double(list->contentSize().height),
                double(list->innerSize().height), double(began));
}

// At its top the list rests at view height minus inner height. A view of 600 over 1500 rests at
// -900; drawn down to -960 it is 60 past that, more than 50, and counts.
bool isPulledPastTop(const engine::ListView* list) {
    const float top = list->contentSize().height - list->innerSize().height;
    return top - list->innerPosition().y > PullThatCounts;
}

// The lower end rests at 0, so the position itself tells how far the list is pulled.
bool isPulledPastBottom(const engine::ListView* list) { return list->innerPosition().y > PullThatCounts; }

// 0 for a row of the menu.
int postOf(const engine::Node* row) {
    const auto* post = row->userData<int>();
    return post ? *post : 0;
}

} // namespace

void SocialShareListController::onEnter() {
    SocialBaseController::onEnter();
    UserManager::getInstance()->setIntegerForKey("regionId", regionId);
    const std::vector<std::string> words = StringUtil::splitString(owner()->userText(), " ");
    // "57 3" asks for post 57 in group 3. Without a second word the group is 0, and the request at
    // the end names none.
    if (!words.empty()) targetShareId = StringUtil::stringToInt(words[0]);
    const int startRegionId = words.size() > 1 ? StringUtil::stringToInt(words[1]) : 0;

    reader->setNodeVisiable("curSessionName", false);
    ui::RowList feed;
    feed.open(this, "shareslist", "layout/socialfriend_item.qel");
    shareList = feed.view();
    shareInfoList.open(this, "sharesInfoList", "layout/socialsharelist_item2.qel");
    shareInfoList.saysNothingHere = false;
    // Taken once, before placeLists changes the height of the list; reading a changed height back
    // would take the room off twice.
    if (shareList && feedHeight_ == 0) feedHeight_ = shareList->contentSize().height;
    pullShareList();
    pullToRefreshShareInformation();
    listenToEditBox();
    reader->addClickEventListener("btn_fenzu", [this] {
        if (groupMenuShown || shareGroups.empty())
            loadShareList(currentGroup());
        else
            showGroupMenu();
    });
    if (auto* avatar = reader->find<engine::Sprite>("touxiang")) MainUtil::showSelfAvatar(avatar, AvatarSize, this);
    loadShareList(startRegionId >= 1 ? std::to_string(startRegionId) : "");
}

void SocialShareListController::onExit() {
    putDraftAside();
    SocialBaseController::onExit();
}

// --- A page of posts

void SocialShareListController::loadShareList(const std::string& group, int from) {
    if (group == "-1" || !shareList) return reader->setNodeVisiable("pullListNode", false);
    // The ids in shownPosts_ have to go together with the rows: left behind, they would make
    // refreshShareList drop the same posts as already shown. curShareId stays, which lets a half
    // written comment find its post again after a reload.
    if (from == 0) {
        shareList->removeAllItems();
        shownPosts_.clear();
        shareGroups.clear();
        askedGroup_ = group;
    }
    qel::QELDirector::Params values = {{sns2::First, std::to_string(from)}, {sns2::Count, std::to_string(PageSize)}};
    if (!group.empty()) values[sns2::Group] = group;
    ui::load(shareList.get(), {.url = "/rest/sns2/shares",
                               .values = std::move(values),
                               .onAnswered =
                                   [this, from](const rapidjson::Document& reply) {
                                       reader->setNodeVisiable("pullListNode", false);
                                       // Set before readFeed, because refreshShareList tells a
                                       // first page from a later one by it. After a refusal at
                                       // offset 0, the next pull past the bottom asks from 10
                                       // again.
                                       offset = from;
                                       readFeed(reply);
                                   },
                               .onRefused = [this](int) { reader->setNodeVisiable("pullListNode", false); },
                               .owner = this});
}

void SocialShareListController::readFeed(const rapidjson::Document& reply) {
    groupMenuShown = false;
    if (const rapidjson::Value& group = JsonUtil::getValue(reply, sns2::Group); group.IsObject()) {
        permission = JsonUtil::getInt(group, sns2::Permission);
        const int before = std::exchange(regionId, JsonUtil::getInt(group, sns2::GroupId));
        if (regionId != before) putDraftAside();
        if (regionId != 0) {
            ui::setShortText(reader->find<engine::Label>("groupName"), JsonUtil::getString(group, sns2::GroupName));
            groupPermissions(permission, regionId);
        }
    }
    shareGroups.clear();
    for (const rapidjson::Value& group : JsonUtil::getArray(reply, sns2::Groups))
        shareGroups.push_back({JsonUtil::getInt(group, sns2::GroupId), JsonUtil::getString(group, sns2::GroupName)});
    refreshShareList(JsonUtil::getArray(reply, sns2::Posts));
}

void SocialShareListController::refreshShareList(std::span<const rapidjson::Value> page) {
    // Where somebody has written meanwhile, the next page begins with posts of the last one.
    std::vector<const rapidjson::Value*> posts;
    // The insertion fails for an id that is already shown, and the post is left out. Posts with id
    // 0 pass unchecked, or else just the first of them would appear.
    for (const rapidjson::Value& post : page)
        if (const int id = JsonUtil::getInt(post, sns2::Id); id == 0 || shownPosts_.insert(id).second)
            posts.push_back(&post);
    // Half a comment is meant for the post above it: as long as one stays in its group, nothing else is chosen.
    const bool isWriting = curShareId > 0 && editBox && !editBox->text().empty();
    const int wanted = isWriting ? curShareId : targetShareId;
    const auto isWanted = [wanted](const auto* post) { return JsonUtil::getInt(*post, sns2::Id) == wanted; };
    const auto found = std::ranges::find_if(posts, isWanted);
    // While a comment is being written, a post that is not on this page leaves the choice at the
    // end, so no row is chosen and the detail stays. Otherwise the first row steps in, on a later
    // page too.
    const auto chosen = found != posts.end() || isWriting ? found : posts.begin();
    for (auto post = posts.begin(); post != posts.end(); ++post)
        addRow(**post, post == chosen);
    shareList->layOut();
    // The rest is for a first page. A later one keeps the place the player has scrolled to, and
    // when it is empty the group still has posts.
    if (offset != 0) return;
    shareList->jumpToTop();
    WaitingController::showDataNone(shareList.get(), posts.empty());
    if (!posts.empty()) return;
    showNoShare(); // whatever is on its way belongs to another group
    offerComments(false);
}

void SocialShareListController::showNoShare() {
    ui::forget(shareInfoList.view());
    curShareId = 0;
    shareSessions.clear();
    showShareInfo();
}

void SocialShareListController::addRow(const rapidjson::Value& post, bool isChosen) {
    auto* row = qel::QELReader::create();
    auto* item = row->read("layout/socialfriend_item.qel");
    if (!item) return;
    const std::string name = JsonUtil::getString(post, sns2::AuthorName);
    ui::setShortText(row->find<engine::Label>("name"), name.empty() ? text("name_unkown") : name);
    ui::setShortText(row->find<engine::Label>("content"), ui::onOneLine(JsonUtil::getString(post, sns2::Text)));
    row->setLabelString("datetime", JsonUtil::getString(post, sns2::TimeOnPage));
    row->setNodeVisiable("block", false);
    row->setNodeVisiable("dot", false);
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, JsonUtil::getString(post, sns2::AuthorAvatar),
                             JsonUtil::getInt(post, sns2::AuthorGender), JsonUtil::getInt(post, sns2::AuthorLevel),
                             AvatarSize, this);
    // choose reads the id from the row and goes over the items of the list, so the id has to be
    // set and the item pushed before it is called.
    item->setUserData(JsonUtil::getInt(post, sns2::Id));
    row->addClickEventListener("btn", [this, item] { choose(item); });
    shareList->pushBackItem(item);
    if (isChosen) choose(item);
}

// The button that cannot be pressed marks the chosen row.
void SocialShareListController::choose(engine::Node* row) {
    for (const engine::Node* each : shareList->items())
        if (auto* button = engine::as<engine::Widget>(each->childByName("btn"))) button->setEnabled(each != row);
    curShareId = postOf(row);
    refreshGameShareInformation();
}

void SocialShareListController::forgetShare(int post) {
    // What was written beneath it is not meant for the next one.
    const bool wasShown = !shareSessions.empty() && shareSessions.front()->id == post;
    if (wasShown && editBox && !editBox->text().empty()) {
        editBox->setText("");
        reader->setNodeVisiable("editBoxTip", true);
    }
    // A copy, so the neighbours and the size can still be used after the row is taken out. The row
    // below comes next, or else the one above: of 7, 5 and 3, losing 5 leads to 3 and losing 3
    // leads to 5.
    const std::vector<engine::Node*> rows = shareList->items();
    const auto gone = std::ranges::find(rows, post, postOf);
    const bool isChosen = post == curShareId;
    engine::Node* next = nullptr;
    if (gone != rows.end()) {
        if (gone + 1 != rows.end())
            next = gone[1];
        else if (gone != rows.begin())
            next = gone[-1];
        (*gone)->removeFromParent();
        // After a first page of ten, offset goes from 0 to -1 and the next page is asked from 9,
        // where the first post not yet shown now stands. Without this, that post would be skipped.
        --offset; // the next page has moved up
        if (rows.size() == 1) WaitingController::showDataNone(shareList.get(), true);
    }
    if (isChosen) next ? choose(next) : showNoShare();
}

// --- Groups

void SocialShareListController::showGroupMenu() {
    if (shareGroups.empty()) return;
    ui::forget(shareList.get()); // a page that is on its way has no place in the menu
    reader->setNodeVisiable("pullListNode", false);
    reader->setLabelString("groupName", text("sharemsg6"));
    shareList->removeAllItems();
    // The menu uses the same list as the posts. The flag makes a pull past the bottom load from 0
    // instead of asking for a next page; readFeed clears it when posts come back.
    groupMenuShown = true;
    for (const ShareGroup& group : shareGroups) {
        auto* row = qel::QELReader::create();
        auto* item = row->read("layout/socialsharelist_item0.qel");
        if (!item) return;
        ui::setShortText(row->find<engine::Label>("name"), group.name);
        row->setNodeVisiable("chosen", group.id == regionId);
        // Its posts bring its name along, and the leave to write there.
        row->addClickEventListener("btn", [this, id = group.id] { loadShareList(std::to_string(id)); });
        shareList->pushBackItem(item);
    }
    shareList->layOut();
    shareList->jumpToTop();
}

void SocialShareListController::groupPermissions(int allowed, int group) {
    // 0 allows neither comments nor posts, 1 allows comments alone, and other values allow both.
    offerComments(allowed != 0);
    const bool canPost = allowed != 0 && allowed != 1;
    reader->setNodeVisiable("addShare", canPost);
    placeLists(allowed != 0, canPost);
    // SocialShareCreateController reads this entry when it sends, so a post written from the feed
    // goes to the group shown here.
    UserManager::getInstance()->setIntegerForKey("regionId", group);
}

// The layout may have more room for the comments than is usual, and place the button for a new post below the feed.
void SocialShareListController::placeLists(bool canComment, bool canPost) {
    const float room = canPost ? reader->getPropertyFloat("addShareRoom") : 0;
    // Worked out from feedHeight_ and not from the present height, so repeated calls do not add
    // up: 600 with a room of 80 gives 520 each time.
    if (shareList) shareList->setContentSize({shareList->contentSize().width, feedHeight_ - room});
    // Without comments the detail gains 180 in height. commentedHeight replaces the height of the
    // short form alone, while the spare height of the window is added to both.
    engine::Size size = canComment ? ShortDetail : LongDetail;
    if (const float height = reader->getPropertyFloat("commentedHeight"); canComment && height > 0)
        size.height = height;
    size.height += TallWindow::spareHeightOf(owner());
    if (auto* detail = shareInfoList.view()) detail->setContentSize(size);
}

void SocialShareListController::offerComments(bool isOffered) {
    for (const char* part : {"btn_zan", "editBox", "sendBtn", "line1"})
        reader->setNodeVisiable(part, isOffered);
    reader->setNodeVisiable("editBoxTip", isOffered && (!editBox || editBox->text().empty()));
}

// --- Pulls

void SocialShareListController::pullShareList() {
    reader->setNodeVisiable("pullListNode", false);
    if (shareList) shareList->setOnTouch([this](engine::Widget*, TouchPhase phase) { onFeedPulled(phase); });
}

void SocialShareListController::showPullSign(float y, const std::string& words) {
    engine::Node* sign = reader->find("pullListNode");
    if (!sign) return;
    sign->setVisible(true);
    sign->setPosition(sign->position().x, y);
    reader->setLabelString("pullToRefreshListLabel", words);
}

void SocialShareListController::onFeedPulled(TouchPhase phase) {
    const bool isPastBottom = isPulledPastBottom(shareList.get());
    const bool isPulled = isPastBottom || isPulledPastTop(shareList.get());
    if (phase == TouchPhase::Began) {
        listBeganY = shareList->innerPosition().y;
        logPlace(shareList.get(), listBeganY);
    }
    // While the finger moves, the sign stays even if the list slips back within the limit. The
    // release decides, and hides it when the list is no longer pulled.
    if (phase == TouchPhase::Began || (!isPulled && phase != TouchPhase::Moved))
        reader->setNodeVisiable("pullListNode", false);
    if (phase == TouchPhase::Began || !isPulled) return;
    const float end = isPastBottom ? -shareList->contentSize().height : 0; // where the sign of a pull stands
    if (phase == TouchPhase::Moved)
        return showPullSign(end, text(isPastBottom ? "pulltoload_tip" : "pulltorefresh_tip"));
    showPullSign(end, text("pulltorefresh_loading"));
    const bool isNextPage = isPastBottom && !groupMenuShown && regionId >= 0;
    // Of a group that was chosen and did not come there is nothing to see yet: it is asked for again.
    const bool hasRows = !shareList->items().empty();
    // At offset 10, a pull past the bottom asks from 20. It starts from 0 past the top, in the
    // menu, with a negative regionId or without rows.
    loadShareList(hasRows ? currentGroup() : askedGroup_, isNextPage && hasRows ? offset + PageSize : 0);
}

void SocialShareListController::pullToRefreshShareInformation() {
    reader->setNodeVisiable("pullToRefreshNode", false);
    if (auto* list = shareInfoList.view())
        list->setOnTouch([this](engine::Widget*, TouchPhase phase) { onDetailPulled(phase); });
}

void SocialShareListController::onDetailPulled(TouchPhase phase) {
    const engine::ListView* list = shareInfoList.view();
    const bool isPulled = isPulledPastTop(list);
    // In a view of 440 over 900 the top rests at -460 and the lower end at 0. A pull that began at
    // 0 came from the lower end and is dropped on release. A list as high as its view has its top
    // at 0 too, so that test is for long ones alone.
    const bool isLong = list->innerSize().height > list->contentSize().height; // a short one has one place to rest
    if (phase == TouchPhase::Began) {
        reader->setNodeVisiable("pullToRefreshNode", false);
        listBeganY = list->innerPosition().y;
        logPlace(list, listBeganY);
    } else if (phase == TouchPhase::Moved) {
        if (!isPulled) return;
        reader->setNodeVisiable("pullToRefreshNode", true);
        reader->setLabelString("pullToRefreshLabel", text("pulltorefresh_tip"));
    } else if ((isLong && listBeganY > RestsAtTheEnd) || !isPulled) {
        reader->setNodeVisiable("pullToRefreshNode", false);
    } else {
        reader->setLabelString("pullToRefreshLabel", text("pulltorefresh_loading"));
        refreshGameShareInformation();
    }
}
