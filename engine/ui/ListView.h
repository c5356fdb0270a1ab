// A scroll view whose children are items, one after the other. Any node can be an item.
#pragma once

#include "engine/ui/ScrollView.h"

namespace engine {

class ListView : public ScrollView {
public:
    enum class Gravity { Left, Right, CenterHorizontal, Top, Bottom, CenterVertical };

    static ListView* create() { return make<ListView>(); }
    ListView();
    void pushBackItem(Node* item) { addChild(item); }
    void insertItem(Node* item, std::size_t index);
    void removeItem(std::size_t index);
    void removeAllItems() { removeAllChildren(); }
    std::size_t itemCount() const { return items_.size(); }
    Node* item(std::size_t index) const { return index < items_.size() ? items_[index] : nullptr; }
    std::vector<Node*> items() const { return items_; }
    std::size_t indexOf(const Node* item) const; // itemCount() when it is none
    // Across the axis. A gravity along it leaves the items at the left, or at the top.
    void setGravity(Gravity gravity);
    // Whoever lets go of it leaves no item cut at the left of a list that goes sideways, or at the top of a column. The
    // wheel moves it by an item.
    void setRestsAtItems(bool rests) { restsAtItems_ = rests; }
    // Recomputes positions and the inner size from all items, now.
    void layOut() override;

protected:
    void onContentAdded(Node* child) override;
    void onContentRemoved(Node* child) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    bool onWheel(Vec2 way) override;

private:
    Vec2 placeOf(const Node* item) const; // of the inner container, when the item comes first
    std::size_t nearestTo(Vec2 place) const;
    void comeToRest();
    std::vector<Node*> items_; // the inner container holds them
    std::size_t insertAt_ = std::size_t(-1);
    bool restsAtItems_ = false;
    Gravity gravity_ = Gravity::CenterHorizontal;
};

} // namespace engine
