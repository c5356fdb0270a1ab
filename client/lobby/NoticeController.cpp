#include "lobby/NoticeController.h"

#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/PopupText.h"

void NoticeController::onEnter() {
    QELController::onEnter();
    const auto& notices = UserManager::getInstance()->notices;
    const auto kind = notices.find(qel::StringUtil::stringToInt(owner()->userText()));
    if (kind == notices.end() || kind->second.empty()) return;
    const Message* notice = kind->second.front();
    ui::setPopupText(reader.get(), notice->content);

    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    const bool canVisit = !notice->action.empty() && bus->containsFunction(notice->action);
    reader->setNodeVisiable("close", !canVisit);
    reader->setNodeVisiable("later", canVisit);
    reader->setNodeVisiable("visit", canVisit);
    reader->addClickEventListener("visit", [this, bus, notice] {
        owner()->removeFromParent();
        bus->invoke(notice->action, notice->actionArg);
    });
}
