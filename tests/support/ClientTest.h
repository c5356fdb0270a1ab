// A client with a hall to talk to: the real server on this machine. Nobody is signed in, and nothing is known from an
// earlier test.
#pragma once

#include "engine/net/Transfers.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "hall/Rehearsal.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <future>
#include <sstream>

class ClientTest : public EngineTest {
protected:
    ClientTest() {
        UserManager::purgeDataManager();
        EXPECT_TRUE(server.start());
        director()->httpBaseUrl = server.url();
        director()->clearHttpCache();
        engine::http().clearCookies();
    }
    ~ClientTest() override {
        listener_.leave();
        std::promise<void> written; // the cookies, before their folder goes
        engine::transfers().run([&written] { written.set_value(); });
        written.get_future().wait();
    }

    // The hall's threads answer with what the test holds.
    void TearDown() override {
        EngineTest::TearDown();
        server.stop();
    }

    void frame(float seconds = 1 / 60.f, bool draws = true) override {
        server.letPass([=, this] { EngineTest::frame(seconds, draws); });
    }

    // Until the hall has answered everything, also what is asked in the answers, and has not been asked for `rest`
    // seconds.
    void settle(double rest = 0) {
        const int enough = 2 + int(rest * 60);
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(Patience);
        for (int quietFrames = 0; quietFrames < enough; ++quietFrames) {
            frame();
            if (!engine::http().isWaiting()) continue;
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "the hall does not answer";
            engine::waitForPosted(0.01);
            quietFrames = -1;
        }
    }

    // From here on `heard` has a line "name argument" for each call of that name on the bus. It is answered by
    // `answer`.
    void hear(const std::string& name, const std::string& answer = {}) {
        bus()->addHandler(
            name,
            [this, name, answer](const std::string& argument) {
                heard.push_back(argument.empty() ? name : name + " " + argument);
                return answer;
            },
            listener_);
    }
    void stopHearing() { listener_.leave(); }

    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }
    static UserManager* session() { return UserManager::getInstance(); }

    // The hall's answer to every request to this path from now on.
    void answer(const std::string& path, const std::string& json) {
        server.answer(path, [json](const hall::Request&) { return hall::Reply{200, json}; });
    }

    // A new guest of the hall. His cookie goes with every later request.
    void signIn() {
        qel::QELDirector::Params form;
        std::stringstream keys("f 11 k d 1 e h i l m c j");
        for (std::string key; keys >> key;)
            form[key] = "";
        bool isIn = false;
        director()->httpPostGetJson("/rest/user2/login/guest", form, [&](int, rapidjson::Document& user) {
            session()->readUser(user);
            isIn = true;
        });
        ASSERT_TRUE(frameUntil([&] { return isIn; }));
        ASSERT_GT(session()->user.id, 0);
    }
    // What the lobby knows: games, zones, notices.
    void loadGameData() {
        bool isThere = false;
        session()->loadGameData("/rest/game2/data", {}, [&] { isThere = true; });
        ASSERT_TRUE(frameUntil([&] { return isThere; }));
    }

    hall::Rehearsal server;
    std::vector<std::string> heard;

private:
    const qel::Owner listener_ = qel::Owner::makeNew();
};
