// A chat of 10,000 messages: the longest frame while it opens, while one scrolls up through it to its beginning, and
// while a new message comes to a list that holds them all. In milliseconds of the engine's thread. And what it costs
// while somebody reads it.
#include "Frames.h"

#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/draw/Canvas.h"
#include "engine/net/HttpClient.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Screen.h"
#include "engine/store/Files.h"
#include "engine/store/ResourceFolder.h"
#include "framework/QELDirector.h"
#include "hall/Routes.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "social/chat/SocialController.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <unistd.h>

using namespace engine;

namespace {

constexpr Size window{1334, 750};
constexpr int Messages = 10'000;

// The condition is asked before each frame, so one that holds from the start costs only the extra
// frames. After 30 seconds the wait ends and the longest frame is returned as usual, so the caller
// can't tell this from success.
double longestUntil(const std::function<bool()>& condition, int framesMore = 30, bool draws = true) {
    double longest = 0;
    const Clock::time_point giveUp = Clock::now() + std::chrono::seconds(30);
    while (!condition() && Clock::now() < giveUp)
        longest = std::max(longest, drawFrame(draws));
    // These frames are drawn whatever `draws` says, so scrollUp passes 0 to keep the driver out.
    for (int i = 0; i < framesMore; ++i)
        longest = std::max(longest, drawFrame());
    return longest;
}

void signIn() {
    qel::QELDirector::Params form;
    for (const char* key : {"f", "11", "k", "d", "1", "e", "h", "i", "l", "m", "c", "j"})
        form[key] = "";
    qel::QELDirector::getInstance()->httpPostGetJson(
        "/rest/user2/login/guest", form,
        [](int, rapidjson::Document& user) { UserManager::getInstance()->readUser(user); });
    // longChat reads the id right after this, as sender and receiver of the messages.
    longestUntil([] { return UserManager::getInstance()->user.id > 0; });
}

void longChat(benchmark::State& state) {
    enterEngineThread();
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("chat-bench-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    files().setWritablePath(folder.string() + "/");
    files().setRoot(resourceFolder().string());
    files().setSearchPaths({"main_resources"});
    hall::Server server;
    if (!canvas().openOffscreen(window) || !server.start()) return state.SkipWithError("no graphics driver or hall");
    screen().setFrameSize(window);
    qel::QELDirector* director = qel::QELDirector::getInstance();
    startUp({.game = server.url()});
    director->httpBaseUrl = server.url();
    director->loadResource("main", "layout/resource.qel");
    signIn();
    const int self = UserManager::getInstance()->user.id;
    const int other = hall::housePlayers().front().id;
    const std::string key = "u:" + std::to_string(other);
    server.visit([&](hall::Hall& hall) {
        // Messages 0, 3, 6 and so on go from the user to the other player, the rest come from him.
        // Every seventh is long: 3 is the user's and short, 7 the other's and long, 21 the user's
        // and long.
        for (int i = 0; i < Messages; ++i)
            hall.chats.write(i % 3 ? other : self, i % 3 ? "u:" + std::to_string(self) : key,
                             {.text = "第" + std::to_string(i) + "句：" +
                                      (i % 7 ? "好" : "今天晚上七点有空吗？老周说要开一桌，三缺一")});
    });
    engine::director().runScene(Scene::create());
    director->addNode("layout/sheets.qel");
    drawFrame();

    for (auto _ : state) {
        Node* first = director->addNode("layout/social.qel", key); // its pictures are there from the lobby
        // The condition holds at once, which leaves just the 30 extra frames for this unmeasured
        // popup.
        longestUntil([] { return true; });
        first->removeFromParent();
        drawFrame();
        const double before = workedSoFar();
        Node* popup = director->addNode("layout/social.qel", key);
        const double reading = workedSoFar() - before;
        auto* chat = qel::findController<SocialController>(popup);
        auto* list = chat->reader->find<ListView>("chatList");
        // The popup is built outside any frame, so longestUntil alone would miss that time. The
        // larger of the two counts, not their sum.
        state.counters["opens"] =
            std::max(reading, longestUntil([&] { return chat->messages.conversation.size() > 0; }));

        shareOfACore(3); // the popup comes to rest
        // 500 ms of processor time within these 10 seconds would give 0.05.
        state.counters["core, chat is read"] = shareOfACore(10);
        state.counters["core, chat is read, all drawn"] = shareOfACore(10, true);

        // The wheel turns as fast as the pages come.
        const Vec2 middle = list->toWorldSpace(Vec2(list->contentSize()) / 2);
        // The end is a total, so the call with 400 goes on where the one with 200 stopped. Each
        // turn of the wheel waits until the conversation has grown, so that the frame that takes
        // in the new page is among those measured.
        const auto scrollUp = [&](std::size_t end, bool draws) {
            double longest = 0;
            while (chat->messages.conversation.size() < end) {
                const std::size_t before = chat->messages.conversation.size();
                input().wheelTurned(middle, {0, -3000});
                longest = std::max(longest,
                                   longestUntil([&] { return chat->messages.conversation.size() > before; }, 0, draws));
            }
            return longest;
        };
        state.counters["scrolls up"] = scrollUp(200, true);
        state.counters["the same without the driver"] = scrollUp(400, false);
        // Brings the list to at least 9,800 messages without measuring. Each request starts from
        // the count already held, so it must wait for the one before, or both would ask from the
        // same place.
        while (chat->messages.conversation.size() < Messages - 200) {
            const std::size_t before = chat->messages.conversation.size();
            chat->loadMessageList(false, false, int(before), 100);
            while (chat->messages.conversation.size() == before)
                drawFrame();
        }
        // With a view 600 high and rows of 50,000 in all, y becomes -48,400, which is 1,000 away
        // from the -49,400 where the upper edges would meet.
        list->setInnerPosition({0, list->contentSize().height - list->innerSize().height + 1000});
        state.counters["scrolls up far, without the driver"] = scrollUp(Messages, false);
        state.counters["messages"] = double(chat->messages.conversation.size());

        list->jumpToBottom();
        server.visit([&](hall::Hall& hall) { hall.chats.write(other, "u:" + std::to_string(self), {.text = "到啦"}); });
        // Works only because scrollUp has brought in all 10,000 before: the new message is the one
        // that exceeds them.
        state.counters["new message"] = longestUntil([&] { return chat->messages.conversation.size() > Messages; });
        const double atTheEnd = workedSoFar();
        popup->removeFromParent();
        drawFrame();
        state.counters["leaves"] = workedSoFar() - atTheEnd;
    }
    engine::director().reset();
    canvas().close();
    std::filesystem::remove_all(folder);
}
// The server is filled once, before the loop, and each pass adds a message. A second pass could
// have 10,001 loaded before its new message is sent, and the wait for it would end at once.
BENCHMARK(longChat)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace
