/*
 * Fills the waiting screen on entering, with a random tip below the centre and a spinner above it.
 * switchProgress acts on a progress bar only if a child with ProgressTag is there.
 */
#include "landlord/hud/LoadingLayer.h"

#include "engine/device/Device.h"
#include "engine/draw/ProgressTimer.h"
#include "framework/StringUtil.h"
#include "landlord/table/LandlordParts.h"
#include "landlord/table/VisibleRect.h"
#include "tables/Waiting.h"

using engine::Vec2;

namespace {
constexpr int ProgressTag = 211;
constexpr int FirstTip = 30;
constexpr int LastTip = 48;
} // namespace

LoadingLayer::LoadingLayer() {
    setZOrder(2);
    setTag(101);
}

void LoadingLayer::switchProgress(int percent) {
    if (auto* bar = childByTag<engine::ProgressTimer>(ProgressTag)) bar->setPercentage(float(percent));
}

void LoadingLayer::onEnter() {
    Layer::onEnter();
    // Draws a key from msg30 to msg48, so the resources need a text for every number between the
    // two.
    const std::string key = qel::StringUtil::fill("msg%d", engine::randomInt(FirstTip, LastTip));
    // As wide as the screen, so that a long tip has room on both sides of the centre.
    addChild(tables::text(tables::resource(key.c_str()), 28, {252, 236, 207}, VisibleRect::center() - Vec2(0, 240),
                          {VisibleRect::getVisibleSize().width, 50}),
             2);
    AnimateLoading* spinner = AnimateLoading::create();
    spinner->setPosition(VisibleRect::center() + Vec2(0, 70));
    addChild(spinner, 10);
}
