// Writes a post: a line of text and up to four pictures.
//
// Opened on the posts of a group, it writes there. Its user data may begin a post in another place: the group, a word
// of text and pictures, with a blank between them. A picture of this machine is uploaded first.
#pragma once

#include "engine/draw/Sprite.h"
#include "engine/ui/EditBox.h"
#include "social/SocialBaseController.h"

#include <string>
#include <vector>

class SocialShareCreateController : public SocialBaseController {
public:
    void onEnter() override;
    // Shows one more picture: of the file server, or of this machine; "" is one that the phone uploads.
    engine::Sprite* showImagePicker(const std::string& path);
    void sendShares();

    QEL_COMPONENT(SocialShareCreateController)

private:
    struct Picture {
        engine::Ref<engine::Sprite> tile;
        std::string path; // on the file server; "" while it is on its way
    };

    void beginWith(const std::string& words);
    void pickPicture();
    void finishUpload(const engine::Sprite* tile, const std::string& path);
    void placeTiles();
    void listenToEditBox();
    std::string text() const;
    void close();

    engine::Weak<engine::EditBox> editBox;
    std::string givenText_; // counts while nothing else is written
    std::vector<Picture> pictures;
    engine::Vec2 firstPlace_;
    std::string pictureHint_;
    bool openedFromFeed = true;
};
