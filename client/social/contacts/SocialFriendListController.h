// Everybody and everything that the player is connected to, in sections that open and close: requests, friend rooms,
// matches, groups and friends. A tap on an entry shows its panel beside the list.
//
// Its user data is the id of the entry to begin with, or an empty text.
#pragma once

#include "social/SocialBaseController.h"
#include "social/contacts/FriendSession.h"
#include "ui/RowList.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

class SocialFriendListController : public SocialBaseController {
public:
    using Entry = std::shared_ptr<FriendSession>;

    void onEnter() override;
    void onExit() override;
    // Asks the hall again. The sections and the chosen entry stay as they are.
    void loadList(bool useCache);
    // Shows the entries again as they are known.
    void refreshList();
    // The entries of a section, in the order of the hall.
    std::vector<Entry> splitContacts(const std::string& sectionKey) const;
    void refreshDetail(const Entry& entry);
    // The hall knows nothing any more of the entry with this key. It is believed once: the list is made anew.
    void onGone(const std::string& key);
    // The small menu with the ways to new company, or at once the dialog for a number.
    void showAddMenuDialog();

    QEL_COMPONENT(SocialFriendListController)

private:
    struct Section;
    static const Section Sections[];
    struct Row {
        const Section* section;
        Entry entry; // null for the section's head
    };

    // Others have done something. Whatever of the list stays the same keeps its place, and the panel stands still under
    // the player's finger.
    void hearNews();
    static std::vector<Entry> readContacts(const rapidjson::Document& reply);
    void takeContacts(std::vector<Entry> now);
    void showRows(bool choosesAnew);
    bool isCollapsed(const Section& section) const;
    bool isChosen(const FriendSession& entry) const;
    void choose(const std::vector<Row>& rows);
    void fillHead(qel::QELReader* row, const Section& section);
    void fillEntry(qel::QELReader* row, const Entry& entry);
    void onEntryClick(const Entry& entry, engine::Widget* button);

    ui::RowList list_;
    std::vector<Entry> contacts;
    std::set<std::string> collapsedSections;
    engine::Weak<engine::Node> detailPanel;
    Entry shown_; // in the panel
    int selectedId = -1;
    std::string gone_;   // what onGone() was told last
    ui::LastAsked news_; // the hall, by hearNews()
};
