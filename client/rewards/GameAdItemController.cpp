// A banner inside a screen. Whoever places it says how large it is and what of it shows.
#include "engine/ui/ImageView.h"
#include "framework/QELController.h"
#include "session/GameData.h"
#include "ui/ShortText.h"

class GameAdItemController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(GameAdItemController)

private:
    void showPicture(const AdItem& item);
};

void GameAdItemController::onEnter() {
    QELController::onEnter();
    AdItem* const* placed = owner()->userData<AdItem*>();
    AdItem* item = placed ? *placed : nullptr;
    const bool isShown = item && !item->closed && !(item->showImage && item->imageUrl.empty());
    reader->setNodeVisiable("adNode", isShown);
    if (!isShown) return;
    ui::setShortText(reader->find<engine::Label>("adLabel"), item->labelText);
    reader->setNodeVisiable("adLabel", item->showLabel);
    // The records of the game data stay, so a closed banner stays closed until they are read again.
    reader->addClickEventListener("adClose", [this, item] {
        reader->setNodeVisiable("adImage", false);
        reader->setNodeVisiable("adClose", false);
        item->closed = true;
    });
    if (item->showImage) showPicture(*item);
    reader->addClickEventListener("adImage", [item] {
        if (item->id < 1 || item->command.empty()) return;
        fn::FunctionFactory::getInstance()->invoke(item->command, fn::Source::Server);
        fn::FunctionFactory::getInstance()->invoke("reportAd", std::to_string(item->id));
    });
}

void GameAdItemController::showPicture(const AdItem& item) {
    auto* picture = reader->find<engine::ImageView>("adImage");
    if (!picture) return;
    picture->setVisible(true);
    qel::QELDirector::getInstance()->downloadImageView(item.imageUrl, picture, item.size, this);
}
