// The promoted activities at the side of the lobby, each with an icon that starts it. Only those are shown that this
// device can run. When one has been done the list is loaded again.
#pragma once

#include "framework/QELController.h"

#include <rapidjson/document.h>

class MainPromoteController : public qel::QELController {
public:
    void onEnter() override;

    void showPromoteActivities(bool useCache);

    QEL_COMPONENT(MainPromoteController)

private:
    void showActivities(const rapidjson::Value& activities);
    void makeRoom(engine::Node* list, float length);
    engine::Node* createIcon(const rapidjson::Value& activity);
    void visit(int activityId);
};
