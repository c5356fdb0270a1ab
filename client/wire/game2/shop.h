// Items, backgrounds and what costs money, under /rest/game2/.
//
//     GET   properties                -> what the player owns (item)
//     GET   properties/{place}        "game", "sns" -> what can be shown and thrown at a table, in a chat (property)
//     GET   properties/buy            -> what can be bought (item, where Id is that of the offer)
//     POST  property/buy/{id}         an offer, or a single item -> Coins
//     POST  property/exchange/{id}    item::Phone: one of them for coins, or for credit on a phone
//     POST  property/consume/{id}     item::Chat: one of them is shown; who has none pays for it -> Coins
//     GET   property/history/{id}     -> item::Changes: how their number has changed
//     GET   styles                    -> backgrounds (style)
//     POST  style/{id}                buys one -> Coins
//     GET   products                  -> what costs money (product)
//     GET   product/{id}/detail       -> product::Description
//     POST  pay                       payment::Product, Kind, Module -> Message names the module, payment::Order is
//                                     what it is told
//     POST  pay_result                payment::Receipt, Signature: it is paid, and the player gets it
#pragma once

#include "wire/game2.h"

namespace game2 {

// What can be shown or thrown.
namespace property {
inline constexpr char Name[] = "W";
inline constexpr char Quantity[] = "35";
inline constexpr char Price[] = "e"; // in coins
} // namespace property

// What is owned or bought.
namespace item {
inline constexpr char Name[] = "13";
inline constexpr char Detail[] = "15";
inline constexpr char Type[] = "40";
inline constexpr char Quantity[] = "35";
inline constexpr char CanExchange[] = "a";
inline constexpr char ExchangeKind[] = "b"; // 0: for coins; 1: for credit on a phone
inline constexpr char Count[] = "c";        // so many are sold together
inline constexpr char Price[] = "e";        // of a single one, in coins

inline constexpr char Phone[] = "36"; // "mobileNum=13800138000"
inline constexpr char Chat[] = "y";   // where it is shown

// How their number has changed
inline constexpr char Changes[] = "m";
inline constexpr char Time[] = "16";
inline constexpr char Reason[] = "W";
inline constexpr char Change[] = "35";
} // namespace item

namespace style {
inline constexpr char Name[] = "W";
inline constexpr char Settings[] = "Y"; // "bg=bg/lake_dawn.jpg"
inline constexpr char Price[] = "V";    // in words; empty: it is free, or paid
} // namespace style

namespace product {
inline constexpr char Kind[] = "40"; // "score", "package", "props", "service"
inline constexpr char Title[] = "W";
inline constexpr char Detail[] = "11";
inline constexpr char HasDescription[] = "R"; // 1: a button shows it
inline constexpr char Description[] = "R";
inline constexpr char Price[] = "35";
inline constexpr char ValueQ[] = "Q";   // not in use
inline constexpr char Value43[] = "43"; // not in use
} // namespace product

namespace payment {
inline constexpr char Product[] = "46";
inline constexpr char Kind[] = "45"; // "product"
inline constexpr char Module[] = "44";
inline constexpr char Order[] = "q";
inline constexpr char Receipt[] = "43";
inline constexpr char Signature[] = "47";
} // namespace payment

} // namespace game2
