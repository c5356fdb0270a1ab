// What players write to each other, and the hall's mail to one of them, under /rest/message2/.
//
//   The chats. What is written right now goes over a line of its own: chatline.h
//     GET    chat/sessions                -> a list of them (chat), the one with the newest message first
//     GET    chat/session/{key}/messages  page::Offset, page::Count -> so many messages (message), the oldest first
//     POST   chat/message                 invitation::To, invitation::Kind, and Text, Command?, ContentType?,
//                                         Attachment? of a message: writes into a chat from outside of it
//     DELETE chat/message/{id}            takes back one's own; another's goes out of the player's sight
//     GET    chat/session/{key}/block     -> chat::IsBlocked
//     POST   chat/session/{key}/block     the player wants to hear nothing more of it
//     DELETE chat/session/{key}/block
//     GET    new                          news::Id: the last that he was told of -> the newest that he has not seen
//                                         (news)
//
//   The mail
//     GET    messages                     -> Mails
//     POST   message/{id}                 opens it -> mail::Code, mail::Kind, mail::Argument, mail::Coins
//     DELETE message/{id}                 -> mail::Code, mail::Kind
//
// A record has a namespace of its own, as one letter means many things here. Where no other answer is named, it is a
// Code and a Message.
#pragma once

namespace message2 {

// --- Each reply about chats
inline constexpr char Code[] = "r";    // 0: it is done
inline constexpr char Message[] = "s"; // a command line that says what the player hears

namespace chat {
inline constexpr char Kind[] = "h"; // one of these
inline constexpr char OfPlayer[] = "u";
inline constexpr char OfGroup[] = "g";
inline constexpr char OfRoom[] = "r"; // a room of friends
inline constexpr char OfMatch[] = "mm";
inline constexpr char Id[] = "w";  // of that player, group, room or match
inline constexpr char Key[] = "g"; // both: "u:100201"
inline constexpr char Name[] = "e";
inline constexpr char Avatar[] = "f"; // an address, or a picture of the game; "": by gender and level
inline constexpr char Gender[] = "b"; // 1: female
inline constexpr char Level[] = "c";
inline constexpr char LevelName[] = "d";
inline constexpr char Time[] = "a"; // of the newest message, as it is shown
inline constexpr char Text[] = "y"; // what it says
inline constexpr char IsBlocked[] = "k";
inline constexpr char HasNews[] = "u"; // there is something that the player has not seen
} // namespace chat

namespace message {
inline constexpr char Id[] = "w"; // counts the messages of all chats
inline constexpr char Sender[] = "i";
inline constexpr char IsOwn[] = "j";       // 1: by the player who asks
inline constexpr char ContentType[] = "n"; // see content
inline constexpr char Text[] = "y";
inline constexpr char Time[] = "a";       // as it is shown
inline constexpr char Command[] = "t";    // a command line that a tap runs, such as "joinRoom:100200"
inline constexpr char Attachment[] = "o"; // the path of a picture or a voice, the number of an emote
} // namespace message

// What a message holds.
namespace content {
inline constexpr char PlainText[] = "text/plain"; // so is ""
inline constexpr char Markup[] = "text/html";
inline constexpr char Emote[] = "exp";
inline constexpr char Picture[] = "image";
inline constexpr char Voice[] = "audio";
} // namespace content

namespace page {
inline constexpr char Offset[] = "z"; // from the newest message
inline constexpr char Count[] = "A";
} // namespace page

namespace invitation {
inline constexpr char To[] = "l"; // chat::Id
inline constexpr char Kind[] = "m";
} // namespace invitation

namespace news {
inline constexpr char Id[] = "b"; // of the message; 0: there is none
inline constexpr char Sender[] = "x";
inline constexpr char Text[] = "y";
inline constexpr char Chat[] = "g"; // its key
} // namespace news

// --- The mail
inline constexpr char Mails[] = "L";

namespace mail {
inline constexpr char Code[] = "D"; // 0: it is done
inline constexpr char Id[] = "b";
inline constexpr char Title[] = "B";
inline constexpr char Text[] = "z";
inline constexpr char Kind[] = "A";      // "notice", "gift", "accept", "confirm", "enterRoom"; also a command to run
inline constexpr char Argument[] = "10"; // of that command; "": there is none
inline constexpr char Coins[] = "U";     // what the player has now
} // namespace mail

} // namespace message2
