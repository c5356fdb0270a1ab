/*
 * Keeps one web socket between a table and its server, and mends it when it breaks. State changes
 * of the socket run through onState, while its messages go straight to the listener. keepAlive
 * compares the clock with the time last stored by heard, then pings or declares the line lost.
 * Every step of the mending passes through reconnect, and the flag reconnecting in the shared
 * table decides which steps take effect.
 */
#include "poker/table/Line.h"

#include "engine/core/Log.h"
#include "engine/scene/Director.h"
#include "framework/QELDirector.h"
#include "poker/table/PokerWindowController.h"
#include "session/UserManager.h"

namespace poker {

using Code = PokerMessageCode;

namespace {

constexpr int SilenceLimit = 5; // seconds in which the server need not speak during a hand
constexpr int MostSilenceInHand = 13;
constexpr int MostSilence = 121;

constexpr const char* Window = "reconnectNode";
constexpr float SecondsBetweenAttempts = 5;
constexpr float SecondsToReconnect = 60;

// All but these count on in the client's own numbers.
bool carriesNumber(Code code) { return code != Code::JoinRequest && code != Code::Tips && code != Code::PingAnswer; }

} // namespace

void Line::open(std::shared_ptr<PokerTable> table, engine::Node* scene, Listener listener) {
    table_ = std::move(table);
    scene_ = scene;
    listener_ = std::move(listener);
    // Without this the silence would be counted from zero on the director's clock, and a table
    // opened late would seem long silent.
    heard();
    if (table_->socketAddress.empty()) return;
    // Table 7 gives "/7" after the address; an id below 1 puts a star there.
    const std::string place =
        table_->socketAddress + (table_->tableId >= 1 ? "/" + std::to_string(table_->tableId) : "/*");
    engine::log("url==%s", place.c_str()); // the rest is the player's session
    table_->reconnecting = false;
    table_->socketUrl = place + ";jsessionid=" + UserManager::getInstance()->user.sessionId + "?v=2";
    tableSocket = qel::QELDirector::getInstance()->initWebsocket(
        table_->socketUrl, [this](qel::WebSocketState state, qel::JsonWebSocket*) { onState(state); },
        [this](rapidjson::Document& message) { listener_.hear(message); });
}

void Line::close() {
    if (tableSocket) tableSocket->close();
}

void Line::onState(qel::WebSocketState state) {
    // Once the player is leaving, a closed socket must neither start the mending nor be reported
    // as a loss.
    if (table_->closing) return;
    if (state == qel::WebSocketState::Open) {
        heard(); // the silence of the old line is over
        reconnect(Back);
    } else if (state == qel::WebSocketState::Closed) {
        // The order matters: in a hand this call sets reconnecting, so the test below fails and
        // the listener is not told. Outside a hand the call changes nothing and onLost runs.
        reconnect(Lost);
        if (!table_->inHand && !table_->reconnecting) listener_.onLost();
    }
}

// --- What goes out

void Line::send(Code code, std::initializer_list<Field> fields) {
    if (!tableSocket) return;
    rapidjson::Document message(rapidjson::kObjectType);
    auto& memory = message.GetAllocator();
    // Counted only after the test for a socket, so a message that is dropped leaves no gap.
    // PingAnswer is left out because it brings its own Number field, and the key would stand
    // twice.
    if (carriesNumber(code)) message.AddMember(pokertable::Number, sendSequence++, memory);
    for (const Field& field : fields) {
        rapidjson::Value value;
        if (const auto* text = std::get_if<std::string>(&field.value))
            value.SetString(text->data(), rapidjson::SizeType(text->size()), memory);
        else
            value.SetInt(std::get<int>(field.value));
        // The key is only pointed to and must live until the message is sent; a text value is
        // copied into the message.
        message.AddMember(rapidjson::StringRef(field.key), value, memory);
    }
    message.AddMember(pokertable::MessageCode, int(code), memory);
    tableSocket->sendMessage(message);
}

void Line::ping() {
    if (!table_->reconnecting) send(Code::Ping);
}

void Line::answerPing(int number) {
    if (!table_->reconnecting) send(Code::PingAnswer, {{pokertable::Number, number}});
}

// --- Signs of life

void Line::heard() { lastReceiveTime = engine::director().time(); }

int Line::silence() const { return int(engine::director().time() - lastReceiveTime); }

void Line::keepAlive() {
    if (table_->inHand) {
        // Whole seconds are compared, so the first ping goes out at 6 and another with each call
        // after it, until something is heard.
        if (silence() > SilenceLimit) ping();
        if (silence() >= MostSilenceInHand) reconnect(Lost);
        return;
    }
    // Called once a second, this pings at 10, 15, 20 and so on. From MostSilence on, onSilent is
    // repeated with each call until something is heard.
    if (silence() >= 10 && silence() % 5 == 0) ping();
    if (silence() >= MostSilence) listener_.onSilent();
}

// --- A lost line

void Line::reconnect(int step) {
    if (step == Lost && table_->inHand && !table_->reconnecting) beginReconnect();
    if (step == GivenUp && table_->reconnecting) giveUpReconnect();
    if (step != Back) return;
    // The first opening of the line comes here as well. Closing the window and the timers is then
    // without effect, and the flag below ends the step.
    PokerWindowController::close(scene_, Window);
    scene_->unschedule("reconnecting");
    scene_->unschedule("reconnecting_timeout");
    if (!table_->reconnecting) return;
    engine::log("status==1 reconnect ok");
    table_->reconnecting = false;
}

void Line::beginReconnect() {
    engine::log("status==2 reconnect begin");
    close();
    PokerWindowController::open(scene_, "layout/poker_reconnect.qel", Window);
    table_->reconnecting = true;
    scene_->schedule(
        "reconnecting",
        [this](float) {
            if (!tableSocket || !table_->reconnecting) return;
            // Only a socket that has fully closed is opened again; one that is still connecting or
            // closing is left alone until the next round.
            if (tableSocket->state() == engine::WebSocket::State::Closed) tableSocket->open();
            engine::log("status==2 reconnect running");
        },
        SecondsBetweenAttempts);
    scene_->scheduleOnce(
        "reconnecting_timeout", [this](float) { reconnect(GivenUp); }, SecondsToReconnect);
}

// The player reads that it has failed. A late success still brings him back.
void Line::giveUpReconnect() {
    if (auto* window = qel::QELReader::of(PokerWindowController::find(scene_, Window))) {
        window->setLabelString("text", qel::QELDirector::getInstance()->getResource("poker", "reconnect_fail"));
        window->setNodeVisiable("loading", false);
    }
    // The attempts end, but reconnecting stays set. Pings therefore stay off, and a later Back
    // still closes the window.
    scene_->unschedule("reconnecting");
}

} // namespace poker
