/*
 * Gathers a complaint and sends it. The user text settles on entering who is meant, the check
 * boxes work as one choice through choose, and submitContent sends the target, the reason and the
 * text that content puts together. The dialog closes when the hall has accepted the report.
 */
#include "social/contacts/ReportController.h"

#include "engine/ui/CheckBox.h"
#include "engine/ui/TextInput.h"
#include "session/services/ServiceCall.h"
#include "ui/MessageController.h"
#include "ui/ShortText.h"
#include "wire/user2.h"

void ReportController::onEnter() {
    QELController::onEnter();
    const std::vector<std::string> words = fn::Function::splitString(owner()->userText(), " ");
    if (words.empty()) return;
    // One word names a player; of two words the first is the group's owner and the second the
    // group.
    if (words.size() <= 2) targetId = words[0];
    if (words.size() == 2) groupId = words[1];
    const std::vector<engine::CheckBox*> boxes = reasons();
    for (int i = 0; i < int(boxes.size()); ++i)
        boxes[std::size_t(i)]->setOnChange([this, i](engine::CheckBox*, bool) { choose(i); });
    // The first reason stands from the start, so a report has one even if no box is touched.
    choose(0);
    reader->addClickDelayEventListener("submit", 2, [this] { submitContent(); });
}

// The place among the check boxes is the number of the reason, so their order in the layout
// matters. Other children of the column are not counted.
std::vector<engine::CheckBox*> ReportController::reasons() const {
    std::vector<engine::CheckBox*> boxes;
    if (const auto* column = reader->find("checkboxNode"))
        for (const auto& child : column->children())
            if (auto* box = engine::as<engine::CheckBox>(child)) boxes.push_back(box);
    return boxes;
}

// One reason always stands: a tap on it changes nothing.
void ReportController::choose(int reason) {
    reasonIndex = reason;
    const std::vector<engine::CheckBox*> boxes = reasons();
    for (int i = 0; i < int(boxes.size()); ++i)
        boxes[std::size_t(i)]->setSelected(i == reason);
}

// The group comes last, and a long text makes room for it.
std::string ReportController::content() const {
    constexpr std::size_t Most = 255; // bytes
    const auto* edit = reader->find<engine::TextInputWidget>("contentEdit");
    const std::string text = edit ? edit->text() : "";
    if (groupId.empty()) return text;
    const std::string group = "#group:" + groupId;
    // With group 5512 the ending "#group:5512" takes 11 bytes, which leaves 244 for the text. The
    // inner min keeps the unsigned subtraction from going below zero.
    return std::string(ui::firstBytes(text, Most - std::min(Most, group.size()))) + group;
}

void ReportController::submitContent() {
    service::ask({.path = "/rest/user2/complain",
                  .texts = {{user2::Reported, targetId},
                            {user2::Reason, std::to_string(reasonIndex + 1)},
                            {user2::Text, content()}},
                  .keys = service::Account,
                  .onSuccess =
                      [this](const service::Reply&) {
                          MessageController::tipRes("main", "report_ok");
                          owner()->removeFromParent();
                      },
                  .owner = this,
                  .wish = service::newWish(),
                  .outlivesProgram = true});
}
