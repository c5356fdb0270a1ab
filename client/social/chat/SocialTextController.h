// Phrases that can be sent with one touch.
#pragma once

#include "social/SocialBaseController.h"

#include <string>
#include <vector>

class SocialTextController : public SocialBaseController {
public:
    void onEnter() override;
    void refreshListView();
    void btnClick(const std::string& phrase);

    QEL_COMPONENT(SocialTextController)

private:
    std::vector<std::string> phrases_;
};
