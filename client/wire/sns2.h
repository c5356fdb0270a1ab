// Posts, and what players say about them, under /rest/sns2/. Each post belongs to a group, which says who may write.
//
//     GET    shares               Group, First, Count -> Group, Groups, Posts: a page, the newest first
//     GET    share/{id}           -> Posts: the post, then its comments
//     POST   share                Text, Pictures, Group: a post; Text, Commented: a comment
//     DELETE share/{id}           a post or a comment, by its author
//     POST   share/{id}/praise    the player likes the post
//     DELETE share/{id}/praise    and takes it back
#pragma once

namespace sns2 {

// --- Each reply; those with posts have neither
inline constexpr char Code[] = "r";    // 0: it is done
inline constexpr char Message[] = "C"; // a command line, run when it is not

// --- Lists of posts
inline constexpr char Posts[] = "o";
inline constexpr char Groups[] = "p"; // all that there are

// --- A post or a comment
inline constexpr char Id[] = "n";
inline constexpr char Author[] = "k"; // his number; 0 for the hall
inline constexpr char AuthorName[] = "h";
inline constexpr char AuthorAvatar[] = "i";
inline constexpr char AuthorGender[] = "j";
inline constexpr char AuthorLevel[] = "m";
inline constexpr char Text[] = "v";
inline constexpr char Time[] = "b";       // as it is shown
inline constexpr char TimeOnPage[] = "g"; // the same, of a post on a page

// --- A post by itself
inline constexpr char Pictures[] = "w"; // paths of the file server, with ";" between them
inline constexpr char IsLiked[] = "f";  // "true" when the player likes it
inline constexpr char Likers[] = "d";   // who does, in words
inline constexpr char Actions[] = "e";  // what one can do about it: "<label>|<command line>;..."
inline constexpr char Comments[] = "c"; // how many

// --- A group of posts
inline constexpr char GroupId[] = "n";
inline constexpr char GroupName[] = "A";
inline constexpr char Permission[] = "B"; // 0: to read, 1: to like and comment too, 2: and to write

// --- Requests
inline constexpr char Group[] = "z";     // its number; without one the hall chooses. In a reply: the group itself
inline constexpr char First[] = "t";     // of the page, from 0 on
inline constexpr char Count[] = "u";     // posts on a page
inline constexpr char Commented[] = "y"; // the number of the post

} // namespace sns2
