// Fills a part of a screen with what the hall knows:
//
//     ui::load(reader->find("board"), {.url = "/rest/game2/room_fields",
//                                      .values = {{game2::room::Form, "1"}},
//                                      .onAnswered = [this](const rapidjson::Document& fields) { show(fields); }});
//
// `place` is what stays empty until then: a list, a card, a whole popup. It carries the waiting sign, and keeps the
// question: a silent hall is asked again every few seconds for as long as the place is on screen, and the player reads
// once that the network is slow. A hall that refuses has answered, and is left alone. Who asks for something else in
// the same place hears only of that.
#pragma once

#include "framework/QELDirector.h"

#include <rapidjson/document.h>

#include <functional>
#include <string>

namespace ui {

struct Question {
    std::string url;
    qel::QELDirector::Params values = {};
    std::function<void(const rapidjson::Document& reply)> onAnswered;
    std::function<void(int status)> onRefused = {};
    std::function<void()> onSilent = {}; // it is asked again; the place may show something else meanwhile
    bool useCache = false;
    bool showsWaiting = true; // false where there is enough to see without it
    qel::Owner owner = {};    // null: the place
};

void load(engine::Node* place, Question question);
// Nobody wants the answer any more. `place` may be null.
void forget(engine::Node* place);

} // namespace ui
