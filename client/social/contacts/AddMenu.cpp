/*
 * Leads from the add button to a friend request. openAddMenu builds the menu on the screen's root
 * node or opens the number dialog directly, as a stored preference says. Codes from the camera
 * come back over the director as scan_qrcode_callback; onScannedPlayer takes the number out with
 * playerOf and hands it on, here to askToBeFriends.
 */
#include "social/contacts/AddMenu.h"

#include "session/UserManager.h"
#include "wire/user2.h"

#include <algorithm>

namespace {

constexpr int MenuTag = 10001;

fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }

// The code of a player is an address such as "http://host/mobile/userinfo.jsp?userid=100201". "" for any other text: it
// may come from anybody's sticker.
std::string playerOf(const std::string& code) {
    // Without a question mark the search for "=" starts at the end of the text and finds nothing,
    // so the answer is "". In "?userid=100201&x=1" the number starts behind the first "=" and
    // stops before "&", which gives "100201".
    const std::size_t question = code.find('?');
    const std::size_t equals = code.find('=', std::min(question, code.size()));
    if (equals == code.npos) return "";
    const std::string id = code.substr(equals + 1, code.find_first_of("&#?=", equals + 1) - equals - 1);
    return id.find_first_not_of("0123456789") == id.npos ? id : "";
}

} // namespace

// The request is one text with a space between its two words, such as "100201 0".
void askToBeFriends(const std::string& id) { bus()->invoke("requestFriend", id + " 0"); }

void onScannedPlayer(qel::QELController* screen, std::function<void(const std::string&)> handler) {
    const auto read = [handler = std::move(handler)](const std::string& code) {
        if (const std::string id = playerOf(code); !id.empty()) handler(id);
    };
    qel::QELDirector::getInstance()->addFunction("scan_qrcode_callback", read, screen);
}

void openAddMenu(qel::QELController* screen, const engine::Widget* button) {
    engine::Node* root = screen->owner();
    // It holds root by value, since the menu's entries keep copies of it that run after this
    // function has returned.
    const auto open = [root](const char* layout) { qel::QELDirector::getInstance()->addNode(root, layout); };
    if (UserManager::getInstance()->getIntegerForKey(preference::AddMenu) == 0)
        return open("layout/socialaddfriend.qel");

    auto* layout = qel::QELReader::create();
    auto* menu = layout->read("layout/socialaddmenu.qel");
    engine::Node* board = layout->find("bg");
    if (!menu || !board) return;
    root->addChild(menu, 100'000, MenuTag);
    if (!layout->getProperty("hangsUnderButton").empty()) {
        // The button's lower right corner, in the coordinates of root. With the corner at y 200
        // and a board 300 high, the board is put at y 300.
        const engine::Vec2 corner = root->toNodeSpace(button->toWorldSpace({button->contentSize().width, 0}));
        board->setPosition(corner.x, std::max(corner.y, board->contentSize().height)); // it stays in the window
    }
    // The box is taken after the board has been moved; taken earlier it would describe the old
    // place.
    qel::QELDirector::getInstance()->enableDialogMode(menu, board->boundingBox(), true);

    const auto replaceBy = [menu, open](const char* dialog) {
        return [menu, open, dialog] {
            menu->removeFromParent();
            open(dialog);
        };
    };
    layout->addClickEventListener("friend", replaceBy("layout/socialaddfriend.qel"));
    layout->addClickEventListener("group", replaceBy("layout/socialgroupedit.qel"));
    layout->addClickEventListener("scan", [] { bus()->invoke("platform", "openScanQR"); });
    onScannedPlayer(screen, askToBeFriends);
}
