// What this game is, which version of it runs, and the way to a newer one.
#include "engine/device/Device.h"
#include "framework/ConfigFunction.h"
#include "framework/QELController.h"
#include "session/UserManager.h"
#include "ui/Texts.h"

class AboutController : public qel::QELController {
public:
    void onEnter() override;

    QEL_COMPONENT(AboutController)
};

void AboutController::onEnter() {
    QELController::onEnter();
    fn::FunctionFactory* bus = fn::FunctionFactory::getInstance();
    const std::string about = fn::config("ABOUTINFO");
    reader->setLabelString("msg", about.empty() ? ui::text("about_info") : about);
    std::string version = engine::device::version();
    if (const AppVersion* newest = UserManager::getInstance()->version) {
        version += ui::text("version_newer");
        reader->addClickEventListener("version",
                                      [bus, command = newest->command] { bus->invoke(command, fn::Source::Server); });
    }
    // Its account lives in that messenger.
    if (auto* service = reader->find("serviceBtn"); service && !bus->containsFunction("weixin")) {
        service->setVisible(false);
        if (auto* feedback = reader->find("feedbackBtn")) feedback->setPositionX(0); // in the middle of the foot
    }
    reader->setTextFormatString("version", version);
    const std::string channel = bus->invoke("platform", std::string("channel"));
    const std::string& name = reader->getProperty(channel); // as players call it
    reader->setLabelFormatString("channel", name.empty() ? channel : name);
}
