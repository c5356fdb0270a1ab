/*
 * Reads the limits from the user's preferences, lets the argument of the window override them and
 * choose the mode, and then steps shares and total by one for each tap. Each step redraws both
 * numbers and settles whether the random box can be used, as a single portion leaves nothing to
 * share out. Confirming closes the window and passes the choice on as one line of text.
 */
#include "ui/NumInputController.h"

#include "engine/core/Log.h"
#include "engine/draw/Label.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "framework/StringUtil.h"
#include "framework/layout/QELReader.h"
#include "session/UserManager.h"
#include "ui/Texts.h"
#include "wire/user2.h"

#include <algorithm>

void NumInputController::showSelectNum(engine::Node* parent, const std::string& argument, Done onDone) {
    engine::Node* popup = qel::QELDirector::getInstance()->openWindow(parent, "layout/inputnumber.qel", argument);
    if (auto* controller = qel::findController<NumInputController>(popup)) controller->callback = std::move(onDone);
}

void NumInputController::onEnter() {
    QELController::onEnter();
    UserManager* session = UserManager::getInstance();
    minShares = session->getIntegerForKey(preference::FewestPortions, 5);
    maxShares = session->getIntegerForKey(preference::MostPortions, 20);

    randomCheckBox_ = reader->find<engine::CheckBox>("enable_random");
    if (randomCheckBox_) {
        // The box's name is also its preference key, and the state in the layout is the default. A
        // change is stored at once, even if the window is never confirmed.
        randomCheckBox_->setSelected(
            session->getBoolForKey(randomCheckBox_->name().c_str(), randomCheckBox_->isSelected()));
        randomCheckBox_->setOnChange([](engine::CheckBox* box, bool selected) {
            UserManager::getInstance()->setBoolForKey(box->name().c_str(), selected);
        });
    }
    // Comes after the preferences, because it replaces the stored maximum, and after the box is
    // found, because it enables or disables it.
    readArgument(owner()->userText());
    showNumbers();

    reader->addClickEventListener("ok", [this] { confirm(); });
    reader->addClickEventListener("add", [this] { changeShares(1); });
    reader->addClickEventListener("remove", [this] { changeShares(-1); });
    reader->addClickEventListener("add1", [this] { changeTotal(1); });
    reader->addClickEventListener("remove1", [this] { changeTotal(-1); });
}

void NumInputController::readArgument(const std::string& argument) {
    const std::vector<std::string> words = fn::Function::splitString(argument, ":");
    // Without a colon there is no limit to read; the preferences and the default numbers stay, and
    // the mode remains empty.
    if (words.size() < 2) return;
    reader->setLabelString("title", words[0] + "[" + ui::text("text_max") + ":" + words[1] + "]");
    maxShares = qel::StringUtil::stringToInt(words[1]);

    // Only one of the two rows is used, and moves to the middle.
    const bool givesItems = words[0] == ui::text("social_giveprop_max_title");
    mode = givesItems ? "prop" : "score";
    reader->setNodeVisiable(givesItems ? "splitNode" : "totalNode", false);
    if (auto* row = reader->find<engine::Node>(givesItems ? "totalNode" : "splitNode"))
        row->setPosition(0, givesItems ? -50 : 50);
    if (givesItems) {
        // Begins with half of what can be given, rounded down, but at least 1: a maximum of 3
        // gives 1, 4 gives 2 and 9 gives 4.
        total = maxShares < 4 ? 1 : maxShares / 2;
        maxTotal = maxShares;
        shares = 1;
        minShares = 1;
    } else {
        shares = 5;
    }
    enableCheckbox(!givesItems || total >= 2);
}

void NumInputController::enableCheckbox(bool enable) {
    if (randomCheckBox_) randomCheckBox_->setEnabled(enable);
    if (auto* label = reader->find<engine::Node>("randomLabel")) label->setOpacity(enable ? 255 : 180);
}

// The upper bound holds when adding, the lower one when taking away: a user's stored minimum may lie above the maximum.
void NumInputController::changeShares(int step) {
    // Items can't be split into more shares than there are items, so the present total is the
    // limit.
    if (mode == "prop") maxShares = total;
    shares += step;
    // With the limits 5 and 20, adding at 20 gives 21 and is cut back to 20; taking away at 5
    // gives 4 and is raised to 5. A single std::clamp would require that the minimum is not above
    // the maximum.
    shares = step > 0 ? std::min(shares, maxShares) : std::max(shares, minShares);
    showNumbers();
    enableCheckbox(shares > 1);
}

void NumInputController::changeTotal(int step) {
    total = step > 0 ? std::min(total + 1, maxTotal) : std::max(total - 1, 1);
    showNumbers();
    enableCheckbox(total > 1);
}

void NumInputController::showNumbers() {
    reader->setLabelString("result", ui::text("input_shares") + std::to_string(shares));
    reader->setLabelString("result1", ui::text("input_total") + std::to_string(total));
}

void NumInputController::confirm() {
    const bool random = randomCheckBox_ && randomCheckBox_->isSelected();
    const std::string choice = std::to_string(shares) + (random ? " 1 " : " 0 ") + std::to_string(total);
    // Copied before the window goes, since the callback is a member of a controller that may go
    // with it.
    const Done done = callback;
    owner()->removeFromParent();
    if (!done) return;
    engine::log("ret==%s", choice.c_str());
    done(choice);
}
