// A client with a hall to talk to: the real server on this machine. Nobody is signed in, and nothing is known from an
// earlier test.
#pragma once

#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "hall/Server.h"
#include "session/UserManager.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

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

    static qel::QELDirector* director() { return qel::QELDirector::getInstance(); }
    static fn::FunctionFactory* bus() { return fn::FunctionFactory::getInstance(); }
    static UserManager* session() { return UserManager::getInstance(); }

    // The hall's answer to every request to this path from now on.
    void answer(const std::string& path, const std::string& json) {
        server.answer(path, [json](const hall::Request&) { return hall::Reply{200, json}; });
    }

    hall::Server server;
};
