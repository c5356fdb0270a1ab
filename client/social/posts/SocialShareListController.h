// The posts of the hall: at the left those of a group, the newest first, at the right the chosen one with its comments.
// A pull at the end of either list loads anew, or further posts.
//
// Its user data are up to two numbers: the post to begin with, and its group.
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "session/services/ServiceCall.h"
#include "social/SocialBaseController.h"
#include "social/posts/ShareSession.h"
#include "ui/RowList.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

class SocialShareListController : public SocialBaseController {
public:
    void onEnter() override;
    void onExit() override;

    // --- The feed (SocialShareListController.cpp)

    // Posts of a group from the newest on, or further ones. "" is the group that the hall begins with, "-1" none.
    void loadShareList(const std::string& regionId, int offset = 0);
    void refreshShareList(std::span<const rapidjson::Value> posts);
    void showGroupMenu();
    // What the player may do here: 0 read, 1 like and comment, 2 write posts as well.
    void groupPermissions(int permission, int regionId);
    void offerComments(bool isOffered);
    void placeLists(bool canComment, bool canPost);
    void pullShareList();
    void pullToRefreshShareInformation();

    // --- The chosen post (ShareDetail.cpp)

    void refreshGameShareInformation();
    void showShareInfo();
    void setZanBtn(const std::string& liked, engine::Button* button);
    void sendcomments(const std::string& text);
    void postZan(int post);
    void deleteZan(int post);
    void deleteShare(int post);
    void deleteComment(int comment);

    void showPreviewImageDialog(const std::string& picture);

    QEL_COMPONENT(SocialShareListController)

private:
    using Entry = std::shared_ptr<const ShareSession>;

    struct ShareGroup {
        int id = 0;
        std::string name;
    };

    // The group that is shown; while none is known, that with which the hall begins.
    std::string currentGroup() const { return regionId < 0 ? "" : std::to_string(regionId); }
    void readFeed(const rapidjson::Document& reply);
    void addRow(const rapidjson::Value& post, bool isChosen);
    void choose(engine::Node* row);
    // It has been deleted. Where it was read, its neighbour takes its place.
    void forgetShare(int post);
    void showNoShare();
    void showPullSign(float y, const std::string& words); // over the feed
    void onFeedPulled(engine::TouchPhase phase);
    void onDetailPulled(engine::TouchPhase phase);

    void fillPost(qel::QELReader* row, const Entry& post);
    void fillComment(qel::QELReader* row, const Entry& comment);
    float addActions(qel::QELReader* row, const std::string& actions);
    void showImagePicker(engine::Node* parent, const std::string& picture, engine::Vec2 position, engine::Size size);
    void offerDelete(qel::QELReader* row, const char* button, const char* label, const Entry& entry);
    void changeZan(int post, service::Method method, const char* failureTip);
    void remove(int entry, std::function<void()> onRemoved);
    void listenToEditBox();
    void takeDraft();
    void putDraftAside();

    engine::Weak<engine::ListView> shareList;
    engine::Weak<engine::EditBox> editBox;
    ui::RowList shareInfoList;

    std::vector<ShareGroup> shareGroups;
    bool groupMenuShown = false;
    int regionId = -1;       // of the group that is shown, -1 while none is known
    std::string askedGroup_; // the one whose posts were asked for last
    int permission = -1;
    int offset = 0;            // of the last page that has come
    std::set<int> shownPosts_; // that have a row
    int targetShareId = 0;
    int curShareId = 0;               // the chosen post
    std::vector<Entry> shareSessions; // the post that is shown, and its comments
    bool zanReady = true;             // no like is on its way
    bool hasCommented_ = false;       // and has not seen it yet
    float feedHeight_ = 0;            // as the layout has it
    float listBeganY = 0;             // where the list stood when it was touched
};
