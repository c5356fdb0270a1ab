// Lays out medals where a layout wants them: `columns` in a row, rows above each other.
#include "engine/draw/Sprite.h"
#include "framework/QELController.h"
#include "framework/StringUtil.h"

#include <vector>

// Reads its fields once, on entering, so whoever attaches it has to fill them before that. columns
// must be at least 1, as it divides the index.
class MedalController : public qel::QELController {
public:
    void onEnter() override;

    engine::Weak<engine::Node> parentNode;
    engine::Vec2 origin;
    std::vector<int> medalIds;
    float scale = 1;
    int columns = 1;

    QEL_COMPONENT(MedalController)
};

void MedalController::onEnter() {
    constexpr float ColumnStep = 50;
    constexpr float RowStep = 60;
    QELController::onEnter();
    for (std::size_t i = 0; i < medalIds.size() && parentNode; ++i) {
        auto* frame = engine::spriteFrames().find(qel::StringUtil::fill("icon_medal_%d.png", medalIds[i]));
        if (!frame) continue;
        auto* medal = engine::Sprite::create(frame);
        // With 3 columns and a scale of 1, the medal at index 4 stands 50 across and 60 up from
        // the origin. One without a picture leaves its place empty.
        medal->setPosition(
            origin + engine::Vec2(ColumnStep * float(int(i) % columns), RowStep * float(int(i) / columns)) * scale);
        parentNode->addChild(medal);
    }
}
