#include "lobby/NoticeController.h"

#include "engine/ui/Layout.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"

void NoticeController::onEnter() {
    QELController::onEnter();
    const auto& notices = UserManager::getInstance()->notices;
    const auto kind = notices.find(qel::StringUtil::stringToInt(owner()->userText()));
    if (kind == notices.end() || kind->second.empty()) return;
    const Message* notice = kind->second.front();

    // A long notice scrolls.
    engine::Label* content = reader->setLabelString("content", notice->content);
    auto* page = reader->find<engine::ListView>("page");
    if (content && page) page->layOut();

    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    const bool canVisit = !notice->action.empty() && bus->containsFunction(notice->action);
    reader->setNodeVisiable("visit", canVisit);
    engine::Node* close = reader->find("close");
    if (close && !canVisit) close->setPositionX(close->parent()->contentSize().width / 2);
    reader->addClickEventListener("visit", [this, bus, notice] {
        owner()->removeFromParent();
        bus->invoke(notice->action, notice->actionArg);
    });
}
