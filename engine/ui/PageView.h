// Children are pages as large as the view; a drag turns them, one at a time.
#pragma once

#include "engine/ui/ListView.h"

namespace engine {

class PageView : public ListView {
public:
    static PageView* create() { return make<PageView>(); }
    PageView();
    std::size_t pageCount() const { return itemCount(); }
    std::size_t currentPage() const { return current_; }
    void scrollToPage(std::size_t index);
    void layOut() override;

protected:
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    bool onWheel(Vec2 way) override;

private:
    Vec2 positionOf(std::size_t page) const;
    void turn();
    std::size_t current_ = 0;
};

} // namespace engine
