// What a poker table and its server say to each other: JSON objects over a WebSocket, whose "b" is one of these codes.
// Players are named by their position, which counts from 1; cards by PokerCardManager's numbers.
#pragma once

#include <rapidjson/document.h>

#include <string>
#include <vector>

enum class PokerMessageCode {
    Join = 0,
    Leave = 1,
    TableInfo = 2,
    InRoom = 3, // see PokerMessageKind
    Deal = 4,
    JoinRequest = 5,
    ReadyRequest = 6,
    Ready = 7,
    Begin = 8,
    Banker = 9,
    ActionTurn = 10,
    ActionChoice = 11,
    ActionTaken = 12,
    PlayTurn = 13,
    Played = 14,
    Play = 15,
    InvalidPlay = 16,
    Pass = 17,
    Auto = 19,
    Ping = 20,
    PingAnswer = 21,
    Exit = 22,
    Tips = 23,
    Receipt = 25,
    End = 26,
    Sync = 27,
};

// What an in-room message is, its "n".
enum class PokerMessageKind {
    Chat = 0,
    Tip = 2,
    Box = 3,
    Notice = 4,
    NoticeReset = 5, // hints take turns in the place of the notice
    Question = 6,
    Command = 7, // of the bus
};

// Something that the player may do before the cards are played, and what is sent back when he does.
struct PokerAction {
    enum Kind {
        Call = 1,
        NoCall = 2,
        Rob = 3,
        NoRob = 4,
        Double = 5,
        NoDouble = 6,
        ShowHand = 7, // for a multiple
        PassedPlay = 11,
    };

    int value = 0;
    int kind = 0;
    std::vector<int> cards;
    int number = 0; // the multiple of ShowHand
};

// A hand's multiple is the product of these.
enum PokerBet {
    START_BET = 1,
    BOTTOM_CARDS_BET = 2,
    LANDLORD_BET = 3,
    OWN_DOUBLE_BET = 4,
    ROB_BET = 5,
    OWN_SECOND_DOUBLE_BET = 6,
    SHOWN_HAND_BET = 7,
    BOMB_BET = 8,
    SPRING_BET = 9,
};

// Why a message cannot be, or null: it names cards that do not exist, or more than there are.
const char* faultOf(const rapidjson::Value& message);

std::vector<int> cardsOf(const rapidjson::Value& message, const char* key);
std::vector<int> cardsOf(const rapidjson::Value& list);
// "3,16,29"
std::string joined(const std::vector<int>& numbers);
