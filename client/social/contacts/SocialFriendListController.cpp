/*
 * Shows the contacts in sections that open and close, with a panel for the chosen entry beside
 * them. loadList and hearNews ask the same address; the reply goes through readContacts and
 * takeContacts to showRows, which lays out the rows, lets choose settle the entry if needed, and
 * fills the list. shown_ is the entry in the panel and selectedId its id, or at first the id the
 * player came for. An entry that has not changed keeps its object when hearNews runs, so comparing
 * pointers tells whether anything is new.
 */
#include "social/contacts/SocialFriendListController.h"

#include "engine/draw/Sprite.h"
#include "engine/scene/Notifications.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "social/contacts/AddMenu.h"
#include "social/contacts/ContactPanel.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/TallWindow.h"
#include "ui/Texts.h"
#include "wire/friend2.h"
#include "wire/message2.h"

#include <algorithm>
#include <utility>

using qel::StringUtil;
namespace chat = message2::chat;

namespace {

constexpr char OfTheHall[] = "sg"; // the section of its own groups

} // namespace

struct SocialFriendListController::Section {
    const char* key; // of its title too, behind "contacts_"
    bool isOpen;     // at first
};

// The order here is the order on the screen. Requests must stay first, because choose looks for
// one right behind the first head.
const SocialFriendListController::Section SocialFriendListController::Sections[] = {
    {friend2::IsAsking, false}, {chat::OfRoom, false}, {chat::OfMatch, false},
    {OfTheHall, false},         {chat::OfGroup, true}, {chat::OfPlayer, true},
};

namespace {

constexpr engine::Size AvatarSize{60, 60};
constexpr float SecondsBetweenNews = 20; // of groups and friendships that others end nobody sends word
constexpr const char* Contacts = "/rest/friend2/contacts2";
constexpr const char* HeadLayout = "layout/socialfriendlist_item0.qel";
constexpr const char* EntryLayout = "layout/socialfriendlist_item1.qel";

const char* panelOf(const std::string& kind) {
    if (kind == chat::OfPlayer || kind == friend2::IsAsking) return "layout/socialfriendlist_userinfo.qel";
    if (kind == chat::OfRoom) return "layout/socialfriendlist_roominfo.qel";
    if (kind == chat::OfGroup) return "layout/socialfriendlist_groupinfo.qel";
    return kind == chat::OfMatch ? "layout/socialfriendlist_matchinfo.qel" : nullptr;
}

void enableButton(engine::Node* row, bool enabled) {
    if (auto* button = engine::as<engine::Widget>(row->childByName("btn"))) button->setEnabled(enabled);
}

} // namespace

void SocialFriendListController::onEnter() {
    SocialBaseController::onEnter();
    // The id is known before any contact has arrived; takeContacts and isChosen look for it once
    // the list is there.
    if (const std::string id = owner()->userText(); !id.empty()) selectedId = StringUtil::stringToInt(id);
    if (auto* picture = reader->find<engine::Sprite>("touxiang")) MainUtil::showSelfAvatar(picture, AvatarSize, this);
    reader->addClickEventListener("addFriBtn", [this] { showAddMenuDialog(); });
    // The set holds the closed sections, so a key that is missing from it means open. It has to be
    // filled before the first rows are made.
    for (const Section& section : Sections)
        if (!section.isOpen) collapsedSections.insert(section.key);
    list_.open(this, "friendList", EntryLayout);
    loadList(false);
    // Whatever has changed, and wherever: the list is made anew, and with it the panel beside it.
    for (const char* change : {"refreshList_callback", "rename_callback", "acceptFriend_callback",
                               "deleteRelation_callback", "refuseFriend_callback"})
        qel::QELDirector::getInstance()->addFunction(
            change, [this](const std::string&) { loadList(false); }, this);
    engine::notifications().observe(
        "newPushMsg", [this](const std::any&) { hearNews(); }, this);
    owner()->schedule(
        "news", [this](float) { hearNews(); }, SecondsBetweenNews);
}

void SocialFriendListController::onExit() {
    engine::notifications().removeAll(this);
    SocialBaseController::onExit();
}

void SocialFriendListController::showAddMenuDialog() { openAddMenu(this, reader->find<engine::Widget>("addFriBtn")); }

void SocialFriendListController::onGone(const std::string& key) {
    // A key that is reported twice in a row loads nothing the second time. Reloading makes a new
    // panel, which asks for its entry again; if the list still named an entry whose details are
    // refused, the two would go on calling each other.
    if (std::exchange(gone_, key) != key) loadList(false);
}

void SocialFriendListController::loadList(bool useCache) {
    news_.forget(); // older than what is asked for now
    const auto show = [this](const rapidjson::Document& reply) {
        takeContacts(readContacts(reply));
        refreshList();
    };
    list_.load(Contacts, {}, show, {}, useCache);
}

// Asks without disturbing the player: a failed request changes nothing, and a reply that matches
// what is shown leaves rows and panel alone.
void SocialFriendListController::hearNews() {
    const auto show = [this](int status, const rapidjson::Document& reply) {
        if (status != 200) return;
        std::vector<Entry> now = readContacts(reply);
        for (Entry& entry : now) {
            const auto looksLikeIt = [&entry](const Entry& known) { return known->looksLike(*entry); };
            // Every reply is read into new objects. One that looks like a known entry is swapped
            // for the known object, which keeps its link to the row. An entry that differs, for
            // example because the hall did not take a block, stays a new object and so counts as a
            // change.
            if (const auto known = std::ranges::find_if(contacts, looksLikeIt); known != contacts.end()) entry = *known;
        }
        // This compares pointers in their order, so an entry that was added, removed, altered or
        // moved makes the lists differ.
        if (now == contacts) return;
        takeContacts(std::move(now));
        // If the shown object is still among the contacts, the panel is kept as it is. If it was
        // replaced or has gone, or nothing is shown yet, the choice is made again.
        showRows(std::ranges::count(contacts, shown_) == 0);
    };
    qel::QELDirector::getInstance()->httpGetJson(Contacts, news_.only(show), this);
}

std::vector<SocialFriendListController::Entry>
SocialFriendListController::readContacts(const rapidjson::Document& reply) {
    std::vector<Entry> contacts;
    for (const rapidjson::Value& record : JsonUtil::getArray(reply)) {
        const auto entry = std::make_shared<FriendSession>();
        entry->id = JsonUtil::getInt(record, friend2::Id);
        entry->index = int(contacts.size());
        entry->name = JsonUtil::getString(record, friend2::Name);
        entry->avatar = JsonUtil::getString(record, friend2::Avatar);
        entry->gender = JsonUtil::getInt(record, friend2::Gender);
        entry->level = JsonUtil::getInt(record, friend2::Level);
        entry->kind = JsonUtil::getString(record, friend2::Kind);
        entry->blocked = JsonUtil::getBool(record, friend2::IsBlocked);
        entry->hello = JsonUtil::getString(record, friend2::Greeting);
        // Kind and id together tell entries apart, since a group and a player may have the same
        // id.
        entry->key = StringUtil::fill("%s:%d", entry->kind, entry->id);
        if (entry->name.empty()) entry->name = ui::text("name_unkown");
        contacts.push_back(entry);
    }
    return contacts;
}

void SocialFriendListController::takeContacts(std::vector<Entry> now) {
    contacts = std::move(now);
    for (const char* part : {"curSessionName", "node"})
        reader->setNodeVisiable(part, !contacts.empty());
    reader->setNodeVisiable("zanwulabel", contacts.empty());
    // Requests count as company here, just as friends do.
    const bool hasCompany = std::ranges::any_of(contacts, &FriendSession::isPlayer);
    reader->setNodeVisiable("friendAdvice", !hasCompany);
    reader->setNodeVisiable("choiceAdvice", hasCompany);
    auto* add = reader->find("addFriBtn");
    const auto* place = reader->find(contacts.empty() ? "addFirst" : "addMore");
    if (add && place) add->setPosition(place->position());
    const auto isWanted = [this](const Entry& entry) {
        return entry->kind == friend2::IsAsking && entry->id == selectedId;
    };
    // While nothing is shown, the section of requests opens if the awaited one is in it. This has
    // to come before the rows are made: a closed section gives none for its entries, and choose
    // could not find the request there.
    if (!shown_ && std::ranges::any_of(contacts, isWanted))
        collapsedSections.erase(friend2::IsAsking); // he came for that request
}

std::vector<SocialFriendListController::Entry>
SocialFriendListController::splitContacts(const std::string& sectionKey) const {
    const bool isOfTheHall = sectionKey == OfTheHall;
    std::vector<Entry> entries;
    std::ranges::copy_if(contacts, std::back_inserter(entries), [&](const Entry& entry) {
        // Groups are split by id: those below LastSystemGroup go to the section of the hall, and
        // LastSystemGroup itself and higher ids to the other one. For the remaining kinds the
        // section's key is the kind.
        if (entry->kind != chat::OfGroup) return entry->kind == sectionKey;
        return (isOfTheHall || sectionKey == chat::OfGroup) &&
               isOfTheHall == (entry->id < ChatSession::LastSystemGroup);
    });
    return entries;
}

bool SocialFriendListController::isCollapsed(const Section& section) const {
    return collapsedSections.contains(section.key);
}

void SocialFriendListController::refreshList() { showRows(true); }

// Builds one flat list in which a row without an entry is the head of a section. A closed section
// of two requests, followed by an open one with two groups, gives four rows: head, head, group,
// group. Sections without entries get no head.
void SocialFriendListController::showRows(bool choosesAnew) {
    std::vector<Row> rows;
    for (const Section& section : Sections) {
        const std::vector<Entry> entries = splitContacts(section.key);
        if (entries.empty()) continue;
        rows.push_back({&section, nullptr});
        if (isCollapsed(section)) continue;
        for (const Entry& entry : entries)
            rows.push_back({&section, entry});
    }
    // Kept as text, because choose may replace shown_.
    const std::string before = shown_ ? shown_->key : "";
    // The choice comes before the rows are filled, since fillEntry disables the button of the
    // entry in shown_.
    if (choosesAnew) choose(rows);
    list_.show(
        rows,
        [this](qel::QELReader* row, const Row& content) {
            content.entry ? fillEntry(row, content.entry) : fillHead(row, *content.section);
        },
        [](const Row& row) { return row.entry ? EntryLayout : HeadLayout; });
    const auto chosen = std::ranges::find(rows, shown_, &Row::entry);
    // The list scrolls when another entry has been chosen, and not when the same one was loaded
    // anew. In the example of four rows, a newly chosen last group is revealed as row 3.
    if (shown_ && shown_->key != before && chosen != rows.end()) list_.reveal(std::size_t(chosen - rows.begin()));
}

// A request may have become a friend since. Another kind of entry with the same id is somebody else.
bool SocialFriendListController::isChosen(const FriendSession& entry) const {
    if (entry.id != selectedId) return false;
    // As long as nothing is shown, the id alone decides, because the user text that brought it
    // names no kind.
    return !shown_ || shown_->kind == entry.kind || (shown_->isPlayer() && entry.isPlayer());
}

// Open requests come first: they wait for an answer, and the one that the player came for before the others. Else the
// entry stays that was chosen before, also in a section that has been closed. When it is gone, so is its panel.
void SocialFriendListController::choose(const std::vector<Row>& rows) {
    Entry chosen;
    // Row 0 is the head of the first section that has entries. Row 1 is a request only if there
    // are requests and their section is open, and then it is the first of them.
    if (rows.size() > 1 && rows[1].entry && rows[1].entry->kind == friend2::IsAsking) chosen = rows[1].entry;
    const bool isAwaited = chosen != nullptr;
    // With no open request, the row that was chosen before is taken. With one, the first request
    // stands, unless nothing is shown yet and the player came for a certain request.
    for (const Row& row : rows)
        if (row.entry && isChosen(*row.entry) && (!isAwaited || (!shown_ && row.entry->kind == friend2::IsAsking)))
            chosen = row.entry;
    // A closed section has no rows for its entries, so the entry on show is looked for among all
    // contacts. Closing the section of a chosen friend therefore leaves his panel in place.
    for (const Entry& entry : contacts)
        if (!chosen && shown_ && isChosen(*entry)) chosen = entry;
    // Worked out before refreshDetail, which sets shown_ to the chosen entry and would make the
    // two keys equal.
    const bool isNext = chosen && shown_ && chosen->key != shown_->key;
    // After loadList the same contact is a new object, and its panel is made anew. When a section
    // is merely opened or closed the object is the same and the panel stays.
    if (chosen && chosen != shown_) refreshDetail(chosen);
    // The mark is set when a panel replaces that of a different entry without a tap on its row.
    // The first panel, and a new one for the same entry, do not get it.
    if (auto* panel = qel::findController<ContactPanel>(isNext ? detailPanel.get() : nullptr))
        panel->comesByItself = true;
    if (!chosen && shown_) {
        if (detailPanel) detailPanel->removeFromParent();
        shown_ = nullptr;
    }
}

void SocialFriendListController::fillHead(qel::QELReader* row, const Section& section) {
    row->setLabelString("groupName", ui::text(std::string("contacts_") + section.key));
    if (auto* arrow = row->find("arrow")) arrow->setRotation(isCollapsed(section) ? 180 : 0);
    // The reference to the section stays valid, as it points into the static table Sections.
    row->addClickEventListener("groupBtn", [this, &section] {
        // erase gives 0 when the section was open, and then it is closed; otherwise the erase
        // itself has opened it. Opening the requests also brings the first of them into the panel,
        // through choose.
        if (collapsedSections.erase(section.key) == 0) collapsedSections.insert(section.key);
        refreshList();
    });
}

void SocialFriendListController::fillEntry(qel::QELReader* row, const Entry& entry) {
    ui::setShortText(row->find<engine::Label>("name"), entry->name);
    row->setNodeVisiable("block", entry->blocked);
    row->setNodeVisiable("dot", false);
    // This lets FriendSession::block switch the mark in the row without filling the list again.
    entry->blockMark = row->find("block");
    if (auto* avatar = row->find<engine::Sprite>("avatar"))
        MainUtil::showAvatar(avatar, entry->avatar, entry->gender, entry->level, AvatarSize, this);
    if (auto* button =
            row->addClickEventListener("btn", [this, entry](engine::Widget* sender) { onEntryClick(entry, sender); }))
        button->setEnabled(entry != shown_);
}

// The button that cannot be pressed marks the chosen row.
void SocialFriendListController::onEntryClick(const Entry& entry, engine::Widget* button) {
    // All rows are freed first and the pressed one is locked after that; in the other order its
    // own button would be enabled again.
    for (engine::Node* row : list_.rows())
        enableButton(row, true);
    button->setEnabled(false);
    refreshDetail(entry);
}

void SocialFriendListController::refreshDetail(const Entry& entry) {
    constexpr int PanelTag = 1000;
    // Both are set before the panel is made, so they hold even for an entry whose kind has no
    // layout. Its old panel is gone by then and the place stays empty.
    selectedId = entry->id;
    shown_ = entry;
    if (detailPanel) detailPanel->removeFromParent();
    const char* layout = panelOf(entry->kind);
    const auto* place = reader->find("NodeVec2");
    if (!layout || !place) return;
    // The entry goes along as user data, where ContactPanel::onEnter picks up the same shared
    // object.
    detailPanel = qel::QELDirector::getInstance()->addNode(place->parent(), layout, entry);
    if (!detailPanel) return;
    // Half of the spare height is added: with 120 to spare, the panel is placed 60 above its mark.
    detailPanel->setPosition(place->position() +
                             engine::Vec2(0, TallWindow::spareHeightOf(owner()) / 2)); // it grows both ways
    detailPanel->setTag(PanelTag);
}
