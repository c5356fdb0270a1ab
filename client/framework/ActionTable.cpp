/*
 * Runs one action of a layout by its name. runAction looks first in Effects, then for a function
 * on the bus, then for "tabClick", and last in NodeEffects, whose entries act on a single node.
 * The first hit ends the search, so this order decides which meaning a shared name has. The
 * handlers get a Run, which bundles the layout's reader, the sender and the action's two texts,
 * and lasts only as long as the call.
 */
#include "framework/ActionTable.h"

#include "engine/core/Log.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/store/Settings.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "framework/FunctionFactory.h"
#include "framework/QELDirector.h"
#include "framework/QELEventAction.h"
#include "framework/StringUtil.h"
#include "framework/layout/CleanUpNode.h"
#include "framework/layout/QELReader.h"

#include <string_view>
#include <unordered_map>

namespace qel {

namespace {

// One run of an action.
struct Run {
    // A plain pointer: runAction holds a counted reference to the reader for the whole run. The
    // target and params are references to the action's own strings, so a Run must not be stored
    // for later.
    QELReader* reader;
    engine::Object* sender;
    const std::string& target;
    const std::string& params;

    engine::Node* senderNode() const { return engine::as<engine::Node>(sender); }
    engine::Node* node(const std::string& name) const { return reader->find(name); }
};

QELDirector* director() { return QELDirector::getInstance(); }

// "TransitionFade 0.3": half a second when the time is not said.
struct SceneChange {
    // Empty params leave the transition "" and the time at 0.5; "TransitionFade" alone changes
    // only the transition. Words after the second are ignored.
    explicit SceneChange(const std::string& params) {
        const std::vector<std::string> words = StringUtil::splitString(params, " ");
        if (!words.empty()) transition = words[0];
        if (words.size() > 1) seconds = StringUtil::stringToFloat(words[1]);
    }
    std::string transition;
    float seconds = 0.5f;
};

void callBack(const Run& run) {
    const QELAnimationManager* manager = run.reader->animationManager;
    // Functions go before stored actions: when both tables have the target, only the function
    // runs. When neither has it, nothing happens.
    if (const auto callback = manager->callbacks.find(run.target); callback != manager->callbacks.end()) {
        const AnimationCallback called = callback->second; // it may take itself out of the table
        called(run.sender, run.target);
    } else if (const auto action = manager->callActions.find(run.target); action != manager->callActions.end()) {
        // The counted reference keeps the action alive if its own effect takes it out of the
        // table.
        const engine::Ref<engine::FiniteAction> called = action->second;
        called->start(run.senderNode());
        // The action is driven by hand: started on the sender, moved straight to 1 and stopped,
        // all within this call, instead of being left to the node to run over time.
        called->update(1);
        called->stop();
    }
}

void logTextures() { engine::log("CachedTextureInfo: %s", engine::textures().describe().c_str()); }

// A button opens it for the player.
void markOpened(const Run& run, engine::Node* window) {
    if (engine::as<engine::Widget>(run.sender)) windows::ofPlayer(window);
}

void addChild(const Run& run) {
    // The parent is the node named in params, or the sender itself when params is empty; target is
    // the layout to add.
    engine::Node* parent = run.params.empty() ? run.senderNode() : run.node(run.params);
    markOpened(run, director()->addNode(parent, run.target));
}

void replaceNode(const Run& run) {
    engine::Node* node = run.node(run.target);
    if (!node) return;
    // Parent and order are read before the removal, which detaches the node and may destroy it.
    engine::Node* parent = node->parent();
    const int z = node->zOrder();
    node->removeFromParent();
    // Empty params make this a plain removal. Otherwise the new layout takes the old one's parent
    // and order, so it is drawn at the same depth.
    if (!parent || run.params.empty()) return;
    if (engine::Node* layout = QELDirector::load(run.params, false)) parent->addChild(layout, z);
}

using Effect = void (*)(const Run& run);

// --- What an action does with the layout, the screen or the whole program.
const std::unordered_map<std::string_view, Effect> Effects{
    {"startAnimation", [](const Run& run) { run.reader->animationManager->play(run.target); }},
    {"stopAnimation", [](const Run& run) { run.reader->animationManager->stop(run.target); }},
    {"stopAllAnimation", [](const Run& run) { run.reader->animationManager->stopAll(); }},
    {"command", [](const Run& run) { run.reader->sendCommand(run.target, run.params); }},
    {"callback", callBack},

    {"audioEffect", [](const Run& run) { director()->playEffect(run.target); }},
    {"playEffect", [](const Run& run) { director()->playEffect(run.target); }},
    {"stopAllEffects", [](const Run&) {}}, // old layouts name it; effects end by themselves
    {"playMusic", [](const Run& run) { director()->playMusic(run.target, true); }},
    {"stopMusic", [](const Run&) { director()->stopMusic(); }},
    {"stopBackgroundMusic", [](const Run&) { director()->stopMusic(); }},

    {"addSpriteFramesWithFile",
     [](const Run& run) {
         // The reader notes the sheet only when one came back, so its set holds no null.
         if (engine::SpriteSheet* sheet = engine::spriteFrames().addSheet(run.target)) run.reader->sheets.insert(sheet);
     }},
    {"removeSpriteFrames", [](const Run&) { engine::spriteFrames().removeAll(); }},
    {"removeUnusedSpriteFrames", [](const Run&) { engine::spriteFrames().removeUnused(); }},
    {"removeSpriteFrameByName", [](const Run& run) { engine::spriteFrames().remove(run.target); }},
    {"removeSpriteFramesFromFile", [](const Run& run) { engine::spriteFrames().removeSheet(run.target); }},
    {"removeAllTextures", [](const Run&) { engine::textures().removeAll(); }},
    {"removeUnusedTextures", [](const Run&) { engine::forgetUnused(logTextures); }},
    {"removeTextureForKey", [](const Run& run) { engine::textures().remove(run.target); }},
    {"dumpCachedTextureInfo", [](const Run&) { logTextures(); }},

    {"popScene", [](const Run&) { engine::director().popScene(); }},
    {"popToRootScene", [](const Run&) { engine::director().popToRootScene(); }},
    {"end", [](const Run&) { engine::director().end(); }},
    {"pause", [](const Run&) { engine::director().pause(); }},
    {"pauseAllTargets", [](const Run&) { engine::director().pauseTargets(); }},
    {"resume",
     [](const Run&) {
         // Undoes both "pause" and "pauseAllTargets", whichever of them was used.
         engine::director().resume();
         engine::director().resumeTargets();
     }},
    {"runScene", [](const Run& run) { director()->runScene(run.target); }},
    {"replaceScene",
     [](const Run& run) {
         const SceneChange change(run.params);
         director()->replaceScene(run.target, change.transition, change.seconds);
     }},
    {"pushScene",
     [](const Run& run) {
         const SceneChange change(run.params);
         director()->pushScene(run.target, change.transition, change.seconds);
     }},

    {"setUserDefaultBool", [](const Run& run) { engine::settings().setBool(run.target, run.params == "true"); }},
    {"setUserDefaultInteger",
     [](const Run& run) { engine::settings().setInt(run.target, StringUtil::stringToInt(run.params)); }},
    {"setUserDefaultString", [](const Run& run) { engine::settings().setString(run.target, run.params); }},
    {"setUserDefaultFloat",
     [](const Run& run) { engine::settings().setFloat(run.target, StringUtil::stringToFloat(run.params)); }},

    {"addChild", addChild},
    {"showNode", [](const Run& run) { markOpened(run, director()->addNode(run.target, run.params)); }},
    {"replaceNode", replaceNode},
};

// --- Names that a function of the bus may have too; it then goes first.

// Shows another tab: `params` is its layout and the button that stands for it. The buttons of the new layout lie over
// those of the old one: only the chosen one is seen, and it cannot be pressed again.
void clickTab(const Run& run) {
    // Only buttons with this tag are tabs; other children of the new layout keep their state.
    constexpr int TabButton = 1001;
    const std::vector<std::string> words = StringUtil::splitString(run.params, " ");
    // Both words are needed: with fewer, no layout is opened and the old one stays.
    if (words.size() < 2) return;
    if (engine::Node* tab = director()->openWindow(words[0])) {
        for (const engine::Ref<engine::Node>& child : tab->children()) {
            auto* button = engine::as<engine::Button>(child);
            if (!button || button->tag() != TabButton) continue;
            // With params "shop btnShop", the tagged button btnShop is disabled at opacity 255,
            // while the other tagged ones are enabled at opacity 0: unseen, yet ready for a touch.
            const bool isChosen = button->name() == words[1];
            button->setEnabled(!isChosen);
            button->setOpacity(isChosen ? 255 : 0);
        }
    }
    // Comes last because the old layout may contain the very button that was pressed. Its reader
    // survives until runAction returns, so the lookup by name still works.
    if (engine::Node* old = run.node(run.target)) old->removeFromParent();
}

// All but the node that keeps the layout's reader alive.
void removeChildren(engine::Node* node) {
    // A Layout clears itself by its own method; the loop below, with its exception, serves the
    // other nodes.
    if (auto* layout = engine::as<engine::Layout>(node)) return layout->removeAllChildren();
    // A copy of the list, since removeChild changes the node's own list during the loop. The
    // copied references also keep the children alive until it ends.
    const auto children = node->children();
    for (const engine::Ref<engine::Node>& child : children)
        if (!engine::as<CleanUpNode>(child)) node->removeChild(child);
}

using NodeEffect = void (*)(engine::Node* node);

// Reached only when neither Effects nor the bus knows the name. A bus function called "show"
// therefore hides the entry of that name here.
const std::unordered_map<std::string_view, NodeEffect> NodeEffects{
    {"hide", [](engine::Node* node) { node->setVisible(false); }},
    {"show", [](engine::Node* node) { node->setVisible(true); }},
    {"toggleVisible", [](engine::Node* node) { node->setVisible(!node->isVisible()); }},
    {"removeChildren", removeChildren},
    {"removeSelf", [](engine::Node* node) { node->removeFromParent(); }},
    {"removeNode", [](engine::Node* node) { node->removeFromParent(); }},
    {"stopAllActions", [](engine::Node* node) { node->stopAllActions(); }},
};

// The node of `params`, if there is a name; else that of `target`, else the sender.
engine::Node* chooseNode(const Run& run) {
    // A name in params is binding: when no such node exists the result is null, with no second
    // try. An unknown target, by contrast, falls back to the sender, so "hide" with both texts
    // empty or unknown target hides the node that sent it.
    if (!run.params.empty()) return run.node(run.params);
    engine::Node* named = run.node(run.target);
    return named ? named : run.senderNode();
}

} // namespace

void runAction(const QELEventAction& action, engine::Object* sender) {
    const engine::Ref<QELReader> reader = action.reader.get(); // an action may remove its own layout
    // The layout is gone, for instance after a delay, and its action ends without effect.
    if (!reader) return;
    const Run run{reader, sender, action.target, action.params};

    if (const auto effect = Effects.find(action.name); effect != Effects.end()) return effect->second(run);
    auto* bus = fn::FunctionFactory::getInstance();
    // A function on the bus hears only the params; neither the target nor the sender is passed on.
    if (bus->containsFunction(action.name)) {
        bus->invoke(action.name, action.params);
        return;
    }
    if (action.name == "tabClick") return clickTab(run);
    // The node is sought before the name is checked, so an unknown action is logged only when
    // there is a node for it; otherwise it ends silently.
    engine::Node* node = chooseNode(run);
    if (!node) return;
    if (const auto effect = NodeEffects.find(action.name); effect != NodeEffects.end())
        effect->second(node);
    else
        engine::log("Invalid action %s ", action.name.c_str());
}

} // namespace qel
