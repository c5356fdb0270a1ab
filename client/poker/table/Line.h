// The line from a poker table to its server.
//
// It keeps itself alive: a server that is silent is called, and when it stays silent in the middle of a hand, or the
// line closes, the line is opened again and again while a window covers the table. Outside a hand nothing is worth
// waiting for. Whether the line is being mended, or the player is on his way out, stands in PokerTable.
#pragma once

#include "engine/scene/Node.h"
#include "framework/JsonWebSocket.h"
#include "poker/table/PokerTable.h"
#include "wire/pokertable.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <variant>

namespace poker {

class Line {
public:
    struct Listener {
        std::function<void(rapidjson::Document& message)> hear;
        std::function<void()> onLost;   // outside a hand
        std::function<void()> onSilent; // for so long that nobody is there any more
    };
    // To the server of the table, whose screen is `scene`. A table without an address has no line: its layout is only
    // looked at.
    void open(std::shared_ptr<PokerTable> table, engine::Node* scene, Listener listener);
    void close();

    struct Field {
        const char* key; // one of pokertable's
        std::variant<int, std::string> value;
    };
    void send(PokerMessageCode code, std::initializer_list<Field> fields = {});
    // Not while the line is being mended.
    void ping();
    void answerPing(int number);

    // To be called each second.
    void keepAlive();
    void heard(); // something that the server has said

    enum Step { Lost = 1, Back = 2, GivenUp = 3 };
    void reconnect(int step);

private:
    void onState(qel::WebSocketState state);
    int silence() const; // seconds since the server was heard
    void beginReconnect();
    void giveUpReconnect();

    std::shared_ptr<PokerTable> table_;
    engine::Node* scene_ = nullptr;
    Listener listener_;
    std::unique_ptr<qel::JsonWebSocket> tableSocket;
    int sendSequence = 0;       // counts the messages that carry a number
    double lastReceiveTime = 0; // by the director's clock
};

} // namespace poker
