// The poker tables: JSON objects over a WebSocket, at the address of a zone.
//
// The code of a message says what it is; below it stands what it carries, in the words of this file. Whoever asks has a
// line of his own, so his requests name nobody. Players are named by their position, which counts from 1, and cards by
// their numbers (poker/kit/PokerCard.h). What is missing is 0, empty or false, unless a word says otherwise.
#pragma once

enum class PokerMessageCode {
    // --- Who sits where. Both ways: what is said in the room.
    TableInfo = 2,    // GameType, Place, Base, Fee, Cap, Factor, Minimum, Notice, HasHelp, NoStart, WantsReceipts
    JoinRequest = 5,  // (a player asks for a seat)
    ReadyRequest = 6, // (and for another hand)
    Join = 0,         // Position, PlayerId, Gender, Extra, Coins, Name, Portrait, Level, Title.
    // The player's own tells the table too: Seats, Seconds, PlaySeconds, Deck, Count, Others, IsPlaying. In
    // a hand that still runs also Hand, IsAutomatic, Plays, Bets, Landlord, and what Banker carries
    Ready = 7,  // Position
    Leave = 1,  // Position
    InRoom = 3, // MessageKind, and what belongs to it

    // --- A hand
    Begin = 8,
    Deal = 4,          // Position, and Dealt or, of another's cards, Count
    ActionTurn = 10,   // Position, Seconds, Offers
    ActionChoice = 11, // Choice: what a player answers
    ActionTaken = 12,  // Position, Action, Bet, Factor
    Banker = 9,        // Position, Bottom, Factor, Wildcards, Conceded, and for the landlord Dealt: his whole hand
    PlayTurn = 13,     // Position, Seconds, IsLead, MayPass, Hints, Left
    Play = 15,         // Played and Count (of each position), as texts: "3,16,29"
    Played = 14,       // Position, IsLead, Played, Shown, Combination, Left, Bet, Factor
    InvalidPlay = 16,
    Pass = 17, // Position; without one a player's request
    Auto = 19, // the hall plays for the player now; or he asks for it, or for its end: IsAutomatic
    End = 26,  // Results, Shown

    // --- The line
    Ping = 20,       // Number
    PingAnswer = 21, // the same Number
    Receipt = 25,
    Sync = 27, // what the client holds a hand to be, and what it is: Position, Hand, Count
    Tips = 23, // Texts; without them a request
    Exit = 22, // Reason
};

// What is said in the room.
enum class PokerMessageKind {
    Chat = 0, // Speaker, Target, Item, Text
    Tip = 2,  // Text, as in the next three
    Box = 3,
    Notice = 4,
    Question = 6,    // and back: Answer
    NoticeReset = 5, // hints take turns in the place of the notice
    Command = 7,     // Command
};

namespace pokertable {

// --- Each message
inline constexpr char MessageCode[] = "b";
inline constexpr char Number[] = "a"; // counts what the client says; the hall numbers its pings

// --- A player
inline constexpr char Position[] = "e";
inline constexpr char PlayerId[] = "g";
inline constexpr char Gender[] = "h"; // 1: a woman
inline constexpr char Extra[] = "d";
inline constexpr char Coins[] = "C";
inline constexpr char Name[] = "j";
inline constexpr char Portrait[] = "i";
inline constexpr char Level[] = "E";
inline constexpr char Title[] = "D"; // of the level

// --- The table
inline constexpr char GameType[] = "O";
inline constexpr char Place[] = "P"; // the kind of zone; -1: a room of friends
inline constexpr char Base[] = "Q";  // what a hand costs, before it is multiplied
inline constexpr char Fee[] = "S";
inline constexpr char Cap[] = "R";     // the most that a hand costs
inline constexpr char Minimum[] = "M"; // coins that one needs to go on
inline constexpr char Notice[] = "16";
inline constexpr char HasHelp[] = "17";
inline constexpr char NoStart[] = "N"; // the hall seats the player by itself
inline constexpr char WantsReceipts[] = "L";
inline constexpr char Seats[] = "F";
inline constexpr char Deck[] = "J";
inline constexpr char Others[] = "f"; // joins, without a code
inline constexpr char IsPlaying[] =
    "18"; // 1: they still play, or read how they have played; then the player gets cards

// --- Cards
inline constexpr char Dealt[] = "k";
inline constexpr char Hand[] = "m";
inline constexpr char Count[] = "l"; // how many somebody holds; in a player's own join, how many everybody is dealt
inline constexpr char Left[] = "1";  // the same after a play, or before it
inline constexpr char Bottom[] = "S";
inline constexpr char Wildcards[] = "Y";
inline constexpr char Conceded[] = "2"; // cards that the landlord's opponent need not get rid of

// --- Bids and doubles
inline constexpr char Seconds[] = "A";     // to think
inline constexpr char PlaySeconds[] = "B"; // the same about a play, where both are told
inline constexpr char Offers[] = "K";      // each with its Choice, its Action and what that takes
inline constexpr char Choice[] = "U";      // as it was offered
inline constexpr char Action[] = "z";
inline constexpr char ShowFactor[] = "14"; // of ShowHand
inline constexpr char ActionCards[] = "14";

enum ActionKind {
    Call = 1, // the landlord's role
    NoCall = 2,
    Rob = 3,
    NoRob = 4,
    Double = 5,
    NoDouble = 6,
    ShowHand = 7,    // for a multiple
    PassedPlay = 11, // is shown as one
};

// --- A play
inline constexpr char IsLead[] = "Z";
inline constexpr char MayPass[] = "8"; // 1 where it is missing
inline constexpr char Hints[] = "w";   // what the player can play
inline constexpr char Played[] = "w";
inline constexpr char Shown[] = "x"; // the same cards, with what each wildcard stands for
inline constexpr char Combination[] = "u";
inline constexpr char IsAutomatic[] = "I";
inline constexpr char Plays[] = "G";    // all of the hand
inline constexpr char Landlord[] = "6"; // his position

enum class CombinationKind {
    Single = 1,
    Pair = 2,
    Triple = 3,
    TripleAndOne = 5, // so is 6
    TripleAndPair = 7,
    FourAndTwo = 8, // so are 9 to 11
    FourAndPairs = 19,
    Straight = 12,
    PairRow = 13,
    Plane = 14,
    PlaneAndOnes = 15,
    PlaneAndPairs = 16,
    Bomb = 17,
    Rocket = 18, // all jokers
};

// --- What multiplies a hand
inline constexpr char Bets[] = "5"; // each a Bet and its Factor
inline constexpr char Bet[] = "3";
inline constexpr char Factor[] = "4";

// A hand's multiple is the product of these.
enum BetKind {
    StartBet = 1,
    BottomBet = 2,
    LandlordBet = 3,
    OwnDoubleBet = 4,
    RobBet = 5,
    OwnSecondDoubleBet = 6,
    ShownHandBet = 7,
    BombBet = 8,
    SpringBet = 9,
};

// --- How a hand has ended
inline constexpr char Results[] = "9";   // of each player: Position, Change, Coins, Hand, LastBets
inline constexpr char Change[] = "11";   // of his coins
inline constexpr char LastBets[] = "12"; // as Bets

// --- What is said
inline constexpr char MessageKind[] = "n";
inline constexpr char Speaker[] = "p"; // ids of players
inline constexpr char Target[] = "t";
inline constexpr char Item[] = "r"; // a phrase, a face or a thing that is thrown: see tablemessage.h
inline constexpr char Text[] = "q";
inline constexpr char Command[] = "s"; // of the bus
inline constexpr char Answer[] = "15"; // 1: yes, 2: no
inline constexpr char Texts[] = "T";
inline constexpr char Reason[] = "7";

} // namespace pokertable
