/*
 * Leads an item from the player's choice to the message for the table. Open popups stand in one
 * shared list, and answers from the bus are matched against it by step, visibility and item. A
 * spent item ends the wait unless the subclass asks for a gift, whose answer then sends the
 * message.
 */
#include "tables/ItemPopup.h"

#include <algorithm>
#include <ranges>

namespace {

// In the order in which they were opened.
std::vector<ItemPopup*>& popups() {
    static std::vector<ItemPopup*> open;
    return open;
}

} // namespace

// Searches from the newest popup back. Only a hidden one has asked for something; a visible one is
// still being chosen from.
template <class Fits>
ItemPopup* ItemPopup::findWaiting(Step step, Fits fits) {
    for (ItemPopup* popup : popups() | std::views::reverse)
        if (popup->next_ == step && !popup->owner()->isVisible() && fits(popup)) return popup;
    return nullptr;
}

void ItemPopup::onEnter() {
    TablePopup::onEnter();
    popups().push_back(this);
    auto* bus = fn::FunctionFactory::getInstance();
    const auto hearItem = [](const std::string& text) {
        const std::vector<std::string> words = fn::Function::splitString(text, " ");
        const bool isSpent = !words.empty() && words[0] == "consumeSuccess";
        if (words.size() < 2 || (!isSpent && words[0] != "consumeFault")) return std::string();
        const auto isMine = [&](const ItemPopup* popup) { return popup->isMine(words[1]); };
        ItemPopup* popup = findWaiting(Step::Item, isMine);
        if (popup && isSpent) {
            // Set before the call, because `onSpent` may start a gift and set the next step
            // itself; afterwards it would wipe that out.
            popup->next_ = Step::Done;
            popup->onSpent(words[1]);
        } else if (popup) {
            popup->owner()->setVisible(true); // the player may choose something else
        }
        return std::string();
    };
    const auto hearGift = [](const std::string& text) {
        const std::vector<std::string> words = fn::Function::splitString(text, " ");
        ItemPopup* popup = words.empty() ? nullptr : findWaiting(Step::Gift, [](ItemPopup*) { return true; });
        if (!popup) return std::string();
        popup->next_ = Step::Done;
        popup->message_.text = "doAction:" + words[0];
        popup->send(popup->message_);
        return std::string();
    };
    bus->addHandler("property_callback", hearItem, this);
    bus->addHandler("give_callback", hearGift, this);
}

void ItemPopup::onExit() {
    // The list holds plain pointers, so a popup must leave it before it goes.
    std::erase(popups(), this);
    TablePopup::onExit();
}

void ItemPopup::give(const std::string& gift) {
    next_ = Step::Gift;
    fn::FunctionFactory::getInstance()->invoke("give", "score " + gift);
}
