// What one wants to read or touch at a table, and whether any of it lies under something else.
#pragma once

#include "engine/draw/Label.h"
#include "engine/scene/Node.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>
#include <vector>

// `Table` is a test at a table, which says what there is.
template <class Table>
class Overlaps : public Table {
protected:
    // What belongs together has one name and may lie over each other: the cards of a hand, or a button and its words.
    struct Thing {
        std::string name;
        engine::Rect area;
    };
    virtual std::vector<Thing> things() = 0;

    // All that is seen of it. Names of what belongs to a seat end with its digit, 0 for the own one.
    static void add(std::vector<Thing>& things, const std::string& name, const engine::Node* node) {
        if (!node || !node->isVisibleInTree() || node->opacity() == 0) return;
        if (const auto* label = engine::as<const engine::Label>(node)) {
            if (label->text().empty()) return;
            if (const engine::Node* plate = node->childByName("plate")) node = plate;
        }
        things.push_back({name, node->nodeToWorld().apply({{}, node->contentSize()})});
    }

    // Plays are on their way for a while, and others may play meanwhile. Some numbers never rest.
    void rest() {
        const auto areas = [this] {
            std::vector<engine::Rect> areas;
            for (const Thing& thing : things())
                areas.push_back(thing.area);
            return areas;
        };
        std::vector<engine::Rect> before;
        for (int i = 0; i < 8 && areas() != before; ++i) {
            before = areas();
            this->pass(0.4);
        }
    }

    void expectNothingCovered(const std::string& when) {
        this->frame(0); // plates fit themselves to their words when they are drawn
        const std::vector<Thing> all = things();
        std::set<std::string> told;
        for (auto one = all.begin(); one != all.end(); ++one)
            for (auto other = one + 1; other != all.end(); ++other) {
                if (one->name == other->name || isOfOneHand(one->name, other->name)) continue;
                const float width =
                    std::min(one->area.maxX(), other->area.maxX()) - std::max(one->area.x, other->area.x);
                const float height =
                    std::min(one->area.maxY(), other->area.maxY()) - std::max(one->area.y, other->area.y);
                const std::string pair = one->name + " and " + other->name;
                if (std::min(width, height) > Allowed && told.insert(pair).second)
                    ADD_FAILURE() << when << ": " << pair << " share " << width << " x " << height;
            }
    }

private:
    static constexpr float Allowed = 16; // pictures have soft edges, and fonts some air

    // A long play reaches over the backs of the hand from which it comes.
    static bool isOfOneHand(const std::string& hand, const std::string& play) {
        return hand.starts_with("hand") && play.starts_with("play") && hand.back() == play.back() && hand.back() != '0';
    }
};

// A table on a screen of that many pixels.
struct TableOnScreen {
    const char* name;
    int zone;
    engine::Size pixels;

    std::string title() const { return name + std::to_string(int(pixels.width)); }
};
inline std::ostream& operator<<(std::ostream& out, const TableOnScreen& table) { return out << table.title(); }

// Each of them on a usual screen, a long one and a high one.
inline std::vector<TableOnScreen> onAllScreens(std::initializer_list<std::pair<const char*, int>> zones) {
    std::vector<TableOnScreen> tables;
    for (const engine::Size& pixels : {engine::Size{1334, 750}, engine::Size{2340, 1080}, engine::Size{2048, 1536}})
        for (const auto& [name, zone] : zones)
            tables.push_back({name, zone, pixels});
    return tables;
}
