/*
 * Turns the line for joining a table into a Place, with the session's rooms and zones filling in
 * what the words leave open.
 */
#include "tables/Place.h"

#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/MessageController.h"

using qel::StringUtil;

std::optional<tables::Place> tables::Place::read(const std::string& line) {
    const std::vector<std::string> words = StringUtil::splitString(line, " ");
    // Too short a line fails silently; an unknown zone is told to the player below.
    if (words.size() < 2) return {};
    Place place;
    const UserManager* session = UserManager::getInstance();
    place.zone = session->getZone(StringUtil::stringToInt(words[0]));
    place.roomId = StringUtil::stringToInt(words[1]);
    // A friend room may be played in a zone that the list does not have.
    if (const auto room = session->rooms.find(place.roomId);
        place.roomId >= 1 && room != session->rooms.end() && room->second->zone)
        place.zone = room->second->zone;
    if (!place.zone) {
        MessageController::tipRes("main", "msg83");
        return {};
    }
    // An empty third word counts as no address, so a match can still follow as the fourth.
    place.address = words.size() < 3 || words[2].empty() ? place.zone->address : words[2];
    if (words.size() > 3) place.matchId = StringUtil::stringToInt(words[3]);
    return place;
}
