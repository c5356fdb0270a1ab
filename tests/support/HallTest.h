// What the client does with a hall behind it: a user who is signed in, and popups small enough to be read.
//
// What the client tells its screens and modules on the bus is heard in order; what it shows is read from the scene.
#pragma once

#include "engine/scene/Scheduler.h"
#include "framework/JsonUtil.h"
#include "session/services/GameServices.h"
#include "support/ClientTest.h"

#include <fstream>
#include <sstream>

class HallTest : public ClientTest {
protected:
    // Each reads as its key.
    static constexpr const char* Texts[] = {"accept_relation_ok",
                                            "apply_ok",
                                            "block_session_ok",
                                            "buy_property_success",
                                            "delete_block_session_ok",
                                            "delete_friend_ok",
                                            "match_text_props_low",
                                            "match_text_score_low",
                                            "msg3",
                                            "msg55",
                                            "msg56",
                                            "msg57",
                                            "msg58",
                                            "msg60",
                                            "msg83",
                                            "network_error",
                                            "refuse_friend_ok",
                                            "request_friend_ok",
                                            "room_status_full",
                                            "round_over",
                                            "share_treasurebox_result",
                                            "wish_waits"};

    HallTest() {
        std::filesystem::create_directories(folder() / "main_resources/layout");
        engine::files().setRoot(folder().string());
        engine::files().setSearchPaths({"main_resources"});
        std::string texts;
        for (const char* key : Texts)
            texts += "<Property key='" + std::string(key) + "' value='" + key + "'/>";
        addLayout("resource", "<Node>" + texts + "</Node>");
        director()->loadResource("main", "layout/resource.qel");
        for (const char* popup : {"tip", "message", "detail"})
            addLayout(popup, "<Node name='" + std::string(popup) + "'><Component name='MessageController'/></Node>");
    }
    ~HallTest() override { engine::scheduler().unscheduleAll(&services); }

    void addLayout(const std::string& name, const std::string& content) {
        std::ofstream(folder() / "main_resources/layout" / (name + ".qel")) << content;
    }

    // What is open over the running scene: "tip msg3"
    static std::vector<std::string> popups() {
        std::vector<std::string> texts;
        if (const engine::Scene* scene = engine::director().runningScene())
            for (const auto& popup : scene->children())
                if (!popup->name().empty())
                    texts.push_back(popup->userText().empty() ? popup->name()
                                                              : popup->name() + " " + popup->userText());
        return texts;
    }

    // The requests to a path: "POST a=1 b=2", with the values as the server reads them.
    std::vector<std::string> requests(const std::string& path) const {
        std::vector<std::string> lines;
        for (const hall::Request& request : server.requests(path)) {
            lines.push_back(request.method);
            for (const auto& [key, value] : request.values)
                lines.back() += ' ' + key + '=' + value;
        }
        return lines;
    }

    inline static GameServices services; // as long as the process, like the application: replies come late
};
