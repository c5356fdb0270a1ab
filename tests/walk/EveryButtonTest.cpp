// Touches every button between the login and the tables once. Each does something that the player can see, if only to
// say why not.
#include "Program.h"
#include "desktop/walk/Parts.h"
#include "engine/device/Device.h"
#include "engine/draw/Label.h"
#include "engine/net/HttpClient.h"
#include "engine/scene/Director.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/WebView.h"
#include "framework/QELController.h"
#include "framework/QELDirector.h"

#include <deque>
#include <set>

using engine::Node;

namespace {

// These wait for something: a text to send, a notice that leads somewhere.
constexpr const char* WaitingButtons[] = {"SocialController > sendBtn", "SocialController > noticeBtn"};

class EveryButtonTest : public ProgramTest {
protected:
    using Way = std::vector<std::string>; // the buttons that lead to a screen from the lobby

    // The popup on top, or the scene.
    static Node* topScreen() {
        Node* top = engine::director().runningScene();
        const std::function<void(Node*)> look = [&](Node* node) {
            if (!node->isVisible()) return;
            if (node->name() == "popup") top = node;
            for (const auto& child : node->children())
                look(child.get());
        };
        look(top);
        return top;
    }

    // A screen is known by its controllers, and a question by what it asks.
    static std::string nameOf(const Node* screen) {
        std::string name;
        for (const auto& component : screen->components())
            if (const auto* controller = engine::as<qel::QELController>(component))
                name += controller->GetClassInfo()->className + " ";
        if (name.starts_with("ConfirmController")) name += screen->userText().substr(0, 30);
        return name;
    }

    // By their names, or by their places where they have none. Rows of a list share theirs: one stands for all.
    static std::map<std::string, engine::Button*> buttonsOf(Node* screen) {
        std::map<std::string, engine::Button*> buttons;
        const std::string screenName = nameOf(screen);
        int nameless = 0;
        const std::function<void(Node*)> look = [&](Node* node) {
            if (!node->isVisible() || (node != screen && node->name() == "popup")) return;
            if (auto* button = engine::as<engine::Button>(node); button && button->isEnabled()) {
                const std::string name = button->name().empty() ? "#" + std::to_string(++nameless) : button->name();
                buttons.try_emplace(screenName + "> " + name, button);
            }
            for (const auto& child : node->children())
                look(child.get());
        };
        look(screen);
        return buttons;
    }

    // All that shows, but for where it stands.
    std::string whatShows() const {
        std::string seen = std::to_string(server.requests().size());
        const std::function<void(Node*)> look = [&](Node* node) {
            if (!node->isVisible()) return;
            seen += node->name() + ";";
            if (const auto* label = engine::as<engine::Label>(node)) seen += label->text();
            if (const auto* sprite = engine::as<engine::Sprite>(node))
                seen += std::to_string(reinterpret_cast<std::uintptr_t>(sprite->spriteFrame()));
            if (const auto* box = engine::as<engine::CheckBox>(node)) seen += box->isSelected() ? "x" : "o";
            for (const auto& child : node->children())
                look(child.get());
        };
        look(engine::director().runningScene());
        return seen + engine::device::clipboard();
    }

    // A QR code shows when it is drawn, and can be saved then.
    static bool isDrawing(const Node* node) {
        return (node->name() == "code" && !node->isVisible()) ||
               std::ranges::any_of(node->children(), [](const auto& child) { return isDrawing(child.get()); });
    }

    // What the button has begun beside the frames, such as the pictures of a table, takes its own time: none passes
    // here meanwhile.
    void waitForHelpers() {
        while (engine::isAnythingAside()) {
            engine::waitForPosted(0.01);
            frame(0, false);
        }
    }

    void settle(Walk& walk) {
        walk.pass(0.5);
        walk.waitUntil("an answer", [this] {
            waitForHelpers();
            const auto* page = engine::as<engine::WebView>(Walk::find("webView"));
            return !engine::http().isWaiting() && !(page && page->isLoading()) && !isDrawing(topScreen()) &&
                   !Walk::find("node_waiting_global"); // the pictures of a table are on their way
        });
        walk.pass(1.5);
    }

    void press(Walk& walk, const std::string& button) {
        const auto buttons = buttonsOf(topScreen());
        if (const auto found = buttons.find(button); found != buttons.end()) found->second->click();
        frame(); // who shares the screen waits for it to be drawn
        settle(walk);
    }

    // A fresh lobby without its news, and from there on.
    void goTo(Walk& walk, const Way& way) {
        if (UserManager::getInstance()->user.id == 0) {
            walk.pass(1);
            press(walk, "LoginController > guest");
        }
        qel::QELDirector::getInstance()->replaceAllScenes("layout/main.qel");
        settle(walk);
        while (topScreen()->name() == "popup")
            topScreen()->removeFromParent();
        for (const std::string& button : way)
            press(walk, button);
    }
};

} // namespace

TEST_F(EveryButtonTest, DoesSomething) {
    openCanvas({1334, 750});
    ASSERT_TRUE(server.start());
    launch();
    std::filesystem::create_directory(folder() / "pictures");
    Walk walk(server, (folder() / "pictures").string());
    walkSignIn(walk);

    std::set<std::string> touched;
    std::vector<std::string> silent;
    std::deque<Way> ways{{}};
    while (!ways.empty()) {
        const Way way = ways.front();
        goTo(walk, way);
        const Node* screen = topScreen();
        std::string next;
        for (const auto& [name, button] : buttonsOf(topScreen()))
            if (next.empty() && !touched.contains(name)) next = name;
        if (next.empty()) {
            ways.pop_front();
            continue;
        }
        touched.insert(next);
        const std::string before = whatShows();
        press(walk, next);
        if (whatShows() == before) silent.push_back(next);
        const bool isTable = engine::director().runningScene()->children().size() == 1 && nameOf(topScreen()).empty();
        if (topScreen() != screen && !isTable && way.size() < 4) {
            ways.push_back(way);
            ways.back().push_back(next);
        }
    }
    EXPECT_THAT(silent, testing::IsSubsetOf(WaitingButtons));
    EXPECT_THAT(server.complaints(), testing::IsEmpty());
}
