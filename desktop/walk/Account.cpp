// The player's own things, the shop, and what there is for nothing.
#include "desktop/walk/Parts.h"

#include "hall/Rehearsal.h"
#include "hall/Routes.h"
#include "session/UserManager.h"

#include <stdexcept>

// Starts and ends in the lobby. The second name in a step is a node of the screen that must come,
// so after a Back it is mostly the button for the next step: itemsBtn is awaited, then touched.
void walkProfile(Walk& walk) {
    walk.take({
        {"userBtn", "exit", "profile"},
        {"idcard", "usernum", "id-card"},
        {Walk::Back, "itemsBtn"},
        {"itemsBtn", "check", "my-items"},
        {"popup/check#2", "value", "item-history"},
        {Walk::Back, "check"},
        {Walk::Back, "mailBtn"},
        {"mailBtn", "delete", "my-mail"},
        {"popup/visit", "node_waiting_datanone"}, // its coins are taken, and it goes
        {Walk::Back, "scoresBtn"},
        {"scoresBtn", "total", "my-coins"},
        {Walk::Back, "scoresBtn"},
        {Walk::Back, "settingBtn"},
    });
}

void walkShop(Walk& walk) {
    walk.take({
        {"shopBtn", "popup/listView/visit", "shop"},
        {"popup/listView/visit", "ok", "payment"},
        {"ok", "btn0_2"},
        {"btn0_2", "buy", "item-shop"},
        {"buy", "btn0_0"},
        {"btn0_0", "popup/listView/visit", "activities"},
        {"popup/close", "settingBtn"},
        {"earnBtn", "inviteBtn", "invitation"},
        {"ordersBtn", "node_waiting_datanone", "earnings"},
        {Walk::Back, "statementsBtn"},
        {"statementsBtn", "popup/listView", "statements"},
        {Walk::Back, "statementsBtn"},
        {Walk::Back, "settingBtn"},
    });
}

void walkRewards(Walk& walk) {
    walk.take({
        {"activities/visit#2", "pointer", "wheel"},
        {"pointer", "pointer", "wheel-turning"},
    });
    // "pointer" is there before and after the touch, so the last step does not wait for the wheel
    // to stop. This time lets it run out before the next picture.
    walk.pass(8);
    walk.waitForAnswers();
    walk.save("wheel-won");
    walk.take({{Walk::Back, "settingBtn"}});

    // Whatever was won, bought, given and paid: the history has it to the last coin.
    const int me = UserManager::getInstance()->user.id;
    walk.server.visit([me](hall::Hall& hall) {
        // An SQL sum without GROUP BY gives one row even when no change is found, so front() has
        // something to read.
        const std::vector<hall::Row> sum =
            hall.store.run("SELECT SUM(amount) FROM score_changes WHERE account = ?", me);
        // Holds only if whatever alters the score also writes a row. A gift of 500 without one
        // would leave the sum 500 short and end here.
        if (sum.front().number(0) != hall.accounts.byId(me)->score)
            throw std::runtime_error("The history does not add up to the player's coins");
    });
}
