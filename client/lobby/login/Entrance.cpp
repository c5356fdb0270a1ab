#include "lobby/login/Entrance.h"

#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "framework/layout/QELReader.h"
#include "ui/MainUtil.h"

std::string login::config(const std::string& key) {
    return fn::FunctionFactory::getInstance()->invoke("config", "get " + key);
}

void login::showHall(qel::QELReader* reader) {
    const std::string about = config("ABOUTINFO");
    reader->setLabelString("msg",
                           about.empty() ? qel::QELDirector::getInstance()->getResource("main", "about_info") : about);
    MainUtil::setBackgroundImage(reader);
    MainUtil::setLogoImage(reader);
}
