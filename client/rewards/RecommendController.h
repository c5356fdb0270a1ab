// Other applications that the hall recommends, side by side. Ads of the phone's network follow them.
#pragma once

#include "framework/QELController.h"
#include "ui/NativeAds.h"
#include "ui/RowList.h"

#include <string>
#include <vector>

class RecommendController : public qel::QELController {
public:
    void onEnter() override;
    virtual void loadRecommend();
    virtual void onRecommendClicked(const std::string& url);

    QEL_COMPONENT(RecommendController)

private:
    struct Entry {
        std::string title;
        std::string icon;
        std::string link;
        int ad = -1; // its place among the ads; an application has none
    };
    void showEntries();

    ui::RowList list_;
    std::vector<Entry> entries_;
};
