// The tags by which the table finds its nodes again. A tag may come twice under one parent when the nodes are of
// different classes: look up with Node::childByTag<T>.
#pragma once

#include "landlord/table/Round.h"

namespace tag {

// --- Children of the table layer
constexpr int AddScoreButton = 1;
constexpr int CoinLabel = 401;
constexpr int StakeLabel = 403;
constexpr int TicketLabel = 405;
constexpr int TopBar = 406;
constexpr int OwnAvatar = 408;
constexpr int OwnName = 409;
constexpr int WaitingRunner = 412;
constexpr int OwnReadyMark = 413;
constexpr int LeftSeat = 416; // where the seat's avatar stands
constexpr int RightSeat = 417;
constexpr int Clock = 433;
constexpr int OwnAction = 434; // the picture of what a seat did last: a bid, a double, a pass
constexpr int LeftAction = 435;
constexpr int RightAction = 436;
constexpr int BottomCard = 437;    // and the two after it
constexpr int NoOverCard = 443;    // "nothing beats it"
constexpr int NoRules = 444;       // "that is no play"
constexpr int NoDoubling = 456;    // why he cannot double
constexpr int PlayedCards = 445;   // and the EPosition of the seat
constexpr int BottomBonus = 446;   // also that of the left seat's cards: the table finds it by its name
constexpr int RightLeftOver = 450; // what a seat still held at the settlement
constexpr int LeftLeftOver = 451;
constexpr int OwnLeftOver = 453;
constexpr int WildcardIndicator = 452;
constexpr int WinPopup = 454;
constexpr int ChatBubble = 455;
constexpr int ReadingChoice = 458;
constexpr int OwnLevel = 462;
constexpr int MatchRank = 463;
constexpr int BetsPanel = 464;
constexpr int RightCount = 630;
constexpr int LeftCount = 730;
constexpr int RoomNotice = 2882;
constexpr int InviteButton = 2883;

// --- In the button menu
constexpr int ShownCardsStart = 410;
constexpr int Start = 411;
constexpr int ShowCards = 426;
constexpr int ShowCardsFactor = 428; // a child of the one above
constexpr int RobNo = 430;
constexpr int RobYes = 431;
constexpr int Play = 440;
constexpr int Pass = 441;
constexpr int Hint = 442;
constexpr int NoDouble = 447;
constexpr int Double = 448;
constexpr int CancelAutoPlay = 449;

// --- In the seat menu: the avatar items; the picture inside has the tag 1
constexpr int LeftAvatar = 414;
constexpr int RightAvatar = 415;
constexpr int AvatarPicture = 1;

// --- In the node of the other seats' labels
constexpr int LeftName = 418;
constexpr int RightName = 419;
constexpr int LeftReadyMark = 422;
constexpr int RightReadyMark = 423;
constexpr int LeftScore = 424;
constexpr int RightScore = 425;
constexpr int LeftLevel = 460;
constexpr int RightLevel = 461;

// --- In the containers of cards, plus the slot or the number of the card
constexpr int RightBack = 600;
constexpr int LeftBack = 700;
constexpr int HandCard = 800;

} // namespace tag

// All that belongs to one of the two other seats. `inward` is 1 where the table lies to the right of the seat, else -1.
struct SideTags {
    int anchor, avatar, name, readyMark, score, level, action, back, count, leftOver;
    float inward;
};
constexpr SideTags leftSide{tag::LeftSeat,
                            tag::LeftAvatar,
                            tag::LeftName,
                            tag::LeftReadyMark,
                            tag::LeftScore,
                            tag::LeftLevel,
                            tag::LeftAction,
                            tag::LeftBack,
                            tag::LeftCount,
                            tag::LeftLeftOver,
                            1};
constexpr SideTags rightSide{tag::RightSeat,
                             tag::RightAvatar,
                             tag::RightName,
                             tag::RightReadyMark,
                             tag::RightScore,
                             tag::RightLevel,
                             tag::RightAction,
                             tag::RightBack,
                             tag::RightCount,
                             tag::RightLeftOver,
                             -1};
// The own seat is neither, and counts as the right one.
constexpr const SideTags& sideAt(int position) { return position == POS_LEFT ? leftSide : rightSide; }
