// Picks how a gift is split: how many shares, how much in all, and whether the shares are random. Gifts of items choose
// a total, gifts of score only the shares.
#pragma once

#include "engine/ui/CheckBox.h"
#include "framework/QELController.h"

#include <functional>
#include <string>

class NumInputController : public qel::QELController {
public:
    // "<shares> <1 when random, else 0> <total>"
    using Done = std::function<void(const std::string& choice)>;

    // `argument` is a title, a colon and the largest number.
    static void showSelectNum(engine::Node* parent, const std::string& argument, Done onDone);

    void onEnter() override;

    Done callback;
    int shares = 5;
    int maxShares = 20;
    int minShares = 1;
    std::string mode; // "prop" for items, "score" for score
    int total = 1;
    int maxTotal = 1;

    QEL_COMPONENT(NumInputController)

private:
    void readArgument(const std::string& argument);
    void enableCheckbox(bool enable);
    void changeShares(int step);
    void changeTotal(int step);
    void showNumbers();
    void confirm();

    engine::Weak<engine::CheckBox> randomCheckBox_;
};
