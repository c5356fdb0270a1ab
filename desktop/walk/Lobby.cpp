// Signing in, and what the lobby itself opens.
#include "desktop/walk/Parts.h"

#include "engine/ui/WebView.h"

// The steps without a button only wait for what comes by itself. It ends at settingBtn, by which
// the other parts also know that they are back in the lobby.
void walkSignIn(Walk& walk) {
    walk.take({
        {nullptr, "msg", "loading"},
        {nullptr, "btnPos0", "login"},
        {"btnPos1", "zonecode", "login-phone"},
        {Walk::Back, "btnPos0"}, // the keypad
        {Walk::Back, "btnPos0"}, // the form
        {"btnPos2", "usernameTF", "login-account"},
        {"register", "registerBegin", "register"},
        {Walk::Back, "usernameTF"},
        {Walk::Back, "btnPos0"},
        {"btnPos0", "close", "notice"},
        {"close", "settingBtn", "lobby"},
    });
}

// Needs a hall with no room to list, for the picture "no-rooms". The question after "create" is
// left with Back, so it is not answered with "ok".
void walkFriendRooms(Walk& walk) {
    walk.take({
        {"roomBtn", "room_menu_create.png", "rooms"},
        {"quick", "btn_game_type_21.png", "room-in-one-tap"},
        {Walk::Back, "room_menu_create.png"},
        {"room_menu_join.png", "numBtn", "room-number"},
        {Walk::Back, "room_menu_create.png"},
        {"room_menu_list.png", "node_waiting_datanone", "no-rooms"},
        {Walk::Back, "room_menu_create.png"},
        {"room_menu_create.png", "input", "room-form"},
        {"create", "ok", "room-question"},
        {Walk::Back, "input"}, // the question
        {Walk::Back, "room_menu_create.png"},
        {Walk::Back, "settingBtn"},
    });
}

// The first notice leads to the hall's guide.
void walkPage(Walk& walk) {
    walk.take({{"noticeNode/btn", "webView"}});
    const auto* page = engine::as<engine::WebView>(Walk::find("webView"));
    walk.waitUntil("the guide", [page] { return !page->isLoading(); });
    walk.pass(1);
    // A page can be loaded and not yet drawn. Where engine::web::pages() gives nothing, this wait
    // ends at once instead of hoping for a picture.
    walk.waitUntil("its picture", [page] { return page->isSeen() || !engine::web::pages(); });
    walk.save("guide");
    walk.take({{Walk::Back, "settingBtn"}});
}

// The new background is chosen before the last Back, so "lobby-at-dawn" shows it. Unlike the other
// parts, this one does not end in the lobby: the question about signing out stays open, and a part
// that starts from the lobby cannot simply follow.
void walkSettings(Walk& walk) {
    walk.take({
        {"settingBtn", "music_value", "settings"},
        {"aboutBtn", "version", "about"},
        {"feedbackBtn", "contentEdit", "feedback"},
        {Walk::Back, "version"},
        {Walk::Back, "settingBtn"},
        {"settingBtn", "bgBtn"},
        {"bgBtn", "usingSpr", "backgrounds"},
        {"listView/visit#2", "btn", "background"},
        {"btn", "ok"},
        {"ok", "usingSpr"},
        {Walk::Back, "settingBtn", "lobby-at-dawn"},
        {"exitButton", "ok", "sign-out"},
    });
}
