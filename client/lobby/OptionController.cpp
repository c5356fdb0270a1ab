#include "lobby/OptionController.h"

#include "engine/store/Settings.h"
#include "session/UserManager.h"

namespace {

constexpr const char* FeedbackSession = "u:10";
constexpr const char* OffersStyles = "y"; // a setting of the phone: 0 hides the way to the styles
constexpr int LastDeveloper = 99;         // ids from 1 on; 0 is nobody

} // namespace

void OptionController::onEnter() {
    QELController::onEnter();
    showVolumes();
    showSwitches();

    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    reader->addClickEventListener("aboutBtn", [this] { leaveFor("layout/about.qel"); });
    reader->addClickEventListener("debugBtn", [this] { leaveFor("layout/debug.qel"); });
    reader->addClickEventListener("feedbackBtn", [this, bus] {
        const engine::Ref<engine::Node> panel = owner();
        bus->invoke("showChat", FeedbackSession);
        panel->removeFromParent();
    });
    const int userId = UserManager::getInstance()->getUser()->id;
    reader->setNodeVisiable("debugBtn", userId >= 1 && userId <= LastDeveloper);

    const bool isLobby = owner()->userText() == "main";
    reader->setNodeVisiable("bgBtn", isLobby && engine::settings().getInt(OffersStyles, 1) != 0);
    if (isLobby)
        reader->addClickEventListener("bgBtn", [bus] { bus->invoke("replaceScene", "style TransitionMoveInL"); });
}

void OptionController::showVolumes() {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    const auto show = [this](const char* name, int volume) {
        auto* slider = reader->find<engine::Slider>(name);
        if (!slider) return;
        // Layouts have no word for what lies behind the ball.
        slider->setPicture(engine::Slider::Part::Progress, "progress_fill_teal.png", engine::PictureSource::Frame);
        slider->setPercent(volume);
        slider->setOnChange([this](engine::Slider* sender, int percent) { sliderEvent(sender, percent); });
    };
    show("effect_value", director->getEffectsVolume());
    show("music_value", director->getMusicVolume());
}

void OptionController::showSwitches() {
    const auto* boxes = reader->find("checkboxes");
    if (!boxes) return;
    for (const auto& child : boxes->children()) {
        auto* box = engine::as<engine::CheckBox>(child);
        if (!box) continue;
        box->setSelected(UserManager::getInstance()->getBoolForKey(box->name().c_str(), box->isSelected()));
        box->setOnChange([this](engine::CheckBox* sender, bool selected) { selectedEvent(sender, selected); });
    }
}

void OptionController::leaveFor(const char* layoutFile) {
    const engine::Ref<engine::Node> panel = owner();
    qel::QELDirector::getInstance()->openWindow(panel->parent(), layoutFile);
    panel->removeFromParent();
}

void OptionController::sliderEvent(engine::Slider* slider, int percent) {
    qel::QELDirector* director = qel::QELDirector::getInstance();
    if (slider->name() == "effect_value")
        director->setEffectsVolume(percent);
    else
        director->setMusicVolume(percent);
}

void OptionController::selectedEvent(engine::CheckBox* box, bool selected) {
    UserManager::getInstance()->setBoolForKey(box->name().c_str(), selected);
}
