// An item of the hall's shop or of the user's own, and how the rows of both show it.
#pragma once

#include <rapidjson/document.h>

#include <string>

namespace qel {
class QELReader;
}

struct PropertyItem {
    explicit PropertyItem(const rapidjson::Value& record);

    std::string name;
    std::string detail;
    std::string icon; // a number, or the name of a picture

    // --- One of the user's own
    int quantity = 0;
    int type = 0;
    int exchangeKind = 0; // 1: for phone credit, which needs a number
    int exchangeable = 0;

    // --- An offer
    int id = 0;
    int count = 0; // how many of them it is
    int tag = 0;
    int price = 0; // of one

    // The row's "title" with the number, "detail" and "icon".
    void show(qel::QELReader* row, int number, float iconSide) const;
};
