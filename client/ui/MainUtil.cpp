/*
 * Helpers without state of their own for the screens: they look up games and zones in the
 * UserManager, put server addresses together from the settings, shorten numbers for display and
 * set the look of buttons. Words and units come from the text resources, so the results depend on
 * the texts in use.
 */
#include "ui/MainUtil.h"

#include "engine/ui/Button.h"
#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/GameTypes.h"
#include "session/UserManager.h"
#include "ui/Texts.h"

#include <cstdlib>

using fn::config;
using ui::text;

std::string MainUtil::getGameNameByType(int type) { return gameOfType(type).code; }

std::string MainUtil::getGameNameCNByType(int type) {
    const std::string number = std::to_string(type);
    // Two forms of key are in use: type 3 reads "game_type_3", type 9 reads "gametype9". If that
    // text is empty, the game's own name follows, and last the general "game_type".
    const std::string name = text(type >= 1 && type <= 8 ? "game_type_" + number : "gametype" + number);
    if (!name.empty()) return name;
    const Game* game = UserManager::getInstance()->getGame(type);
    return game && !game->name.empty() ? game->name : text("game_type");
}

std::string MainUtil::getPreQEL(int type, const std::string& suffix) {
    // No file ending is added; the suffix has to bring it.
    return "layout/" + getGameNameByType(type) + "_" + suffix;
}

Zone* MainUtil::getZoneById(int id) { return UserManager::getInstance()->getZone(id); }

Zone* MainUtil::getZoneByTypeMode(int type, int kind) {
    // Where several zones match, the first in the UserManager's order is taken.
    for (Zone* zone : UserManager::getInstance()->zones)
        if (zone->gameType == type && zone->kind == kind) return zone;
    return nullptr;
}

std::vector<Zone*> MainUtil::getZoneByType(int type) {
    // Holds the UserManager's own pointers, not copies of the zones; empty when the type has none.
    std::vector<Zone*> found;
    for (Zone* zone : UserManager::getInstance()->zones)
        if (zone->gameType == type) found.push_back(zone);
    return found;
}

bool MainUtil::checkZoneExist(int type) { return !getZoneByType(type).empty(); }

std::string MainUtil::getUploadUrl() {
    // The session id belongs to the path and so stands before the "?". The query is already open
    // at the end, which lets the overload below add its folder with "&".
    return config("HOST_UPLOAD") + "/FileUpload;jsessionid=" + UserManager::getInstance()->getUser()->sessionId +
           "?dataType=json&app=" + config("APPID");
}

std::string MainUtil::getUploadUrl(const std::string& folder) { return getUploadUrl() + "&folder=" + folder; }

std::string MainUtil::getDownloadThumbnailUrl(const std::string& file, int height) {
    // Nothing is put between "/thumbnail" and the file, so the file must begin with its own slash;
    // the same holds for "/audio" below.
    return config("HOST_DNLOAD") + "/thumbnail" + file + "?height=" + std::to_string(height);
}

std::string MainUtil::getDownloadAudioUrl(const std::string& file, int volume) {
    return config("HOST_DNLOAD") + "/audio" + file + "?volume=" + std::to_string(volume);
}

std::string MainUtil::getDownloadAudioUrl(const std::string& folder, const std::string& file, int volume) {
    return getDownloadAudioUrl(file, volume) + "&folder=" + folder;
}

bool MainUtil::isValidUrl(const std::string& text) {
    return text.starts_with("http:") || text.starts_with("https:") || text.starts_with("www.");
}

bool MainUtil::isPictureAddress(const std::string& picture) {
    return picture.starts_with("http://") || picture.starts_with("https://") || picture.starts_with("/");
}

std::string MainUtil::formatChange(std::int64_t change) {
    // The number is formatted without its sign, so the sign is set here: "+" for a gain, "-" for a
    // loss and none for 0.
    const char* sign = change > 0 ? "+" : change < 0 ? "-" : "";
    return sign + qel::StringUtil::getNumberByEurope(std::abs(change));
}

std::string MainUtil::getStringByWan(std::int64_t number) {
    // The division drops the rest: 19999 becomes 1 with the unit. Negative numbers are below 10000
    // and stay written in full.
    return number < 10000 ? std::to_string(number) : std::to_string(number / 10000) + text("text_wan");
}

std::string MainUtil::getExactByWan(std::int64_t number) {
    // Shortens only where nothing is lost: 20000 becomes 2 with the unit, 20500 stays "20500".
    return number % 10000 == 0 ? getStringByWan(number) : std::to_string(number);
}

std::string MainUtil::formatNum(std::int64_t number) {
    struct Unit {
        int size;
        const char* key;
    };
    // Must run from large to small, as the first unit that fits is taken: 25000000 gives 2 with
    // "text_num_qian_wan", and would give 2500 with "text_num_wan" if that came first. The rest is
    // dropped.
    constexpr Unit units[] = {
        {100000000, "text_num_yi"}, {10000000, "text_num_qian_wan"}, {10000, "text_num_wan"}, {1000, "text_num_qian"}};
    for (const Unit& unit : units)
        if (number >= unit.size) return std::to_string(number / unit.size) + text(unit.key);
    return std::to_string(number);
}

std::string MainUtil::formatLimitScope(std::int64_t minimum, std::int64_t maximum) {
    // A 0 means no limit on that side. With neither limit, or with a negative one, there is
    // nothing to show.
    if (minimum < 0 || maximum < 0 || (minimum == 0 && maximum == 0)) return "";
    // Only a minimum is set, as with 1000 and 0; the next line is the opposite case, and the last
    // one has both.
    if (maximum == 0) return qel::StringUtil::fill(text("zone_limit_scope_1"), formatNum(minimum));
    if (minimum == 0) return qel::StringUtil::fill(text("zone_limit_scope_2"), formatNum(maximum));
    return qel::StringUtil::fill(text("zone_limit_scope_3"), formatNum(minimum), formatNum(maximum));
}

std::string MainUtil::getImageNameByNum(const std::string& code) {
    auto* table = qel::QELReader::create();
    table->load(nullptr, "layout/imagenum.qel");
    // A code that the table does not know comes back unchanged, so the caller gets a name for any
    // code that is not empty.
    const std::string name = table->getProperty(code);
    return name.empty() ? code : name;
}

void MainUtil::setBtnEnable(engine::Button* button, bool enabled) {
    constexpr engine::Color3 white{255, 255, 255};
    constexpr engine::Color3 grey{166, 166, 166};
    if (!button) return;
    button->setEnabled(enabled);
    // White leaves the picture's own colours as they are, so enabling takes back the grey of an
    // earlier call.
    button->setColor(enabled ? white : grey);
}

void MainUtil::setBtnEnableWithOpacity(engine::Button* button, bool enabled) {
    if (!button) return;
    button->setEnabled(enabled);
    // Shows the state by a slight transparency instead of grey; the colour is left alone, so a
    // tint from setBtnEnable would stay.
    button->setOpacity(enabled ? 255 : 200);
}

void MainUtil::setBlockBtn(engine::Button* button, bool blocked) {
    // The picture is the opposite of the state: a blocked one gets the "unblock" picture.
    if (button)
        button->setNormalPicture(blocked ? "btn_unblock_msg.png" : "btn_block_msg.png", engine::PictureSource::Frame);
}

void MainUtil::setBlockBtnEvent(engine::Button* button, bool flag, const std::string& argument) {
    // The handler keeps copies of the flag and the argument, so it has to be set again when either
    // changes. With a false flag a press does nothing.
    if (button)
        button->setOnClick([flag, argument](engine::Widget*) {
            if (flag) fn::FunctionFactory::getInstance()->invoke("addBlock", argument);
        });
}
