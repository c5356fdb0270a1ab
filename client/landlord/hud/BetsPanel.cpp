#include "engine/draw/Label.h"
#include "framework/animation/QELAnimationManager.h"
#include "framework/layout/QELReader.h"
#include "landlord/table/BaseGameLayer.h"

#include <algorithm>

void BaseGameLayer::onRestBets() { resetBetDetail(); }

void BaseGameLayer::onGameBets() {
    qel::QELReader* reader = qel::QELReader::create();
    auto* panel = engine::as<engine::Node>(reader->read(this, "layout/ddz_bet.qel"));
    if (!panel) return;
    panel->setTag(tag::BetsPanel);
    if (reader->animationManager) reader->animationManager->play("animation");
    const auto show = [&](const char* name, const std::string& text) {
        if (auto* label = reader->find<engine::Label>(name)) label->setText(text);
    };
    const auto factor = [this](const char* cause) { return m_mapBetDetail[cause]; };
    for (const char* cause : {"public_cs", "public_mp", "public_qdz", "public_dp", "public_zd", "public_ct"})
        show(cause, factor(cause) >= 2 ? "x" + std::to_string(factor(cause)) : "---");
    const int landlord = std::max(1, factor("self_dz"));
    const int own = std::max(1, factor("self_wd"));
    show("self_gg", std::to_string(m_iBet / landlord / own));
    show("self_dz", "x" + std::to_string(factor("self_dz")));
    show("self_wd", "x" + std::to_string(factor("self_wd")));
    show("self_z", "=" + std::to_string(m_iBet));
}
