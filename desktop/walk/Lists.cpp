// The lists of the lobby: with nothing in them, as they are, and with more than anybody reads.
#include "desktop/walk/Parts.h"

#include "hall/Rehearsal.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

// The longest list, and also the default page size, so that a list without a page size of its own
// is never cut.
constexpr int Many = 200;

// Makes a JSON array; a count of 0 gives "[]". With a count of 2, the entry {"25": 70#} gives
// [{"25": 701},{"25": 702}].
std::string listOf(int count, const std::string& entry) {
    std::string list = "[";
    for (int i = 0; i < count; ++i) {
        std::string record = entry;
        // Every "#" of a record gets the same number. The loop ends because digits bring no new
        // "#".
        while (record.find('#') != std::string::npos)
            record.replace(record.find('#'), 1, std::to_string(i + 1));
        list += (i > 0 ? "," : "") + record;
    }
    return list + "]";
}

// The table below fills this by position, so the order of the fields matters. Those with defaults
// stand last, and most rows leave them out.
struct List {
    const char* name;
    const char* path;
    const char* entry;                // each "#" becomes its number
    std::vector<const char*> buttons; // the way there from the lobby
    const char* shows;                // is there with the list
    const char* reply = "#";          // where the list stands in the hall's answer, and with "%" how long it is
    // The most entries one reply carries, while "%" still tells the whole count: of 200 coin
    // changes, 10 are sent and "l" says 200.
    int pageSize = Many;
};

// "results" must stand before "matches": it needs EndedMatch at the path of the matches, and the
// row "matches" replaces that answer and then removes it.
const List lists[] = {
    {"results",
     "/rest/game2/match/1/rank",
     R"({"24": #, "25": 1234567#, "26": "名字很长很长很长的第#位牌友", "27": "", "28": 1, "30": -12#00, "31": "3000 金币", "32": 5, "33": "渔夫"})",
     {"zonematch/btn", "popup/btn"},
     "results"},
    {"friend-rooms",
     "/rest/game2/rooms",
     R"({"24": 1000#, "6": #, "17": 109, "19": 1, "9": #, "10": 8, "11": "底分 10\n房主“湖心亭主人的好友”付房费"})",
     {"roomBtn", "room_menu_list.png"},
     "join"},
    {"contacts",
     "/rest/friend2/contacts2",
     R"({"a": "u", "e": #, "b": "名字很长很长很长的第#位牌友", "c": 1, "i": 5, "d": false})",
     {"addFriBtn"},
     "friendList"},
    {"rankings",
     "/rest/game2/score_rank",
     R"(["名字很长很长很长的第#位牌友", 1234567#, "", #, 1, 5, "渔夫"])",
     {"rankBtn"},
     "rank1"},
    {"matches",
     "/rest/game2/matches",
     R"({"24": #, "N": 0, "22": false, "40": 1, "21": #, "20": 6, "16": "20:15 开始", "13": "第#场晚灯小赛", "15": "赢得最多的领奖", "19": 1})",
     {"zonematch/btn"},
     "matchList"},
    {"items",
     "/rest/game2/properties",
     R"({"13": "名字很长很长很长很长的第#件道具", "15": "它的说明也很长很长，长得一行放不下，只好省略", "14": "-20#", "35": #, "40": #, "a": 1, "b": 0})",
     {"userBtn", "itemsBtn"},
     "listView"},
    {"coins",
     "/rest/game2/scores",
     R"({"16": "12-23 20:15", "13": "很长很长很长很长的第#个事由", "Z": -123456789012, "l": 9876543210987})",
     {"userBtn", "scoresBtn"},
     "listView",
     R"({"n": #, "l": %})",
     10},
    {"mail",
     "/rest/message2/messages",
     R"({"b": #, "B": "标题很长很长很长很长很长很长很长的第#封信", "z": "内容也很长很长很长很长很长很长很长很长很长很长很长很长", "A": "gift", "10": ""})",
     {"userBtn", "mailBtn"},
     "listView",
     R"({"L": #})"},
    {"invitees",
     "/rest/earn2/invitees",
     R"({"d": #, "k": "名字很长很长很长很长的第#位朋友", "l": "渔夫", "e": "12#4 局", "n": "", "w": 1, "m": 3})",
     {"earnBtn", "inviteesBtn"},
     "listView"},
};

// Whose results are looked at.
constexpr const char* EndedMatch =
    R"([{"24": 1, "N": 2, "22": true, "40": 1, "21": 9, "20": 6, "16": "", "13": "晚灯小赛", "15": "赢得最多的领奖", "19": 1}])";

} // namespace

void walkLists(Walk& walk) {
    const auto answer = [&walk](const char* path, const std::string& reply) {
        // The reply is copied into the handler, which is called later, when the caller's string
        // may be gone.
        walk.server.answer(path, [reply](const hall::Request&) { return hall::Reply{200, reply}; });
    };
    // The ended match has 1 as its "24", the number in the path of the results.
    answer("/rest/game2/matches", EndedMatch);
    for (const List& list : lists) {
        for (int count : {0, 3, Many}) {
            std::string reply = list.reply;
            // Needs a "#" in the reply, or replace() throws. The "%" is looked for after the list
            // is in, so no entry may contain one.
            reply.replace(reply.find('#'), 1, listOf(std::min(count, list.pageSize), list.entry));
            if (const std::size_t total = reply.find('%'); total != reply.npos)
                reply.replace(total, 1, std::to_string(count));
            // Must be set before the buttons are touched, since the screen asks as it opens.
            answer(list.path, reply);
            // Each button waits for the next, and the last for the list: userBtn for itemsBtn,
            // then itemsBtn for listView.
            for (std::size_t i = 0; i < list.buttons.size(); ++i)
                walk.take({{list.buttons[i], i + 1 < list.buttons.size() ? list.buttons[i + 1] : list.shows}});
            walk.waitForAnswers();
            walk.waitForAnswers(); // some ask when they have come to rest
            walk.save(list.name + std::string("-") + std::to_string(count));
            // One Back for each button pressed. After the first of two a panel is still open, so
            // settingBtn must be found in the lobby beneath it.
            for (std::size_t i = 0; i < list.buttons.size(); ++i)
                walk.take({{Walk::Back, "settingBtn"}});
        }
        // Takes the made-up answer away, so that later parts of the walk do not meet it.
        walk.server.answer(list.path, nullptr);
    }
}
