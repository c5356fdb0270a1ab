// What the hall offers between two rounds, as a row of buttons under those of the start.
#pragma once

#include "tables/Offers.h"

namespace engine {
class Node;
}

class OfferRow {
public:
    explicit OfferRow(engine::Node& table)
        : table_(table) {}

    // Asks for what there is now.
    void show();
    void remove();

private:
    void layOut(const std::vector<tables::Offer>& offers);

    engine::Node& table_;
    tables::Offers offers_{"btn_over_icon_%s.png"};
};
