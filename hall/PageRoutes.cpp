// Small pages for whoever follows a link of the hall outside the game.
#include "hall/Routes.h"

#include <fstream>
#include <sstream>

namespace hall {

namespace {

constexpr char Html[] = "text/html; charset=utf-8";

// One pass over the characters, so the '&' that it writes itself is not escaped again.
std::string escape(const std::string& text) {
    std::string safe;
    for (const char character : text)
        switch (character) {
        case '&':
            safe += "&amp;";
            break;
        case '<':
            safe += "&lt;";
            break;
        case '>':
            safe += "&gt;";
            break;
        case '"':
            safe += "&quot;";
            break;
        default:
            safe += character;
        }
    return safe;
}

// Title and text are escaped here, so callers pass them plain, as player() does with a name; text
// escaped before would show its escapes to the reader.
Reply page(const std::string& title, const std::string& text) {
    const std::string body = "<!doctype html><html lang=\"zh\"><meta charset=\"utf-8\">"
                             "<meta http-equiv=\"Content-Security-Policy\" "
                             "content=\"default-src 'self' data: 'unsafe-inline'\"><meta name=\"viewport\" "
                             "content=\"width=device-width\"><title>" +
                             escape(title) +
                             "</title><body style=\"margin:0;padding:12vh 8vw;font:20px/1.7 sans-serif;color:#4a2f1e;"
                             "background:#fbf4e4;text-align:center\"><h1>" +
                             escape(title) + "</h1><p>" + escape(text) + "</p></body></html>";
    return {200, body, Html};
}

// An invitation: the game itself follows it when it is there.
Reply open(Call& call) {
    // number() gives 0 for what is no whole number, so no other text from the address gets into
    // the page.
    const std::string number = std::to_string(call.request.number("actionArg"));
    // Whatever is not joinRoom, even a missing action, is shown as an invitation to add a friend.
    const bool isRoom = call.request.text("action") == "joinRoom";
    return page(isRoom ? "好友房 " + number : "来牌厅找我", isRoom ? "打开牌厅，点“好友房”，输入这个房间号就能坐下。"
                                                                   : "打开牌厅，点“加好友”，输入号码 " + number + "。");
}

Reply player(Call& call) {
    const Account* player = call.hall.findPlayer(call.request.number("userid"));
    // The page reads name, level and number through the pointer, so null has to become a 404
    // first.
    return player ? page(player->name, player->levelName + "，号码 " + std::to_string(player->id)) : refuse(404);
}

Reply guide(Call&) {
    std::stringstream text;
    // Read anew for each request, so a changed guide shows at once; it is HTML already and goes
    // out without page() and its escapes.
    text << std::ifstream(World::folder() / "guide.html").rdbuf();
    return {200, text.str(), Html};
}

constexpr Route routes[] = {
    {"GET", "/mobile/guide.jsp", {}, false, guide},
    {"GET", "/mobile/open.jsp", {"action", "actionArg"}, false, open},
    {"GET", "/mobile/userinfo.jsp", {"userid"}, false, player},
};

} // namespace

// The span only points into the array, which lives as long as the program.
std::span<const Route> pageRoutes() { return routes; }

} // namespace hall
