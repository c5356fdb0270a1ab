#include "tables/ItemPopup.h"

void ItemPopup::onEnter() {
    TablePopup::onEnter();
    hearAnswers();
}

void ItemPopup::hearAnswers() {
    const auto hear = [this](const char* name,
                             void (*answer)(ItemPopup & self, const std::vector<std::string>& words)) {
        const auto handler = [this, answer](const std::string& text) {
            answer(*this, fn::Function::splitString(text, " "));
            return std::string();
        };
        fn::FunctionFactory::getInstance()->addHandler(name, handler, this);
    };
    hear("property_callback", [](ItemPopup& self, const std::vector<std::string>& words) {
        if (words.size() >= 2 && words[0] == "consumeSuccess") self.onSpent(words[1]);
    });
    hear("give_callback", [](ItemPopup& self, const std::vector<std::string>& words) {
        if (words.empty()) return;
        self.message_.text = "doAction:" + words[0];
        self.send(self.message_);
    });
}

void ItemPopup::give(const std::string& gift) { fn::FunctionFactory::getInstance()->invoke("give", "score " + gift); }
