#include "engine/draw/SpriteFrame.h"
#include "framework/JsonUtil.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "landlord/table/BaseGameLayer.h"
#include "landlord/table/VisibleRect.h"
#include "ui/ActivityOffer.h"
#include "ui/MainUtil.h"

namespace {

constexpr engine::Size IconSize{160, 160};
constexpr float RowY = 167;

std::string iconOf(const rapidjson::Value& activity) {
    return "btn_over_icon_" + JsonUtil::getString(activity, "13") + ".png";
}

} // namespace

void BaseGameLayer::viewResultBtns(bool useCache) {
    if (!childByName("iconList")) {
        engine::Node* list = engine::Node::create();
        list->setAnchorPoint({0, 0});
        addChild(list, 1000, "iconList");
    }
    qel::QELDirector::getInstance()->httpGetJson(
        "/rest/game2/activities", {{"40", "2"}},
        [this](int code, rapidjson::Document& reply) {
            if (code == 200) showOffers(reply);
        },
        this, useCache);
}

// A row in the middle, under the start buttons.
void BaseGameLayer::showOffers(const rapidjson::Value& activities) {
    engine::Node* list = childByName("iconList");
    if (!list) return;
    list->removeAllChildren();
    std::vector<const rapidjson::Value*> offers;
    for (const rapidjson::Value& activity : JsonUtil::getArray(activities))
        if (ui::canOffer(activity) && engine::spriteFrames().find(iconOf(activity))) offers.push_back(&activity);
    for (std::size_t i = 0; i < offers.size(); ++i) {
        qel::QELReader* reader = qel::QELReader::create();
        auto* row = reader->read<engine::Node>("layout/activity_item1.qel");
        if (!row) return;
        const int step = int(row->contentSize().width + 90);
        const float left = (VisibleRect::getVisibleSize().width - float(step) * float(offers.size() - 1)) / 2;
        row->setAnchorPoint({0.5f, 0.5f});
        row->setPosition(float(int(left + float(step) * float(i))), RowY);
        row->setScale(0.9f);
        reader->setSpriteURL("icon", MainUtil::getImageNameByNum(iconOf(*offers[i])), IconSize, this);
        for (const char* part : {"name", "tag"}) // the lobby shows them
            reader->setNodeVisiable(part, false);
        reader->addClickDelayEventListener("visit", 2,
                                           [this, id = JsonUtil::getInt(*offers[i], "24")] { runActivity(id); });
        list->addChild(row, 1);
    }
}

void BaseGameLayer::runActivity(int id) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    director->addFunction(
        "buy_callback", [](const std::string&) {}, this);
    director->addFunction(
        "doActivity_callback",
        [this](const std::string& argument) {
            for (const char* name : {"buy_callback", "doActivity_callback"})
                fn::FunctionFactory::getInstance()->removeFunction(name, this);
            if (argument.starts_with("doActivitySuccess")) viewResultBtns(false);
        },
        this);
    fn::FunctionFactory::getInstance()->invoke("doActivity", std::to_string(id) + " 1");
}
