// A chat screen as a player meets it, with the hall's service behind it and others who write.
#pragma once

#include "app/Commands.h"
#include "app/GameApplication.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "hall/Routes.h"
#include "hall/people/ChatLines.h"
#include "social/chat/SocialController.h"
#include "support/ScreenTest.h"

#include <fstream>
#include <sstream>

class ChatTest : public ScreenTest {
protected:
    static constexpr int Zhou = 1'900'000'000; // of the house
    static constexpr int Cake = 1'900'000'001;

    // A guest before an evening sky.
    void comeIn(engine::Size pixels = {1334, 750}) {
        comeInAt(server.url(), pixels);
        server.visit([this](hall::Hall& hall) {
            hall.inhabitants.welcome(self());
            hall.chats.onWritten = nullptr; // a slow test would hear their answers
        });
    }
    // A session of that hall brings its player back.
    void comeInAt(const std::string& hall, engine::Size pixels = {1334, 750}, const std::string& session = {}) {
        hasLines = hall == server.url();
        openWindow(pixels);
        startUp({.game = hall});
        registerCommands(*GameApplication::getInstance(), true);
        session.empty() ? signIn() : comeBack(session);
        loadGameData();
        runScene();
        director()->addNode("layout/sheets.qel");
        director()->addNode("layout/evening.qel");
        frame();
    }
    void comeBack(const std::string& session) {
        bool isIn = false;
        director()->httpPostGetJson("/rest/user2/login/auto;jsessionid=" + session,
                                    {{"11", ""}, {"k", ""}, {"d", ""}, {"e", ""}}, [&](int, rapidjson::Document& user) {
                                        this->session()->readUser(user);
                                        isIn = true;
                                    });
        ASSERT_TRUE(frameUntil([&] { return isIn; }));
        ASSERT_GT(self(), 0);
    }
    int self() { return session()->user.id; }

    // On the chat of that key, or the newest one.
    void openChat(const std::string& key = {}) {
        director()->addNode("layout/social.qel", key);
        ASSERT_TRUE(!hasLines || passHere([this] { return hasLine(); }));
        settle();
    }
    void closeChat() {
        chat()->owner()->removeFromParent();
        frame();
    }
    static Correspondence& mail() { return *Correspondence::ofThePlayer(); }
    static SocialController* chat() { return qel::findController<SocialController>(find("popup")); }

    // Everything that was said has arrived, everything is answered, also what is asked in the answers, and stands
    // still.
    void settle() {
        ScreenTest::settle();
        if (!chat() || chat()->currentSession->id < 1 || !hasLine()) return;
        EXPECT_TRUE(passHere([] { return mail().isEmpty(); }));
        // A line keeps its order: once a last message is there, all others are.
        const char* nowhere = "the last one";
        server.chatLines().tell({self(), nowhere, {.id = 1, .text = nowhere}});
        ASSERT_TRUE(passHere([=] { return chat()->chats.unread.erase(nowhere) > 0; }));
        ScreenTest::settle();
    }
    bool hasLine() { return std::ranges::count(server.chatLines().playersThere(), self()) > 0; }
    bool hasLines = true; // the hall of this test answers them

    // A picture that the hall has, as its path.
    std::string upload(engine::Size size = {800, 600}) {
        const std::string file = folder() / "photo.png";
        const int width = int(size.width);
        std::vector<std::uint8_t> pixels(std::size_t(width) * std::size_t(size.height) * 4, 255);
        for (std::size_t i = 0; i < pixels.size() / 4; ++i) // squares, to see that they stay so
            pixels[4 * i] = (i % std::size_t(width) / 50 + i / std::size_t(width) / 50) % 2 ? 200 : 60;
        EXPECT_TRUE(engine::Image(width, int(size.height), pixels).save(file));
        std::stringstream bytes;
        bytes << std::ifstream(file).rdbuf();
        std::string path;
        server.visit([&](hall::Hall& hall) { path = hall.files.keep(bytes.str()); });
        return path;
    }

    // Holds the microphone of the open chat for two seconds.
    void speak() {
        tap("voiceChatBtn");
        pass(0.5);
        const engine::Vec2 place = middleOf(find("voiceListenerNode"));
        engine::input().touchBegan(0, place);
        pass(2);
        engine::input().touchEnded(0, place);
    }

    using ScreenTest::passQuickly;
    bool passQuickly(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        for (; !condition(); frame(0.1f)) {
            if (std::chrono::steady_clock::now() > end) return false;
            engine::waitForPosted(0.0005);
        }
        return true;
    }
    // Somebody says something in the chat that he knows by that key.
    int say(int sender, const std::string& key, hall::ChatMessage line) {
        int id = 0;
        server.visit([&](hall::Hall& hall) { id = hall.chats.write(sender, key, std::move(line)).value_or(0); });
        EXPECT_GT(id, 0) << key;
        return id;
    }
    int say(int sender, const std::string& text) { return say(sender, "u:" + std::to_string(self()), {.text = text}); }

    void type(const std::string& text) {
        auto* box = find<engine::EditBox>("editBox");
        box->setText(text);
        tap("sendBtn");
    }

    // The texts of the bubbles, from above; the own ones begin with ">".
    static std::vector<std::string> bubbles() {
        std::vector<std::string> texts;
        for (const engine::Node* item : find<engine::ListView>("chatList")->items())
            if (const auto* message = item->userData<std::shared_ptr<ChatMessage>>())
                texts.push_back(((*message)->variant == 1 ? ">" : "") + (*message)->content);
        return texts;
    }
};
