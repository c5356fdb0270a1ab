// A client with a hall to talk to: the real server on this machine. Nobody is signed in, and nothing is known from an
// earlier test.
#pragma once

#include "engine/net/Transfers.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

#include <future>
#include <sstream>

class ClientTest : public EngineTest {
protected:
    ClientTest() {
        UserManager::purgeDataManager();
        server.watch();
        EXPECT_TRUE(server.start());
        director()->httpBaseUrl = server.url();
        director()->clearHttpCache();
        engine::http().clearCookies();
    }
    ~ClientTest() override {
        std::promise<void> written; // the cookies, before their folder goes
        engine::transfers().run([&written] { written.set_value(); });
        written.get_future().wait();
    }

    // The hall's threads answer with what the test holds.
    void TearDown() override {
        EngineTest::TearDown();
        server.stop();
    }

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

    hall::Server server;
};
