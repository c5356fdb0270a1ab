/*
 * Lists chat messages and keeps bubbles only in the items near the view. insert() stores the
 * message in its item, from where it is read whenever the bubble has to be made again.
 * layOutSoon() only notes a wish; update() carries it out once per frame, follows the newest
 * message if the player was at the end, and then fills or empties items by their position.
 */
#include "social/chat/BubbleColumn.h"

#include <algorithm>
#include <utility>

namespace {

// The inner position falls below 0 as one scrolls up: -60 still counts as the end, -150 as reading
// older messages.
constexpr float NearTheEnd = -100; // who reads there follows the newest message
// When more is said at once, the others get a bubble when they come near the view. Until then they take that height.
constexpr int MostBubblesAtOnce = 20;
constexpr float GuessedHeight = 83;

const std::shared_ptr<ChatMessage>* messageOf(const engine::Node* item) {
    return item ? item->userData<std::shared_ptr<ChatMessage>>() : nullptr;
}

} // namespace

void BubbleColumn::open(engine::ListView* list, Fill fill) {
    list_ = list;
    fill_ = std::move(fill);
    if (list) list->setDirection(engine::ScrollView::Direction::Vertical);
}

// The item must come from insert(), which gives it its message.
bool BubbleColumn::fill(engine::Node* item) const { return fill_(item, *messageOf(item)); }

engine::Node* BubbleColumn::insert(std::shared_ptr<ChatMessage> message, std::size_t place) {
    auto* item = engine::Node::create();
    item->setUserData(std::move(message));
    // Counts since the last update(), so the 21st message of one frame gets an empty item with a
    // guessed height, which showNearBubbles() fills later.
    if (++bubblesAtOnce_ > MostBubblesAtOnce)
        item->setContentSize({0, GuessedHeight});
    else if (fill(item))
        itemsWithBubbles_.emplace_back(item);
    list_->insertItem(item, place);
    return item;
}

const ChatMessage* BubbleColumn::messageAt(std::size_t place) const {
    const auto* message = messageOf(list_->item(place));
    return message ? message->get() : nullptr;
}

void BubbleColumn::remove(const ChatMessage* message) {
    if (!list_) return;
    for (std::size_t place = 0; place < list_->itemCount(); ++place)
        if (messageAt(place) == message) return list_->removeItem(place);
}

void BubbleColumn::clear() {
    if (list_) list_->removeAllItems();
}

// --- Where the player reads

bool BubbleColumn::isAtEnd() const { return !list_ || list_->innerPosition().y > NearTheEnd; }

void BubbleColumn::layOutSoon() {
    // Judged at the first wish of a frame, while the position still tells where the player was
    // reading; later wishes do not judge again.
    if (!wantsLayout_ && !followsNewest_) followsNewest_ = isAtEnd();
    wantsLayout_ = true;
}

void BubbleColumn::update(bool isHeld) {
    bubblesAtOnce_ = 0;
    // Layout comes first, as the search for near bubbles relies on final positions.
    layOut(isHeld);
    showNearBubbles();
}

void BubbleColumn::layOut(bool isHeld) {
    if (std::exchange(wantsLayout_, false)) list_->layOut(); // what stands at the top of the view stays there
    // While a bubble is held the wish stays set, and the jump follows in a later frame.
    if (followsNewest_ && !isHeld) {
        followsNewest_ = false;
        list_->jumpToBottom();
    }
}

void BubbleColumn::showNearBubbles() {
    const float place = list_->innerPosition().y;
    const float length = list_->innerSize().height;
    if (place == shownPlace_ && length == shownLength_) return;
    shownPlace_ = place;
    shownLength_ = length;
    const float view = list_->contentSize().height;
    // The range reaches one view height beyond each edge. With place -1000 and view 500 the player
    // sees 1000 to 1500, and items between 500 and 2000 count as near.
    const float low = -place - view;
    const float high = -place + 2 * view;

    const std::vector<engine::Node*> items = list_->items(); // from above
    // Items stand from above with falling positions, which is what lets both searches halve the
    // list instead of walking through it.
    const auto first = std::ranges::partition_point(items, [=](auto* item) { return item->position().y > high; });
    const auto last = std::partition_point(
        first, items.end(), [=](auto* item) { return item->position().y + item->contentSize().height > low; });
    // Only the children go; the item keeps its size, so nothing shifts. Items removed meanwhile
    // read as null here.
    for (const auto& item : itemsWithBubbles_)
        if (item && std::find(first, last, item.get()) == last) item->removeAllChildren();
    itemsWithBubbles_.assign(first, last);
    bool isLarger = false;
    for (engine::Node* item : std::vector(first, last)) {
        if (item->childCount() > 0) continue;
        const float guessed = item->contentSize().height;
        // Nothing to show: the guessed height must not stay as a gap.
        if (!fill(item)) item->setContentSize({});
        // Any change of height counts, a smaller one too.
        isLarger |= item->contentSize().height != guessed;
    }
    if (!isLarger) return;
    // The lowest message in view stays where it is.
    const auto below = std::ranges::partition_point(
        items, [=](auto* item) { return item->position().y + item->contentSize().height > -place; });
    // When none reaches above the lower edge, the first item serves. The list is not empty here,
    // since some item has changed its height.
    const engine::Node* lowest = below == items.begin() ? items.front() : *std::prev(below);
    // Its distance from the lower edge of the view. At 1020 with place -1000 that is 20; if the
    // layout moves it to 1050, the content is shifted by 20 - 1050 + 1000 = -30 and it stands at
    // 20 again.
    const float height = lowest->position().y + place;
    list_->layOut();
    list_->shiftContent({0, height - lowest->position().y - list_->innerPosition().y});
}
