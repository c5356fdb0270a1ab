// Writes a post: a line of text and up to four pictures.
//
// Opened on the posts of a group, it writes there. Its user data may begin a post in another place: the group, a word
// of text and pictures, with a blank between them. A picture of this machine is uploaded first.
#pragma once

#include "engine/ui/TextInput.h"
#include "social/SocialBaseController.h"

#include <string>
#include <vector>

class SocialShareCreateController : public SocialBaseController {
public:
    void onEnter() override;
    void showImagePicker(const std::string& path);
    void sendShares();

    QEL_COMPONENT(SocialShareCreateController)

private:
    void beginWith(const std::string& words);
    void addPicture(const std::string& path);
    void listenToEditBox();
    void close();

    engine::Weak<engine::EditBox> editBox;
    std::string text;
    std::vector<std::string> pictures; // on the file server
    int pictureCount = 0;              // in sight
    int uploads_ = 0;                  // on their way
    bool openedFromFeed = true;
    bool isSending_ = false;
};
