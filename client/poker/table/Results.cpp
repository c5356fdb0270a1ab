/*
 * Leads from the server's last message of a hand to the picture of its end. onEnd marks the table
 * as ended, lets onResult show the outcome and then closes what belongs to a running hand.
 * onResult opens the panel, lays the hands open and then goes through the players' changes; names,
 * amounts and buttons follow by timers on the table's node. The player's own entry also updates
 * the session, the bets and the records. The message is kept as text for the history window.
 */
#include "framework/JsonUtil.h"
#include "poker/kit/PokerCardGroup.h"
#include "poker/kit/PokerCardManager.h"
#include "poker/kit/PokerPlayerController.h"
#include "poker/kit/PokerPlayerManager.h"
#include "poker/kit/PokerSoundUtil.h"
#include "poker/kit/PokerTableTopController.h"
#include "poker/table/PokerTableController.h"
#include "session/UserManager.h"
#include "session/services/ServiceCall.h"
#include "tables/Medal.h"
#include "tables/TableParts.h"
#include "tables/ThrownItems.h"
#include "ui/MessageController.h"
#include "ui/ScreenCapture.h"
#include "wire/game2/matches.h"

#include <algorithm>
#include <array>

using namespace pokertable;

namespace {

constexpr tables::Records records{"continueWinCount", "topBetCount"};

// The message as it came, with the names of those who have played: by the next hand others may sit there.
std::string withNames(const rapidjson::Document& message) {
    // The message is const, so a copy is changed. What is added to a rapidjson document has to
    // live in its own allocator, hence the copies of the names.
    rapidjson::Document result;
    auto& memory = result.GetAllocator();
    result.CopyFrom(message, memory);
    if (result.HasMember(Results) && result[Results].IsArray())
        for (rapidjson::Value& entry : result[Results].GetArray()) {
            if (!entry.IsObject()) continue;
            const PokerPlayer* player =
                PokerPlayerManager::getInstance()->getPlayerByPos(JsonUtil::getInt(entry, Position));
            // AddMember does not look for a member of the same name, so without the check an entry
            // that brings its name would have two. A position without a player stays nameless.
            if (player && !entry.HasMember(Name))
                entry.AddMember(Name, rapidjson::Value(player->nickname.c_str(), memory), memory);
        }
    return JsonUtil::docToString(result);
}

// The list of what was shown is one for all players. It is about these cards when wildcards alone make a difference.
bool isAbout(const std::vector<int>& cards, const std::vector<int>& shown) {
    // Lists of different length do not match, and the order counts. With a wildcard W, held 5 W
    // matches shown 5 9, while held 5 6 does not if 6 is no wildcard. The wildcard is looked for
    // among the held cards, not among the shown ones.
    return std::ranges::equal(cards, shown, [](int card, int seen) {
        return card == seen || PokerCardManager::getInstance()->isLaiziNumber(card);
    });
}

// The order of the faces follows the outcome's numbers, as that of the ribbons in the result panel
// does.
int faceOf(tables::Outcome outcome) {
    constexpr int faces[] = {PokerPlayerController::Cry, PokerPlayerController::Normal, PokerPlayerController::Smile};
    return faces[int(outcome)];
}

} // namespace

void PokerTableController::onEnd(const Document& message) {
    table_->state = PokerTable::Ended;
    onResult(message);
    occasion().countRound(this, [this] { isLastHand_ = true; });
    showTicket();
    turn_.setSeconds(0);
    table_->inHand = false;
    PokerSoundUtil::playBeginEffect();
    viewActionTabClose();
    // Closing the auto play panel switches the robot button on again, so switching it off has to
    // come after this.
    viewAutoBtnClose();
    closeSync();
    if (!topBar_) return;
    topBar_->forgetQuestion();
    topBar_->setRobotEnable(false); // until the next hand begins
}

void PokerTableController::onResult(const Document& message) {
    lastResultText = withNames(message);
    tables::removeEmotes(scene_);
    reader->setNodeVisiable("nodeNotice", false); // the verdict falls there
    removeFromScene(BetMark);
    if (result_.open()) {
        // The timers have fixed names because others ask for them: refreshPlayerScore holds the
        // player's own amount back while CoinsTimer runs. So it is set before the new score
        // reaches the session.
        tableNode_->scheduleOnce(
            NamesTimer, [this](float) { showNames(); }, tables::UntilNames);
        tableNode_->scheduleOnce(
            CoinsTimer, [this](float) { showCoins(); }, tables::UntilAmounts);
        bool localWin = false;
        const auto& results = JsonUtil::getArray(message, Results);
        // Indexed by seat; a seat without an entry keeps 0. The hands are laid open in a loop of
        // their own, so that all of them lie there before the first is gathered.
        std::array<int, PokerTable::MostPlayers> left{}; // how many cards each seat still held
        for (const rapidjson::Value& entry : results)
            if (const PokerPlayer* player = playerOf(entry))
                left[std::size_t(player->seat)] = openHand(player->seat, entry, cardsOf(message, Shown));
        for (const rapidjson::Value& entry : results) {
            PokerPlayer* player = playerOf(entry);
            if (!player) continue;
            // An even hand is no win: a change of 0 gives false, and the buttons are arranged as
            // after a loss.
            if (player->seat == SEAT_ME) localWin = JsonUtil::getLong(entry, Change) > 0;
            showResult(*player, entry, left[std::size_t(player->seat)]);
        }
        // The delay is read after the loop, because it depends on the medal that showOwnResult may
        // have ordered there.
        tableNode_->scheduleOnce(
            ButtonsTimer, [this, localWin](float) { viewResultBtns(localWin); }, result_.secondsUntilButtons());
        viewResultMatchRank();
    }
    UserManager::getInstance()->showInterstitialAd();
}

// What everybody still held is laid open. Who held nothing has ended the hand: his last play stays.
int PokerTableController::openHand(PokerSeat seat, const rapidjson::Value& entry, const Cards& shown) {
    // The player's own entry may come without a hand; then his cards are taken from what the
    // client holds. This is read before the cards in hand are deleted below.
    const Cards left = seat == SEAT_ME && !entry.HasMember(Hand)
                           ? cards()->getCardBatchData(SEAT_ME, BATCH_INHAND)->cards
                           : cardsOf(entry, Hand);
    PokerCardGroup::inhandCardDelete(cardNode_, seat);
    // When both lists are about the same cards, the shown one is laid, since it has the wildcards
    // as everybody saw them.
    if (!left.empty())
        PokerCardGroup::discardCardRestore(cardNode_, seat, left, isAbout(left, shown) ? shown : left,
                                           PokerCardGroup::Laid::AtTheEnd);
    return int(left.size());
}

void PokerTableController::showResult(PokerPlayer& player, const rapidjson::Value& entry, int left) {
    const std::int64_t change = JsonUtil::getLong(entry, Change);
    silence(player.seat);
    std::int64_t sum = 0; // where the hall does not name it
    // A score of 1000 and a change of -200 give 800, but coins named in the entry take precedence.
    // If the sum does not fit into 64 bits, the old score is the fallback.
    const bool isTooMuch = __builtin_add_overflow(player.score, change, &sum);
    player.score = JsonUtil::getLong(entry, Coins, isTooMuch ? player.score : sum);
    if (player.controller) player.controller->animation(&player, faceOf(tables::outcomeOf(change)));
    using Rest = PokerCardGroup::Rest;
    const bool hasWon = table_->playerCount == 2 && change > 0;
    // With two players the winner may still hold conceded cards, which is the case for Won. With
    // more players a hand that has cards left is gathered as Lost, whatever the change. Gathering
    // comes before showChange, which places the amount by the gathered cards.
    PokerCardGroup::discardCardGather(player.seat, left == 0 ? Rest::LastPlay : hasWon ? Rest::Won : Rest::Lost);
    result_.showChange(player, change);
    if (player.seat == SEAT_ME) showOwnResult(entry, change, player.score);
}

void PokerTableController::showOwnResult(const rapidjson::Value& entry, std::int64_t change, std::int64_t score) {
    UserManager* session = UserManager::getInstance();
    session->setDoubleForKey("game_win_score", double(change));
    session->takeScore(score);
    const tables::Outcome outcome = tables::outcomeOf(change);
    result_.showOutcome(outcome);
    // The final bets are entered before the total is read for the records below.
    for (const rapidjson::Value& bet : JsonUtil::getArray(entry, LastBets))
        refreshBet(JsonUtil::getInt(bet, Bet), JsonUtil::getInt(bet, Factor), false);
    result_.showMedal(records.count(outcome == tables::Outcome::Won, bets_.total()));
}

void PokerTableController::showNames() {
    // Where the panel has put the name beside the open cards, the seat does not repeat it.
    for (const PokerPlayer* player : players()->getPlayers())
        if (player->controller && !result_.isNamed(*player)) player->controller->nickname(player->nickname);
}

void PokerTableController::showCoins() {
    for (const PokerPlayer* player : players()->getPlayers())
        if (player->controller) player->controller->score(player->score);
    // The player's own amount on the table was held back while the timer ran, so it is brought up
    // to date together with those at the seats.
    refreshPlayerScore();
}

void PokerTableController::viewResultWinKeep(int count) { result_.showMedal({tables::Medal::WinStreak, count}); }

void PokerTableController::viewResultWinWeekly(int multiple) {
    result_.showMedal({tables::Medal::BestMultiple, multiple});
}

void PokerTableController::viewResultBtns(bool localWin) { result_.showButtons(localWin); }

void PokerTableController::viewResultClose() { result_.close(); }

void PokerTableController::viewResultHistory() {
    // Empty until the first result has come; then a tip takes the place of the window.
    if (lastResultText.empty()) return MessageController::tipRes("poker", "no_result");
    qel::QELDirector::getInstance()->openWindow(scene_, "layout/poker_result.qel", lastResultText);
}

// Where the player stands in the match that is played at this table.
void PokerTableController::viewResultMatchRank() {
    if (table_->matchId < 1) return;
    const auto show = [this](const service::Reply& reply) {
        const int rank = JsonUtil::getInt(reply.body, game2::player::Place);
        // The reply may come late. Once the next hand runs, the line would hide what that hand
        // costs, so it is dropped, as is a place below 1.
        if (rank >= 1 && !table_->inHand) result_.showMatchRank(rank);
    };
    service::ask({.method = service::Method::Get,
                  .path = "/rest/game2/match/{id}/userank",
                  .id = std::to_string(table_->matchId),
                  .onSuccess = show,
                  .owner = this});
}

void PokerTableController::captureScreen() { shareScreen(text("share_to")); }
