// The players and their accounts, under /rest/user2/.
//
//   Signing in: a login answers with Code and Message, and with the player's record beside them
//     POST login/auto              FewDetails -> SignedIn, Config, the record: by the cookie alone
//     POST login/guest             LoginName, AllDetails: a new guest when there is no such one
//     POST login/third             ThirdKey, ThirdProof, AllDetails: by an account elsewhere
//     POST login/name              LoginName, Password, DetailsWithoutLocation
//     POST login/mobile/verify     Phone: has a code sent there
//     POST login/mobile            Phone, PhoneCode, AllDetails
//     POST user                    LoginName, Password in Base64, AllDetails: a new account
//     POST logout
//
//   The player himself
//     GET  user                    -> the record
//     GET  user/wealth             -> what of it changes while he plays
//     POST user/gender             Gender
//     POST user/realName           Name
//     POST user/avatar             Avatar -> Avatar: as others will see it
//     GET  binders                 -> a list of Binding and BindingState
//     POST binder                  Kind, Proof, BoundPhone or CardName
//
//   Others
//     GET  user/{id}               Place, Screen, Edition -> the record as all may see it, Relation, Throwables
//     GET  user/{id}/avatar        Edition -> Avatar, Gender, Level, Medals, Medal
//     POST complain                Reported, Reason, Text
//     POST action                  Action, Gift, Receiver or Portions, Chat -> Number, GiftText: gives coins or items
//     POST action/{id}             -> Message: opens a gift
#pragma once

#include <span>

namespace user2 {

// --- Each reply
inline constexpr char Code[] = "D";    // 0: it is done
inline constexpr char Message[] = "A"; // a command line that says what the player hears

// The statuses for which the client has words of its own
enum Status { NameTaken = 409, WrongSecret = 422, AlreadyBound = 426, UnknownAccount = 431, FrozenAccount = 433 };

// --- A player
inline constexpr char Number[] = "b"; // also that of an item, a membership and a gift
inline constexpr char Name[] = "r";
inline constexpr char Coins[] = "U";
inline constexpr char Avatar[] = "s"; // an address, or a picture of the game; "": by gender and level
inline constexpr char Gender[] = "q"; // 1: female
inline constexpr char Kind[] = "t";   // of the account; of a membership and a binding as well
inline constexpr char Level[] = "P";
inline constexpr char LevelName[] = "Q";
inline constexpr char Played[] = "O"; // rounds
inline constexpr char Won[] = "M";
inline constexpr char RunAway[] = "N";
inline constexpr char Medals[] = "S"; // a list of numbers
inline constexpr char Medal[] = "R";  // the one that he wears

// --- What he alone gets to see
inline constexpr char Session[] = "C";
inline constexpr char Account[] = "a";     // the name that he signs in with
inline constexpr char Memberships[] = "Y"; // a list of Number, Kind and Text
inline constexpr char Preferences[] = "T"; // see below

// A wish of his that may be asked for twice is known by its number. Once, in the answer to a login, says where that
// number stands: the hall fulfils no wish a second time.
inline constexpr char Once[] = "once";
inline constexpr char WishHeader[] = "Idempotency-Key";

// --- Signing in
inline constexpr char SignedIn[] = "E"; // of the automatic login: whether it has found somebody
inline constexpr char Config[] = "F";   // entries for the client's configuration
inline constexpr char LoginName[] = "f";
inline constexpr char Password[] = "g";
inline constexpr char ThirdKey[] = "H";
inline constexpr char ThirdProof[] = "G";
inline constexpr char Phone[] = "I";
inline constexpr char PhoneCode[] = "J";

// --- What a login tells of the device
inline constexpr char Channel[] = "11"; // where the program was got from
inline constexpr char Client[] = "k";   // the kind of program: 2
inline constexpr char Version[] = "d";
inline constexpr char Installation[] = "e";
inline constexpr char Language[] = "1";
inline constexpr char Device[] = "h";
inline constexpr char Model[] = "i";
inline constexpr char System[] = "l";
inline constexpr char Operator[] = "m"; // of the phone network
inline constexpr char Application[] = "c";
inline constexpr char Location[] = "j";

inline constexpr const char* DeviceDetails[] = {Channel, Client, Version,  Installation, Language, Device,
                                                Model,   System, Operator, Application,  Location};
using Details = std::span<const char* const>;
inline constexpr Details AllDetails = DeviceDetails;
inline constexpr Details DetailsWithoutLocation = AllDetails.first(AllDetails.size() - 1);
inline constexpr Details FewDetails = AllDetails.first(4);

// --- What is bound to the account
namespace binding {
enum Kind {
    Outside = 8, // an account elsewhere
    Phone = 9,
    ServiceAccount = 11, // the messenger's, which the player follows
    IdentityCard = 13
};
} // namespace binding
inline constexpr char Proof[] = "C"; // the code that the phone was sent, the number of the card
inline constexpr char BoundPhone[] = "n";
inline constexpr char CardName[] = "n";
inline constexpr char Binding[] = "40";     // its kind, in the list
inline constexpr char BindingState[] = "N"; // 0: it is valid

// --- Another player
inline constexpr char Place[] = "2";   // 1 at a table, else -1
inline constexpr char Screen[] = "3";  // "game", "chat" or "user"
inline constexpr char Edition[] = "X"; // of the record: 1
inline constexpr char Relation[] = "W";
enum RelationKind { Oneself = -1, Friend = 0, Stranger = 1, Asked = 3 }; // to be a friend
inline constexpr char Throwables[] = "V"; // a list of what can be thrown at him: Number and the four below
inline constexpr char Owned[] = "6";
inline constexpr char Animation[] = "4"; // its number, or the address of a picture
inline constexpr char Price[] = "8";
inline constexpr char Tag[] = "5";

// --- A complaint
inline constexpr char Reported[] = "v"; // the player; the owner of a group
inline constexpr char Reason[] = "t";   // from 1 on, as the client lists them
inline constexpr char Text[] = "u"; // with "#group:<id>" at its end when a group is meant; also that of a membership

// --- A gift
inline constexpr char Action[] = "a";   // "give_score" or "give_property"
inline constexpr char Receiver[] = "v"; // none: whoever opens it first
inline constexpr char Portions[] = "w";
inline constexpr char Gift[] = "x";     // "score=500" or "type=3", with "&random=true" when the portions differ
inline constexpr char Chat[] = "y";     // that it is given in
inline constexpr char GiftText[] = "9"; // says what it is

} // namespace user2

// What the hall sets for a player, in his record's Preferences: numbers, of which 0 switches off. In the client they
// become settings of his under the same letters, and others with them whose names are words.
namespace preference {

inline constexpr char ProfilePage[] = "e"; // that his name in the lobby opens: "score", "props" or "info"
inline constexpr char Recommendations[] = "f";
inline constexpr char Rankings[] = "g";
inline constexpr char Earnings[] = "i";
inline constexpr char ItemShop[] = "d";
inline constexpr char LevelNews[] = "k";   // he is told that he has risen
inline constexpr char AsksForCard[] = "j"; // once, with the daily gift: the identity card
inline constexpr char OwnAvatar[] = "u";
inline constexpr char AdsAmongApps[] = "w";

inline constexpr char Calls[] = "b"; // at the tables of friends
inline constexpr char VoiceMessages[] = "c";
inline constexpr char AddMenu[] = "n"; // codes can be scanned, and groups be made
inline constexpr char Pictures[] = "p";
inline constexpr char GivesItems[] = "o";

// These can have another value for one kind of chat, as "q_g", and for one chat, as "q_g_700".
inline constexpr char GivesCoins[] = "q";
inline constexpr char CoinsAtATime[] = "r";
inline constexpr char GiftsOfADay[] = "s";
inline constexpr char CoinsOfADay[] = "t";

inline constexpr char ItemsOfADay[] = "v"; // for one kind of chat "v_g"

inline constexpr char FewestPortions[] = "l"; // of a gift to many
inline constexpr char MostPortions[] = "m";
inline constexpr char MostPortionsOfCoins[] = "x";

} // namespace preference
