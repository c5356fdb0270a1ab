/*
 * Carries each spent item from the order to the hall until the table shows its message. spend()
 * adds an entry and sends the order; hearItem() finds it by its tag and either drops it or goes on
 * to the gift or the message. hearGift() puts the gift's number into the message. A paid entry
 * stays in entries_, is sent again by onSeated() and leaves through onShown().
 */
#include "tables/SpentItems.h"

#include "engine/scene/Node.h"
#include "engine/scene/Notifications.h"
#include "framework/FunctionFactory.h"
#include "session/services/GameServices.h"

#include <algorithm>

namespace tables {

std::shared_ptr<SpentItems> SpentItems::ofTheTable() {
    // Weak, so that the holders alone keep the object alive; after the last of them the next call
    // makes an empty one.
    static std::weak_ptr<SpentItems> shared;
    std::shared_ptr<SpentItems> items = shared.lock();
    if (!items) shared = items = std::make_shared<SpentItems>();
    return items;
}

SpentItems::SpentItems() {
    engine::notifications().observe(
        GameServices::ItemAnswered, [this](const std::any& answer) { hearItem(std::any_cast<std::string>(answer)); },
        this);
    const auto hear = [this](const std::string& answer) {
        hearGift(answer);
        return std::string();
    };
    fn::FunctionFactory::getInstance()->addHandler("give_callback", hear, answers_);
}

SpentItems::~SpentItems() {
    // Both listeners hold `this` and must not outlive it.
    engine::notifications().removeAll(this);
    answers_.leave();
}

void SpentItems::spend(const TableGame& game, SpentItem item, engine::Node* popup) {
    popup->setVisible(false); // which also keeps further touches from it
    const std::string number = std::to_string(++lastNumber_);
    // The first item, with the code "5" and the id 7, is ordered as "consume 5#1 7 1".
    const std::string tag = item.code + '#' + number;
    const std::string order = "consume " + tag + ' ' + std::to_string(item.id) + ' ' + number;
    // Entered before the order goes out, so that even an immediate answer finds it. `game` is kept
    // as a pointer and must outlive the entry.
    entries_.push_back({&game, std::move(item), tag, popup});
    fn::FunctionFactory::getInstance()->invoke("property", order);
}

void SpentItems::hearItem(const std::string& answer) {
    const std::vector<std::string> words = fn::Function::splitString(answer, " ");
    const bool isSpent = !words.empty() && words[0] == "consumeSuccess";
    if (words.size() < 2 || (!isSpent && words[0] != "consumeFault")) return;
    const auto asked = std::ranges::find_if(
        entries_, [&](const Entry& entry) { return entry.step == Step::Item && entry.tag == words[1]; });
    if (asked == entries_.end()) return;
    if (!isSpent) {
        // The popup may have gone in the meantime; the weak pointer is then null.
        if (asked->popup) asked->popup->setVisible(true);
        entries_.erase(asked);
        return;
    }
    if (asked->popup) asked->popup->removeFromParent();
    if (asked->item.gift.empty()) return show(*asked);
    asked->step = Step::Gift;
    fn::FunctionFactory::getInstance()->invoke("give", "score " + asked->item.gift);
}

// "<gift> score <what it holds, and for whom>"
void SpentItems::hearGift(const std::string& answer) {
    const std::size_t blank = answer.find(' ');
    if (blank == std::string::npos) return;
    // "g17 score 500 1 42" finds the entry with the gift "500 1 42"; of two equal ones the first
    // that still waits takes it.
    const auto asked = std::ranges::find_if(entries_, [&](const Entry& entry) {
        return entry.step == Step::Gift && answer.substr(blank + 1) == "score " + entry.item.gift;
    });
    if (asked == entries_.end()) return;
    asked->item.message.text = "doAction:" + answer.substr(0, blank);
    show(*asked);
}

void SpentItems::show(Entry& entry) {
    entry.step = Step::Paid;
    entry.game->send(entry.item.message);
}

void SpentItems::onSeated() {
    for (Entry& entry : entries_)
        if (entry.step == Step::Paid) show(entry);
}

void SpentItems::onShown(const TableMessage& message) {
    const auto isIt = [&](const Entry& entry) {
        const TableMessage& paid = entry.item.message;
        return entry.step == Step::Paid && paid.code == message.code && paid.text == message.text;
    };
    // One showing takes away one entry, so the same thing thrown twice has to be shown twice.
    if (const auto shown = std::ranges::find_if(entries_, isIt); shown != entries_.end()) entries_.erase(shown);
}

} // namespace tables
