#include "lobby/login/Entrance.h"

#include "framework/ConfigFunction.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"
#include "ui/Texts.h"

void login::showHall(qel::QELReader* reader) {
    const std::string about = fn::config("ABOUTINFO");
    reader->setLabelString("msg", about.empty() ? ui::text("about_info") : about);
    MainUtil::setBackgroundImage(reader);
    MainUtil::setLogoImage(reader);
}

void login::prepareLobby() {
    for (const char* part : {"layout/main.qel", "layout/dashboard.qel"})
        qel::QELDirector::getInstance()->prepare(part);
}
