// The player's own things: what he is called and looks like, what is bound to his account, his history and his mail.
#include "hall/Names.h"
#include "hall/Routes.h"
#include "wire/game2.h"
#include "wire/message2.h"
#include "wire/user2.h"

#include <algorithm>

namespace hall {

namespace json = boost::json;
namespace mail = message2::mail;

namespace {

// The refusal travels in the body: Code 1 where a success has 0, with the text for the player
// under Message.
Reply refused(const char* command) { return reply({{user2::Code, 1}, {user2::Message, command}}); }

// Only the number 1 is stored as true; whatever else number() returns becomes false.
Reply setGender(Call& call) {
    call.account->gender = call.request.number(user2::Gender) == 1;
    return reply({{user2::Code, 0}});
}

Reply setName(Call& call) {
    const std::string name = readableName(call.request.text(user2::Name));
    // Emptiness is judged on what readableName() has made of the text, but the length on the text
    // as it was sent. So characters that readableName() may drop still count towards the limit.
    if (name.empty() || countCharacters(call.request.text(user2::Name)) > LongestName)
        return refused("tip:昵称要在 1 到 12 个字之间");
    if (isNameOfTheHouse(name)) return refused("tip:这个昵称已经有人用了，换一个吧");
    call.account->name = name;
    return reply({{user2::Code, 0}});
}

// ".../thumbnail/upload/<name>?height=150". Only a picture that lies here: everybody who meets the player fetches it.
Reply setAvatar(Call& call) {
    constexpr std::string_view Thumbnail = "/thumbnail";
    const std::string address = call.request.text(user2::Avatar);
    // Without "/thumbnail" find() gives npos, for which substr() would throw. Cut down to the
    // size, it leaves an empty path, hence an empty picture name for hasPicture() to judge.
    const std::string path = address.substr(std::min(address.find(Thumbnail), address.size()));
    const std::size_t end = std::min(path.find('?'), path.size());
    // "/thumbnail/upload/a.png?height=150" has its "?" at 23 and "/thumbnail" is 10 long, so these
    // are the 13 characters "/upload/a.png". The inner min() keeps the length from wrapping around
    // when the path is empty.
    const std::string picture = path.substr(std::min(Thumbnail.size(), end), end - std::min(Thumbnail.size(), end));
    if (!call.hall.files.hasPicture(picture)) return refused("tip:这张图片用不了，换一张试试");
    // Without a "?" end is the size of the path, and end + 1 would lie beyond it. The min() then
    // leaves an empty form to read.
    const int height = readNumber<int>(readForm(path.substr(std::min(end + 1, path.size())))["height"]);
    // The address is put together anew from the checked picture and a number. Whatever stood
    // before "/thumbnail", and any other key behind the "?", is not stored.
    call.account->avatar = std::string(Thumbnail) + picture + "?height=" + std::to_string(height);
    return reply({{user2::Code, 0}, {user2::Avatar, call.account->avatar}});
}

// --- History and mail

Reply scores(Call& call) {
    Store& store = call.hall.store;
    const int account = call.account->id;
    json::array changes;
    // The newest change comes first. A page has 1 to 100 rows, whatever is asked for: a size of
    // 500 and a start of -3 give the first 100.
    for (const Row& row : store.run("SELECT time, reason, amount, total FROM score_changes WHERE account = ? "
                                    "ORDER BY id DESC LIMIT ? OFFSET ?",
                                    account, std::clamp(call.request.number(game2::page::Size), 1, 100),
                                    std::max(0, call.request.number(game2::page::Start))))
        changes.push_back({{game2::change::Time, timeText(row.number(0))},
                           {game2::change::Reason, row.text(1)},
                           {game2::change::Amount, row.number(2)},
                           {game2::change::Coins, row.number(3)}});
    // Counts all changes of the account, not those of this page, so that the client knows how far
    // it can turn the pages. COUNT(*) yields a row even when there are none, so front() has
    // something to return.
    const std::int64_t count =
        store.run("SELECT COUNT(*) FROM score_changes WHERE account = ?", account).front().number(0);
    return reply({{game2::page::Changes, std::move(changes)}, {game2::page::Total, count}});
}

// Like refused(), but with the keys of game2. The limit on the feedback route answers through it
// as well, so both refusals look the same to the client.
Reply feedbackRefused(const char* command) { return reply({{game2::Code, 1}, {game2::Message, command}}); }

Reply feedback(Call& call) {
    const std::string text = call.request.text(game2::Text);
    if (text.empty()) return feedbackRefused("tip:请先写点什么");
    // Chinese characters mostly take three bytes in UTF-8, so this is room for about 1000 of them.
    constexpr std::size_t Longest = 3000; // bytes
    if (text.size() > Longest) return feedbackRefused("tip:内容太长了，请短一些");
    call.hall.store.run("INSERT INTO feedback(account, time, text) VALUES(?, ?, ?)", call.account->id, call.hall.now(),
                        text);
    sendMail(call.hall, call.account->id, {"谢谢您的意见", "我们收到了，会认真看。"});
    return reply({{game2::Code, 0}, {game2::Message, ""}});
}

// Lists all mails of the account without taking any; the coins are paid by openMail() or
// deleteMail(). Whether a mail is a gift is not stored but follows from its coins: 0 makes a
// notice, 50 a gift.
Reply mails(Call& call) {
    json::array mails;
    for (const Row& row : call.hall.store.run("SELECT id, title, detail, coins FROM mails WHERE account = ? "
                                              "ORDER BY id DESC",
                                              call.account->id))
        mails.push_back({{mail::Id, row.number(0)},
                         {mail::Title, row.text(1)},
                         {mail::Text, row.text(2)},
                         {mail::Kind, row.number(3) > 0 ? "gift" : "notice"},
                         {mail::Argument, ""}});
    return reply({{message2::Mails, std::move(mails)}});
}

// True when it was the player's.
bool takeMail(Call& call, std::int64_t& coins) {
    const int id = call.number();
    // The account is part of the question, so the id of somebody else's mail finds nothing. The
    // DELETE below can therefore do with the id alone.
    const std::vector<Row> mail =
        call.hall.store.run("SELECT coins FROM mails WHERE id = ? AND account = ?", id, call.account->id);
    // A mail that was taken before has no row any more. That is how a repeated request is refused
    // instead of being paid twice; `coins` stays as it was.
    if (mail.empty()) return false;
    coins = mail.front().number(0);
    call.hall.store.run("DELETE FROM mails WHERE id = ?", id);
    return true;
}

// Opening uses the mail up: takeMail() has deleted it before the coins are paid, and only what it
// returned is paid.
Reply openMail(Call& call) {
    std::int64_t coins = 0;
    if (!takeMail(call, coins)) return refused("tip:这条消息已经处理过了");
    if (coins < 1) return reply({{mail::Code, 0}, {mail::Kind, ""}});
    call.account->earn(coins, "信箱礼物");
    // Coins is what the account holds after earn(), while the tip names the gift alone.
    return reply({{mail::Code, 0},
                  {mail::Coins, call.account->score},
                  {mail::Kind, "tip"},
                  {mail::Argument, "已领取 " + std::to_string(coins) + " 金币"}});
}

// Nobody throws coins away by a slip of the finger.
Reply deleteMail(Call& call) {
    // It takes the mail in the same way as openMail(), so whichever of the two comes first gets
    // the coins, and the other one is refused.
    std::int64_t coins = 0;
    if (!takeMail(call, coins)) return refused("tip:这条消息已经处理过了");
    call.account->earn(coins, "信箱礼物");
    return reply({{mail::Code, 0}});
}

// The {id} in a path is what takeMail() reads with call.number(). Feedback is limited to 10 within
// OneDay, and feedbackRefused() words the refusal beyond that.
constexpr Route routes[] = {
    {"POST", "/rest/user2/user/gender", {user2::Gender}, true, setGender},
    {"POST", "/rest/user2/user/realName", {user2::Name}, true, setName},
    {"POST", "/rest/user2/user/avatar", {user2::Avatar}, true, setAvatar},
    {"GET", "/rest/game2/scores", {game2::page::Start, game2::page::Size}, true, scores},
    limited({"POST", "/rest/game2/feedback", {game2::Text}, true, feedback}, {"feedback", 10, OneDay}, feedbackRefused,
            "tip:您今天已经提了不少意见，我们先看完这些，明天再来吧"),
    {"GET", "/rest/message2/messages", {}, true, mails},
    {"POST", "/rest/message2/message/{id}", {}, true, openMail},
    {"DELETE", "/rest/message2/message/{id}", {}, true, deleteMail},
};

} // namespace

// The span points into the array above, which lasts as long as the program, so it may be kept.
std::span<const Route> profileRoutes() { return routes; }

} // namespace hall
