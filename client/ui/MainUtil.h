// What nearly every screen needs: names of games, zones, avatars, the file server's addresses, short number texts,
// medals and the strip of items. Nothing here keeps state between calls.
#pragma once

#include "engine/core/Geometry.h"
#include "framework/Owner.h"
#include "session/GameData.h"

#include <rapidjson/document.h>

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace engine {
class Button;
class ListView;
class Node;
class Sprite;
} // namespace engine

namespace qel {
class QELReader;
}

class MainUtil {
public:
    // --- Games and zones
    // The short code of a game type, "" for a type that has none; launchers and layouts carry it.
    static std::string getGameNameByType(int type);
    // What the players call it. Where the texts have no name for a game, the hall that offers it has.
    static std::string getGameNameCNByType(int type);
    static std::string getPreQEL(int type, const std::string& suffix);
    static Zone* getZoneById(int id);
    static Zone* getZoneByTypeMode(int type, int kind);
    static std::vector<Zone*> getZoneByType(int type);
    static bool checkZoneExist(int type);

    // --- Avatars. A user without a picture is shown by level and gender (1 is female).
    static std::string getLevelAvatarName(int gender, int level, const std::string& prefix = "icon");
    static std::string getSelfLevelAvatarName(const std::string& prefix = "icon");
    static void showLevelAvatar(engine::Sprite* sprite, int gender, int level);
    static void showSelfLevelAvatar(engine::Sprite* sprite);
    static void showAvatar(engine::Sprite* sprite, const std::string& avatar, int gender, int level, engine::Size size,
                           qel::Owner owner);
    static void showSelfAvatar(engine::Sprite* sprite, engine::Size size, qel::Owner owner);

    // --- Addresses of the file server
    static std::string getUploadUrl();
    static std::string getUploadUrl(const std::string& folder);
    static std::string getDownloadThumbnailUrl(const std::string& file, int height);
    static std::string getDownloadAudioUrl(const std::string& file, int volume);
    static std::string getDownloadAudioUrl(const std::string& folder, const std::string& file, int volume);
    static bool isValidUrl(const std::string& text);
    // Whether a picture has to be loaded, rather than being the name of a frame.
    static bool isPictureAddress(const std::string& picture);

    // --- Background and logo, as the user or the server chose them
    static void setBackgroundImage(qel::QELReader* reader);
    static void setBackgroundImage(engine::Sprite* sprite);
    static void setLogoImage(qel::QELReader* reader);

    // --- Short texts for numbers
    static std::string getStringByWan(std::int64_t number);
    static std::string getExactByWan(std::int64_t number); // "2万", and 25600 in digits
    static std::string formatNum(std::int64_t number);
    // What somebody has won or lost: "+1,200", "-300", "0".
    static std::string formatChange(std::int64_t change);
    // The score range of a zone; "" when it has none.
    static std::string formatLimitScope(std::int64_t minimum, std::int64_t maximum);

    // --- Buttons and pictures
    static std::string getImageNameByNum(const std::string& code);
    // What hangs on the corner of a row: "new", "sale"; 0 is nothing.
    static void showTag(qel::QELReader* row, int tag);
    static void setBtnEnable(engine::Button* button, bool enabled);
    static void setBtnEnableWithOpacity(engine::Button* button, bool enabled);
    static void setBlockBtn(engine::Button* button, bool blocked);
    static void setBlockBtnEvent(engine::Button* button, bool flag, const std::string& argument);

    // --- Medals, in rows of `columns` that grow upwards from the origin
    static void showUserMedals(engine::Node* node, const rapidjson::Value& user);
    static void showMedals(engine::Node* parent, engine::Vec2 origin, const std::vector<int>& ids, float scale = 1);
    static void showMedals(engine::Node* parent, engine::Vec2 origin, const std::vector<int>& ids, float scale,
                           int columns);

    // --- Emotes, items and red packets: small animations known by a number
    static bool isRedPacket(int id);
    static std::string getAnimFrame0(int id);
    static std::string getAnimUrl(int id);
    static void playFrameAnimation(engine::Sprite* sprite, int id);
    // Fills a horizontal list with the items that the user has or can buy. `type` is "game" or "sns". A tap hides the
    // panel and spends an item. `code` is the number of its animation; a red packet brings along what its gift needs:
    // "-301|1000|1|0".
    using Spend = std::function<void(const std::string& code, int id)>;
    static void showPropertyList(const std::string& type, engine::ListView* list, qel::Owner owner, Spend spend);
};
