// Whoever closes his program in the middle of a round reads the way back when he opens it again. Who plays alone closes
// the window of the program that runs the hall: it plays his round to its end.
#include "Program.h"
#include "desktop/MainLoop.h"
#include "desktop/walk/Parts.h"
#include "engine/draw/Label.h"
#include "engine/ui/Menu.h"
#include "hall/Hall.h"
#include "hall/landlord/Service.h"
#include "hall/people/ChatLines.h"
#include "hall/tables/News.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/GameScene.h"

class ClosedWindowTest : public ProgramTest {
protected:
    void openProgram() {
        openCanvas();
        launch();
    }

    static BaseGameLayer* table() {
        const engine::Scene* scene = engine::director().runningScene();
        const auto* game = scene->children().empty() ? nullptr : engine::as<GameScene>(scene->children()[0]);
        return game ? game->table() : nullptr;
    }
    static const engine::Node* startButton() {
        return table() ? table()->m_pButtonMenu->childByTag(tag::Start) : nullptr;
    }

    // So much later by the hall's clock it looks whether there is anything to tell.
    void passInTheHall(std::time_t seconds) {
        server.visit([&](hall::Hall& hall) {
            hall.now = [now = hall.now, seconds] { return now() + seconds; };
            hall::tables::deliverNews(hall);
        });
    }
};

TEST_F(ClosedWindowTest, LeadsBackIntoTheRound) {
    ASSERT_TRUE(server.start());
    openProgram();
    const std::filesystem::path pictures = folder() / "pictures";
    std::filesystem::create_directory(pictures);
    Walk walk(server, pictures);
    walkSignIn(walk);
    walk.take({{"btn_game_type_21.png", "cellBtn"}});
    walk.touch(Walk::find("cellBtn"));
    walk.waitUntil("The table", [] { return startButton() && startButton()->isVisibleInTree(); });
    walk.pass(1);
    walk.touch(startButton());
    walk.waitUntil("The deal", [] { return table()->m_bRoundRunning; });
    walk.pass(1);

    MainLoop::close();
    walk.waitUntil("The end of his line", [this] { return server.chatLines().playersThere().empty(); });
    passInTheHall(8);
    openProgram();
    walk.waitUntil("The lobby", [] { return Walk::find("settingBtn"); });
    walk.waitUntil("His line", [this] { return !server.chatLines().playersThere().empty(); });
    passInTheHall(5);
    walk.waitUntil("The way back", [] {
        const auto* news = engine::as<engine::Label>(Walk::find("news/detail"));
        return news && news->text().find("回去接着打") != std::string::npos;
    });
}
