// Phrases that can be sent with one touch, in columns of four.
#pragma once

#include "engine/ui/Layout.h"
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
    engine::Node* createColumn(std::size_t first, float height);

    engine::Weak<engine::ListView> listView;
    std::vector<std::string> phrases;
};
