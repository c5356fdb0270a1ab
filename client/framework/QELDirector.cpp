// Layouts, scenes, popups, texts and timers. The director's requests, downloads, dialogs and sounds have files of their
// own.
#include "framework/QELDirector.h"

#include "engine/scene/Director.h"
#include "engine/scene/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Scheduler.h"
#include "engine/scene/Screen.h"
#include "engine/scene/Transition.h"
#include "engine/store/Files.h"
#include "framework/QELComponent.h"
#include "framework/layout/QELReader.h"

namespace qel {

namespace {

struct NamedTransition {
    std::string_view name;
    engine::TransitionKind kind;
};

using Kind = engine::TransitionKind;
// getTransitionScene compares these names exactly, case included, and takes the first that
// matches. A new transition needs only a line here.
constexpr NamedTransition Transitions[] = {
    {"TransitionSlideInR", Kind::SlideInRight},
    {"TransitionSlideInL", Kind::SlideInLeft},
    {"TransitionSlideInB", Kind::SlideInBottom},
    {"TransitionSlideInT", Kind::SlideInTop},
    {"TransitionRotoZoom", Kind::RotoZoom},
    {"TransitionJumpZoom", Kind::JumpZoom},
    {"TransitionMoveInL", Kind::MoveInLeft},
    {"TransitionMoveInR", Kind::MoveInRight},
    {"TransitionMoveInT", Kind::MoveInTop},
    {"TransitionMoveInB", Kind::MoveInBottom},
    {"TransitionShrinkGrow", Kind::ShrinkGrow},
    {"TransitionFlipX", Kind::FlipX},
    {"TransitionFlipY", Kind::FlipY},
    {"TransitionFlipAngular", Kind::FlipAngular},
    {"TransitionZoomFlipX", Kind::ZoomFlipX},
    {"TransitionZoomFlipY", Kind::ZoomFlipY},
    {"TransitionFade", Kind::Fade},
    {"TransitionCrossFade", Kind::CrossFade},
    {"TransitionTurnOffTiles", Kind::TurnOffTiles},
    {"TransitionSplitCols", Kind::SplitColumns},
    {"TransitionSplitRows", Kind::SplitRows},
    {"TransitionFadeTR", Kind::FadeTopRight},
    {"TransitionFadeBL", Kind::FadeBottomLeft},
    {"TransitionFadeUp", Kind::FadeUp},
    {"TransitionFadeDown", Kind::FadeDown},
    {"TransitionPageTurn", Kind::PageTurn},
    {"TransitionProgress", Kind::Progress},
    {"TransitionProgressRadialCCW", Kind::ProgressRadialCounterClockwise},
    {"TransitionProgressRadialCW", Kind::ProgressRadialClockwise},
    {"TransitionProgressHorizontal", Kind::ProgressHorizontal},
    {"TransitionProgressVertical", Kind::ProgressVertical},
    {"TransitionProgressInOut", Kind::ProgressInOut},
    {"TransitionProgressOutIn", Kind::ProgressOutIn},
};

// One controller serves all the nodes that name its class.
void createControllers(QELReader* reader) {
    // Each entry pairs a class name with the nodes that name it. A name that nobody registered
    // costs only its own controller: the loop logs it and goes on with the next.
    for (const auto& [name, nodes] : reader->components) {
        QELComponent* controller = QELComponent::createObject(name);
        if (!controller) {
            engine::log("can't find component %s ", name.c_str());
            continue;
        }
        controller->setName(name);
        // Must come before the loop below: a controller finds its nodes through `reader`, and
        // joining a node may already set it to work.
        controller->reader = reader;
        reader->controllers.emplace_back(controller);
        // The nodes are only watched, so one that has gone since the layout was read is passed
        // over.
        for (const engine::Weak<engine::Node>& node : nodes)
            if (node) node->addComponent(controller);
    }
}

void playAutomaticAnimations(QELReader* reader) {
    const auto animations = reader->animationManager->animations; // a copy: playing one may add another
    for (const engine::Ref<QELAnimation>& animation : animations)
        if (animation->autoPlay) animation->playAction();
}

// What a layout shows as a whole screen. Its root is a scene, or is put into one.
engine::Scene* loadScene(const std::string& layoutFile) {
    // A layout that cannot be loaded gives null here, and null is returned without making an empty
    // scene around it.
    engine::Node* root = QELDirector::load(layoutFile);
    auto* scene = engine::as<engine::Scene>(root);
    if (root && !scene) {
        scene = engine::Scene::create();
        scene->addChild(root);
    }
    return scene;
}

// Rows and panels that a screen adds to itself are no popups: they may change with every tap.
bool isPopup(const engine::Node* root, const engine::Node* parent) {
    // Either reason is enough. In a window of 800 by 600, a panel of 800 by 600 is a popup under
    // any parent, while one of 800 by 500 is a popup only when its parent is the running scene.
    const engine::Size size = root->contentSize(), window = engine::screen().visibleSize();
    return parent == engine::director().runningScene() || (size.width >= window.width && size.height >= window.height);
}

// Each owner has timers of his own under the same key.
std::string timerKey(Owner owner, const std::string& key) {
    // For key "tick" and an owner with id 7 this gives "tick#7". Without an owner it stays "tick",
    // so all callers without an owner share one timer for each key. schedule, unschedule and drop
    // must build the key the same way, or a timer could not be found again.
    return owner ? key + '#' + std::to_string(owner.id()) : key;
}

} // namespace

QELDirector* QELDirector::getInstance() {
    // Made at the first call and never deleted, so the pointer stays good until the program ends.
    static QELDirector* const director = new QELDirector;
    return director;
}

QELDirector::QELDirector() { engine::http().enableCookies(); }

// The order matters: the user data is put on the root before the controllers are made, so it is
// there when they look for it, and the animations start last, when the controllers already sit on
// their nodes.
engine::Node* QELDirector::load(const std::string& layoutFile, bool playAnimations, std::any userData) {
    QELReader* reader = QELReader::create();
    auto* root = reader->read<engine::Node>(layoutFile);
    if (!root) {
        // The reader has named a file that is missing.
        if (engine::files().exists(layoutFile)) engine::log("%s shows nothing", layoutFile.c_str());
        return nullptr;
    }
    // A string literal arrives in the std::any as a const char*, and its text is handed to the
    // node directly. A std::string does not match this cast and takes the other branch, still
    // inside its std::any, as does an empty one.
    if (const auto* literal = std::any_cast<const char*>(&userData))
        root->setUserData(*literal);
    else
        root->setUserData(std::move(userData));
    createControllers(reader);
    if (playAnimations) playAutomaticAnimations(reader);
    return root;
}

engine::Scene* QELDirector::runScene(const std::string& layoutFile) {
    engine::Scene* scene = loadScene(layoutFile);
    if (scene) engine::director().runScene(scene);
    return scene;
}

engine::Scene* QELDirector::replaceScene(const std::string& layoutFile, const std::string& transition, float seconds) {
    engine::log("replaceScene %s %s %f", layoutFile.c_str(), transition.c_str(), double(seconds));
    engine::Scene* scene = getTransitionScene(transition, seconds, loadScene(layoutFile));
    // When the layout could not be loaded, `scene` is null and the running scene stays. With a
    // known transition name, the scene that is shown and returned is the transition, not the
    // layout's own scene.
    if (scene) engine::director().replaceScene(scene);
    return scene;
}

engine::Scene* QELDirector::replaceAllScenes(const std::string& layoutFile, const std::string& transition,
                                             float seconds) {
    // Removes the scenes that wait above the root one, so that replaceScene then takes the place
    // of the root itself and nothing is left beneath the new scene.
    engine::director().popToRootScene();
    return replaceScene(layoutFile, transition, seconds);
}

engine::Scene* QELDirector::pushScene(const std::string& layoutFile, const std::string& transition, float seconds) {
    engine::Scene* scene = getTransitionScene(transition, seconds, loadScene(layoutFile));
    if (scene) engine::director().pushScene(scene);
    return scene;
}

// Wraps `scene` in the named transition. An empty or unknown name gives back `scene` itself, and
// `seconds` then has no effect. A null scene stays null, so callers need to check only the result.
engine::Scene* QELDirector::getTransitionScene(const std::string& name, float seconds, engine::Scene* scene) {
    if (scene)
        for (const NamedTransition& transition : Transitions)
            if (transition.name == name) return engine::TransitionScene::create(transition.kind, seconds, scene);
    return scene;
}

engine::Node* QELDirector::addNode(const std::string& layoutFile, std::any userData) {
    return addOverlay(nullptr, layoutFile, true, std::move(userData));
}

engine::Node* QELDirector::addNode(engine::Node* parent, const std::string& layoutFile, std::any userData) {
    return addOverlay(parent, layoutFile, true, std::move(userData));
}

engine::Node* QELDirector::addOverlay(engine::Node* parent, const std::string& layoutFile, bool playAnimations,
                                      std::any userData) {
    // Taken before the layout is loaded. The first overlay gets 10001; if a controller adds
    // another while this one loads, that one gets 10002 and lies above it in the same parent. A
    // layout that fails to load uses up its number, which does no harm, as only the order counts.
    const int z = ++overlayZOrder_;
    engine::Node* root = load(layoutFile, playAnimations, std::move(userData));
    if (!parent) parent = engine::director().runningScene();
    // With no parent given and no scene running, the loaded root is returned without being
    // attached to anything.
    if (!root || !parent) return root;
    // The input hears of the popup before the root joins its parent, so the popup is already known
    // when its nodes enter.
    if (isPopup(root, parent)) engine::input().addPopup(root);
    parent->addChild(root, z);
    return root;
}

QELReader* QELDirector::loadResource(const std::string& resourceName, const std::string& layoutFile) {
    // A known name is answered with the reader it already has, and `layoutFile` is not looked at.
    if (const auto known = resources_.find(resourceName); known != resources_.end()) return known->second;
    QELReader* reader = QELReader::create();
    resources_.emplace(resourceName, reader); // before it is read: the file may name itself
    reader->loadTexts(layoutFile);
    return reader;
}

const std::string& QELDirector::getResource(std::string_view resourceName, const std::string& key) const {
    // The result is a reference, so the empty text for an unknown resource has to outlive the
    // call.
    static const std::string None;
    const auto resource = resources_.find(resourceName);
    return resource == resources_.end() ? None : resource->second->getProperty(key);
}

int QELDirector::getResourceInt(std::string_view resourceName, const std::string& key) const {
    const auto resource = resources_.find(resourceName);
    return resource == resources_.end() ? 0 : resource->second->getPropertyInt(key);
}

void QELDirector::schedule(std::function<void(float)> callback, float interval, unsigned repeat, float delay,
                           Owner owner, const std::string& key) {
    // Noted so that drop can find the timers of an owner. It is a set, so scheduling the same key
    // again leaves one entry. The entry of a timer that runs once stays after it has run, until
    // unschedule or drop removes it. Timers without an owner are not noted.
    if (owner) timers_.emplace(owner, key);
    engine::scheduler().schedule(this, timerKey(owner, key), std::move(callback), interval, repeat, delay);
}

void QELDirector::unschedule(Owner owner, const std::string& key) {
    // Without an owner there is no entry to erase, and the scheduler is then asked for the bare
    // key.
    timers_.erase({owner, key});
    engine::scheduler().unschedule(this, timerKey(owner, key));
}

void QELDirector::addFunction(const std::string& name, std::function<void(const std::string&)> handler, Owner owner) {
    // Handlers on the bus return a text, while this one returns nothing, so the wrapper supplies
    // the empty answer. It also lets an empty `handler` pass without a call, which would throw.
    const auto runIt = [handler = std::move(handler)](const std::string& argument) {
        if (handler) handler(argument);
        return std::string();
    };
    // The owner goes to the bus along with the handler. drop does not touch bus handlers.
    fn::FunctionFactory::getInstance()->addHandler(name, runIt, owner, fn::Runs::NextFrame);
}

std::unique_ptr<JsonWebSocket> QELDirector::initWebsocket(const std::string& url,
                                                          std::function<void(WebSocketState, JsonWebSocket*)> onState,
                                                          std::function<void(rapidjson::Document&)> onMessage) {
    // The test heeds case. Any other address is put right behind webSocketBaseUrl with nothing
    // between them, so one of the two must bring the slash: a base ending in "host" and "/chat"
    // give "host/chat".
    const bool isWhole = url.starts_with("ws://") || url.starts_with("wss://");
    auto socket = std::make_unique<JsonWebSocket>(isWhole ? url : webSocketBaseUrl + url,
                                                  WebSocketCallback{std::move(onState), std::move(onMessage)});
    // A failed start is only logged. The caller gets the socket all the same, so the result is not
    // null and does not tell whether opening worked.
    if (!socket->open()) engine::log("init websocket error");
    return socket;
}

void QELDirector::drop(Owner owner) {
    // What was asked for without an owner is not dropped by anyone's leaving.
    if (!owner) return;
    cancelHttpRequest(owner);
    // The pairs are ordered by owner and then by key, and "" sorts before every other key, so this
    // starts at the owner's first timer. With {A, "x"}, {A, "y"} and {B, "x"}, dropping A visits
    // the first two and stops at the third.
    for (auto timer = timers_.lower_bound({owner, ""}); timer != timers_.end() && timer->first == owner;) {
        // The key is read before the entry is erased, since erasing ends the iterator; erase
        // returns the next one to go on with.
        engine::scheduler().unschedule(this, timerKey(owner, timer->second));
        timer = timers_.erase(timer);
    }
}

} // namespace qel
