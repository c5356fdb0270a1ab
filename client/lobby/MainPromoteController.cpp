#include "lobby/MainPromoteController.h"

#include "engine/ui/ScrollView.h"
#include "framework/JsonUtil.h"
#include "framework/StringUtil.h"
#include "session/UserManager.h"
#include "ui/ActivityOffer.h"
#include "ui/Load.h"
#include "ui/MainUtil.h"
#include "ui/ShortText.h"
#include "ui/TallWindow.h"
#include "wire/game2/rewards.h"

#include <algorithm>
#include <vector>

namespace {

constexpr float RoomBelow = 90; // for the icon, which stands out of its row
constexpr float MostApart = 60;

} // namespace

void MainPromoteController::onEnter() {
    QELController::onEnter();
    showPromoteActivities(true);
}

void MainPromoteController::showPromoteActivities(bool useCache) {
    ui::load(reader->find("iconList"),
             {.url = "/rest/game2/activities",
              .values = {{game2::activity::Place, "1"}},
              .onAnswered = [this](const rapidjson::Document& reply) { showActivities(reply); },
              .useCache = useCache,
              .showsWaiting = false,
              .owner = this});
}

// A column around the middle of the list, the first on top.
void MainPromoteController::showActivities(const rapidjson::Value& activities) {
    engine::Node* list = reader->find("iconList");
    if (!list) return;
    list->removeAllChildren();
    std::vector<engine::Node*> icons;
    for (const rapidjson::Value& activity : JsonUtil::getArray(activities))
        if (ui::canOffer(activity))
            if (engine::Node* icon = createIcon(activity)) icons.push_back(icon);
    reader->setNodeVisiable("noActivities", icons.empty());
    if (icons.empty()) return;
    const int count = int(icons.size());
    const float apart = std::min(MostApart, TallWindow::spareHeightOf(owner()) / float(count)); // on a tablet
    const int step = int(icons[0]->contentSize().height + RoomBelow + apart);
    for (int i = 0; i < count; ++i) {
        icons[std::size_t(i)]->setAnchorPoint({0.5f, 0.5f});
        icons[std::size_t(i)]->setPosition(0, float(count * step / 2 - step / 2 - step * i));
        list->addChild(icons[std::size_t(i)], 1);
    }
    makeRoom(list, float(count * step));
}

// A short column is drawn larger, one that is a little too long a little smaller; a longer one scrolls.
void MainPromoteController::makeRoom(engine::Node* list, float length) {
    constexpr float SmallestScale = 0.9f, LargestScale = 1.2f;
    auto* view = reader->find<engine::ScrollView>("activities");
    if (!view) return;
    const engine::Size room = view->contentSize();
    const float scale = std::min(LargestScale, room.height / length);
    list->setScale(scale < SmallestScale ? 1 : scale);
    view->setInnerSize({room.width, std::max(room.height, length * list->scaleY())});
    list->setPosition(engine::Vec2(view->innerSize()) / 2);
    view->jumpToTop();
}

engine::Node* MainPromoteController::createIcon(const rapidjson::Value& activity) {
    auto* layout = qel::QELReader::create();
    auto* icon = layout->read<engine::Node>("layout/activity_item1.qel");
    if (!icon) return nullptr;
    MainUtil::showTag(layout, JsonUtil::getInt(activity, game2::Tag));
    layout->setSpriteURL("icon", MainUtil::getImageNameByNum(JsonUtil::getString(activity, game2::Icon)), {100, 100},
                         this);
    ui::setShortText(layout->find<engine::Label>("name"), JsonUtil::getString(activity, game2::activity::Name));
    layout->addClickDelayEventListener("visit", 2, [this, id = JsonUtil::getInt(activity, game2::Id)] { visit(id); });
    return icon;
}

void MainPromoteController::visit(int activityId) {
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    // A purchase on the way is no news here.
    bus->addHandler(
        "buy_callback", [](const std::string&) { return ""; }, this, fn::Runs::Anywhere);
    qel::QELDirector::getInstance()->addFunction(
        "doActivity_callback",
        [this, bus](const std::string& outcome) {
            const auto words = qel::StringUtil::splitString(outcome, " ");
            if (!words.empty() && words[0] == "doActivitySuccess") showPromoteActivities(false);
            bus->removeFunction("buy_callback", this);
            bus->removeFunction("doActivity_callback", this);
        },
        this);
    bus->invoke("doActivity", std::to_string(activityId) + " 1");
}
