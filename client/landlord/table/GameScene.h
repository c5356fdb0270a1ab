// One landlord table, from the tap on a zone until the player is back in the hall.
//
// It shows the loading layer and connects to the room. Once connected it makes the table of the zone's game and slides
// it in. It takes one event a frame from the queue of the room connection: messages of the room go to the table,
// notices about the connection it answers itself. Until the table's pictures are there, the events wait in the queue.
//
// While a round runs it asks the server every five seconds whether it is still there, and leaves a room that has been
// silent for twenty. A lost line is tried again while the player reads of it, and leads back to his round.
#pragma once

#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Scene.h"
#include "room/GameEvent.h"
#include "session/GameData.h"

#include <functional>
#include <memory>
#include <string>

class BaseGameLayer;

class GameScene : public engine::Layer {
public:
    // The scene to run. A room or match below 1 is none; the address begins with "socket" or "ws".
    static engine::Scene* scene(Zone* zone, int roomId, const std::string& url, int matchId);
    GameScene(Zone* zone, int roomId, std::string url, int matchId);

    // Where the player came from: the zones of his game, or the lobby.
    static void hallCallback();

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

    // The table that hears the room's messages; null while it is still to come, or on its way in.
    BaseGameLayer* table() const;

private:
    enum LayerId { NormalTable = 113, WildcardTable = 114 };
    enum class Line {
        Open,    // or still to be opened for the first time
        Lost,    // he reads of it while it is tried again
        Refused, // the room has told him why, and closes it; he goes when he has read that
        Left     // he is on his way to the hall: whatever it brings comes too late
    };

    void initLayer();
    void onConnected();
    void onConnectFailed();
    void onRemoveLoading();
    void enterLayer(LayerId id);
    void slideEndCallback(engine::Node* layer);
    void checkLive();

    void dispatch(const protocol::RMessageWrapper& message);
    void dispatch(const GameMessage& notice);
    void onEnterResult(const protocol::REnterResult& result);
    void stopEntering();
    void refuse(const char* key, bool isMessage, std::function<void()> onClosed);
    void onNotice(const protocol::RNotice& notice);
    // Leads to the hall, once only: popups that close with the scene ask for it again.
    std::function<void()> toHall();
    // The same, and closes the connection.
    std::function<void()> leave();

    Zone* const m_pZone;
    const int m_iRoomId;
    const int m_iMatchId;
    const std::string m_sUrl;
    engine::Weak<engine::Node> m_pCurLayer; // the loading layer first, then the table
    engine::Weak<BaseGameLayer> m_pGameLayer;
    engine::Ref<engine::SpriteSheet> waiting_; // the pictures of whoever waits
    bool hasPictures_ = false;                 // those of the table
    engine::Weak<engine::Node> slideShield_;   // keeps touches from a table that is still sliding in
    Line line_ = Line::Open;
    engine::Weak<engine::Node> lostLine_; // what he reads of it
    std::weak_ptr<void> notice_;          // the last one of the room, until he has read it
    bool hasSeat_ = false;                // and perhaps a round to which he returns when the line was lost
    float silence_ = 0;                   // seconds since the last event
};
