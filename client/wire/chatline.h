// The line over which a player chats: JSON objects over a WebSocket, at /socket/json/im/0.
//
// While a chat is on the screen, the player has entered it, and what is said there counts as seen. His messages may be
// many on their way at a time. Each is answered; what the hall refuses has no id then, and the hall says why in a
// message that has none either: a note, which nobody keeps.
#pragma once

enum class ChatFrameType {
    Send = 1,    // ToId, ToKind, Text, ContentType, Command, Number, Attachment, and a Wish if the hall knows wishes
    Message = 2, // somebody else has written: Number, Id, Chat, Sender, Time, ContentType, Text, Command, OnArrival,
                 // Attachment
    Delete = 3,  // a message was taken back: Id, Chat
    Ping = 4,
    Ack = 5,   // it has arrived. Of a Message: Number. Of a Send: Number, Id
    Enter = 6, // Chat
    Leave = 7, // Chat
};

namespace chatline {

inline constexpr char Type[] = "b"; // a ChatFrameType

inline constexpr char Number[] = "a"; // of a Send as the client counts them; of a Message the same as Id
inline constexpr char Id[] = "g";     // of the message, in the order of all chats; 0: the hall does not keep it
inline constexpr char Chat[] = "f";   // its key: "u:100201"

// --- Where a Send goes
inline constexpr char ToKind[] = "e"; // of chat, as in its key
inline constexpr char ToId[] = "d";
inline constexpr char Wish[] = "q"; // the number of what the player wishes for: what has come twice is said once

// --- A message
inline constexpr char Sender[] = "i";
inline constexpr char Time[] = "c";        // as it is shown
inline constexpr char ContentType[] = "l"; // see message2::content
inline constexpr char Text[] = "k";
inline constexpr char Command[] = "m";    // a command line that a tap runs, such as "joinRoom:100200"
inline constexpr char OnArrival[] = "n";  // one that runs at once
inline constexpr char Attachment[] = "o"; // the path of a picture or a voice, the number of an emote

} // namespace chatline
