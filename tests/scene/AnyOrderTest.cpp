// Calls nodes in any order, also from inside their own callbacks, as it happens when a reply, a timer and two fingers
// come at once. Every tree must stay whole, and what nobody holds must be gone in the end; the sanitizers see the rest.
//
// Each seed makes a world of its own and is written to the log before it runs, so the last one there is the one that
// failed. ANY_ORDER_SEED=123 begins with that one; ANY_ORDER_SECONDS=300 runs longer, over seeds that are new each
// time.
#include "engine/core/Log.h"
#include "engine/draw/ClippingNode.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Action.h"
#include "engine/scene/Component.h"
#include "engine/scene/Input.h"
#include "engine/scene/Transition.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/PageView.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Slider.h"
#include "support/EngineTest.h"

#include <random>

using namespace engine;

namespace {

// A world is one seeded run: it builds a scene, does random deeds between and inside the engine's
// callbacks, and takes everything down again. Its own choices draw from random_ through below(),
// so adding, dropping or reordering one draw changes what an old seed does.
class World {
public:
    // Navigation is a static setting that outlives the world, which is why the destructor turns it
    // off again. The scene is only asked for here; it enters with the first step.
    explicit World(unsigned seed)
        : random_(seed) {
        director().runScene(makeScene());
        Widget::setDirectionalNavigation(true);
    }
    // The order matters. Callbacks carry a bare pointer to this world, so whatever can still call
    // back has to do so while the members are alive. Only then are the references dropped and the
    // pool drained, so that the test can count who is left.
    ~World() {
        // Comes first: cancelled touches, released keys and leaving nodes all end in meddle(),
        // which now returns at once and makes no new nodes during the teardown.
        isOver_ = true;
        // Fingers and keys are let go whether or not they are down, since the input is shared with
        // the next world.
        for (int finger = 0; finger < Fingers; ++finger)
            input().touchCancelled(finger, {});
        for (KeyCode key : Keys)
            input().keyReleased(key);
        director().reset();
        // useTimers() may have posted tasks that point to this world; they run here, where isOver_
        // turns them into nothing.
        runPosted();
        // A node left in held_ would outlive the reset, with callbacks that lead to a dead world.
        held_.clear();
        heldActions_.clear();
        heldComponents_.clear();
        Widget::setDirectionalNavigation(false);
        ReleasePool::drain();
    }

    // Does 0 to 5 deeds before each step. A run of 200 frames makes about 500 deeds, not counting
    // those from callbacks, and takes about 6.7 seconds of engine time, as a frame lasts 0.033 s
    // on average.
    void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            // The allowance covers the deeds before the step and the callbacks within it.
            calls_ = 0;
            for (int steps = below(6); steps > 0; --steps)
                act();
            // One frame in five lasts 0.1 s, longer than any timer interval used here (0.06 s at
            // most), so a timer can fall due more than once in it.
            director().step(below(5) ? 1 / 60.f : 0.1f);
            // Only the top of each tree is asked, be it a scene or a removed node that is still
            // held. The loop walks nodes_ itself, so validate() must not reach a callback that
            // makes nodes.
            for (const Weak<Node>& node : nodes_)
                if (node && !node->parent()) node->validate();
        }
    }

    // Nodes that are still there. After the world, each one is held by nobody and was forgotten.
    const std::vector<Weak<Node>>& nodes() const { return nodes_; }

private:
    static constexpr int Fingers = 3;
    // useKeys() presses these and the destructor releases them all, so a key added here is covered
    // by both.
    static constexpr KeyCode Keys[] = {KeyCode::Left,  KeyCode::Right,     KeyCode::Up,   KeyCode::Down,
                                       KeyCode::Enter, KeyCode::Backspace, KeyCode::Back, KeyCode::A};
    // Limits how deep deeds nest through callbacks; CallsInAFrame limits how many calls there are,
    // since a shallow chain can also be very long.
    static constexpr int DeepestCall = 3;
    static constexpr int CallsInAFrame = 300;

    // Hears of everything that a component can hear, and answers with a deed.
    class Meddler : public Component {
    public:
        // The pointer is not counted. The world clears its components after the reset, so the last
        // onExit() still finds it alive.
        explicit Meddler(World* world)
            : world_(world) {}
        void onEnter() override { world_->meddle(); }
        void onExit() override { world_->meddle(); }
        void update(float) override {
            // Updates come far more often than the other callbacks and would use up the allowance.
            // One in 20 gets through, and meddle() drops half of those, so about one in 40 leads
            // to a deed.
            if (!world_->below(20)) world_->meddle();
        }

    private:
        World* world_;
    };

    // Gives 0 to limit - 1. The limit must be above zero, so callers check for empty lists first.
    // As a condition, below(4) holds three times in four and !below(4) once in four.
    int below(int limit) { return int(random_() % unsigned(limit)); }
    // Each coordinate runs from -20 to 279, so some points lie outside the 300 by 300 design.
    Vec2 point() { return {float(below(300)) - 20, float(below(300)) - 20}; }
    Size size() { return {float(below(200)), float(below(200))}; }

    // What a callback does. It does not go on for ever: deeds have callbacks as well.
    void meddle() {
        // The order of the tests counts: a call that is too deep neither uses up the allowance nor
        // draws a number. One that loses the final toss has already been counted.
        if (isOver_ || depth_ >= DeepestCall || ++calls_ > CallsInAFrame || below(2)) return;
        ++depth_;
        act();
        --depth_;
    }
    // The function may be stored in nodes, actions or tasks, and must not be called after the
    // world is gone.
    std::function<void()> meddling() {
        return [this] { meddle(); };
    }

    // Tries up to eight random entries and returns null if none is a living T, so every caller has
    // to check. The pointer is not counted: a deed that goes on using the node after a callback
    // must hold it.
    template <class T = Node>
    T* pick() {
        for (int tries = 0; tries < 8 && !nodes_.empty(); ++tries) {
            const std::size_t index = std::size_t(below(int(nodes_.size())));
            if (Node* node = nodes_[index].get()) {
                if (T* found = as<T>(node)) return found;
            } else {
                // The last entry fills the gap, as the order means nothing. Only dead entries are
                // dropped, so the count at the end misses no survivor.
                nodes_[index] = nodes_.back();
                nodes_.pop_back();
            }
        }
        return nullptr;
    }

    Scene* makeScene() {
        Scene* scene = below(3) ? Scene::create() : Scene::createWithPhysics();
        // This also lists the scene in nodes_, so pick() can return it; deeds that remove or move
        // nodes therefore check for Scene.
        equip(scene);
        for (int i = below(8); i > 0; --i)
            scene->addChild(makeNode());
        return scene;
    }

    // Of 14 numbers, two give a ListView and two, 12 and 13, fall through to a plain Node; each
    // other type has one.
    Node* makeNode() {
        Node* node = nullptr;
        switch (below(14)) {
        case 0:
            node = Layout::create();
            break;
        case 1:
            node = ScrollView::create();
            break;
        case 2:
        case 3:
            node = ListView::create();
            break;
        case 4:
            node = PageView::create();
            break;
        case 5:
            node = Button::create();
            break;
        case 6:
            node = EditBox::create(size());
            break;
        case 7:
            node = TextField::create();
            break;
        case 8:
            node = CheckBox::create();
            break;
        case 9:
            node = Slider::create();
            break;
        case 10:
            node = RichText::createWithMarkup("a<a href='b'>b</a><br/>c");
            break;
        case 11:
            // The inner node does not pass through equip(), so it is never picked and not counted
            // at the end.
            node = ClippingNode::create(below(2) ? Node::create() : nullptr);
            break;
        default:
            node = Node::create();
            break;
        }
        equip(node);
        return node;
    }

    // Lists the node weakly, so that the list keeps nothing alive, and then hangs callbacks on it.
    // The type checks do not exclude each other: a node gets the callbacks of every type it
    // answers to.
    void equip(Node* node) {
        nodes_.push_back(node);
        node->setContentSize(size());
        node->setPosition(point());
        if (!below(3)) node->setOnExitCallback(meddling());
        if (!below(4)) listen(node);
        if (auto* widget = as<Widget>(node)) {
            widget->setTouchEnabled(below(4));
            widget->setFocusEnabled(true);
            widget->setOnClick([this](Widget*) { meddle(); });
            widget->setOnTouch([this](Widget*, TouchPhase) { meddle(); });
            widget->setNextFocus([this](FocusDirection) {
                // The deed comes before the choice; the other way round it could end the very
                // widget that is about to be returned.
                meddle();
                return pick<Widget>();
            });
        }
        if (auto* layout = as<Layout>(node)) layout->setClippingEnabled(below(2));
        if (auto* view = as<ScrollView>(node)) view->setOnScroll([this](ScrollView*, ScrollView::Event) { meddle(); });
        if (auto* field = as<TextInputWidget>(node))
            field->setOnEvent([this](TextInputWidget*, TextInputWidget::Event) { meddle(); });
    }

    // The callbacks capture the world and not the node, because the deed inside may end the node
    // before the callback returns. Whether a touch is claimed is tossed anew for each one, while
    // swallowing is settled once for each listener.
    void listen(Node* node) {
        const auto hear = [this](const auto&) { meddle(); };
        const auto claim = [this](const Touch&) {
            meddle();
            return below(2) == 0;
        };
        input().addListener(node, TouchListener{claim, hear, hear, hear, below(2) == 0});
        input().addListener(node, AllTouchesListener{hear, hear, hear, hear});
        input().addListener(node, KeyListener{[this](KeyEvent&) { meddle(); }, [this](KeyEvent&) { meddle(); }});
        input().addListener(node, WheelListener{[this](Vec2) {
                                meddle();
                                return below(2) == 0;
                            }});
    }

    // The first seven cases are single steps and the others contain further actions. From depth 3
    // on only single steps are drawn, which ends the recursion: three sequences inside each other
    // give at most 27 of them.
    FiniteAction* makeAction(int depth = 0) {
        // 0, 0.05, 0.1 or 0.15 seconds; actions without any length are wanted as well.
        const float seconds = float(below(4)) * 0.05f;
        switch (below(depth < 3 ? 11 : 7)) {
        case 0:
            return wait(seconds);
        case 1:
            return call(meddling());
        case 2:
            return moveBy(seconds, point());
        case 3:
            return below(3) ? toggleVisible() : removeSelf(below(2));
        case 4:
            return fadeTo(seconds, below(256));
        case 5:
            return jumpBy(seconds, point(), 10, 2);
        case 6:
            return blink(seconds, 2);
        case 7:
            return sequence({makeAction(depth + 1), makeAction(depth + 1), makeAction(depth + 1)});
        case 8:
            return together({makeAction(depth + 1), makeAction(depth + 1)});
        case 9:
            // The count runs from 0 to 3, so an action that is to be repeated no times at all is
            // among them.
            return repeat(makeAction(depth + 1), below(4));
        default:
            return ease(Ease::BounceOut, makeAction(depth + 1));
        }
    }

    void act() {
        using Deed = void (World::*)();
        // Repeated entries are weights: 3 of the 21 are addNode, so it comes up once in seven. A
        // deed can start inside any callback, and each one does nothing if it finds no node to
        // work on.
        static constexpr Deed deeds[] = {
            &World::addNode,     &World::addNode,     &World::addNode,    &World::removeNode, &World::moveNode,
            &World::putAgain,    &World::changeLooks, &World::runActions, &World::runActions, &World::useTimers,
            &World::useTouches,  &World::useTouches,  &World::useTouches, &World::useKeys,    &World::useComponents,
            &World::useLists,    &World::useLists,    &World::useTexts,   &World::useBodies,  &World::hold,
            &World::changeScene,
        };
        (this->*deeds[below(int(std::size(deeds)))])();
    }

    // --- The deeds

    void addNode() {
        // The z order runs from -2 to 2, so children go below, level with and above each other.
        if (Node* parent = pick()) parent->addChild(makeNode(), below(5) - 2);
    }

    void removeNode() {
        Node* node = pick();
        if (!node || as<Scene>(node)) return;
        if (below(5))
            node->removeFromParent(below(2));
        else
            node->removeAllChildren(below(2));
    }

    // To another parent, by either way.
    void moveNode() {
        Node* node = pick();
        Node* parent = pick();
        if (!node || !parent || as<Scene>(node)) return;
        if (!below(2)) return node->moveToParent(parent);
        // Without this reference the removal could take the last one, and the node would be gone
        // before it is added again.
        const Ref<Node> held = node;
        node->removeFromParent(below(2));
        // The exit callback may already have put the node somewhere else, so its parent is looked
        // at again after the removal.
        if (!node->parent()) parent->addChild(node);
    }

    // What was removed and is still held comes back.
    void putAgain() {
        if (held_.empty()) return;
        // A copy, not a reference into held_: adding the node calls back, and a nested hold() may
        // erase that entry.
        const Ref<Node> node = held_[std::size_t(below(int(held_.size())))];
        Node* parent = pick();
        if (parent && parent != node && !node->parent() && !as<Scene>(node)) parent->addChild(node);
    }

    void changeLooks() {
        Node* node = pick();
        if (!node) return;
        switch (below(6)) {
        case 0:
            return node->setZOrder(below(5) - 2);
        case 1:
            return node->setVisible(below(3));
        case 2:
            return node->setContentSize(size());
        case 3:
            // A width scale of 0 is among these, where a point in the world has no single
            // counterpart in the node.
            return node->setScale(float(below(3)), 1);
        case 4:
            if (auto* widget = as<Widget>(node)) widget->setEnabled(below(3));
            return;
        default:
            if (auto* widget = as<Widget>(node)) widget->setTouchEnabled(below(3));
        }
    }

    void runActions() {
        Node* node = pick();
        if (!node) return;
        switch (below(6)) {
        case 0:
            return node->stopAllActions();
        case 1:
            return node->stopActionByTag(below(3));
        case 2:
            // One that ran before, or still does.
            if (!heldActions_.empty()) {
                Action* action = heldActions_[std::size_t(below(int(heldActions_.size())))];
                // An action that has a target is still at work; only an idle one is started again.
                if (!action->target()) node->runAction(action);
            }
            return;
        default:
            break;
        }
        // One action in four repeats for ever. The wait gives each round a length, since
        // makeAction() may return something that takes no time.
        Action* action = below(4) ? makeAction() : repeatForever(sequence({wait(0.05f), makeAction()}));
        // Tags 0 to 2 are the ones that stopActionByTag() above draws from, so it often finds a
        // match.
        action->setTag(below(3));
        node->runAction(action);
        if (!below(4) && heldActions_.size() < 20) heldActions_.push_back(action);
        // One in four is stopped before it had its first step.
        if (!below(4)) node->stopAction(action);
    }

    void useTimers() {
        Node* node = pick();
        if (!node) return;
        // With only three keys, timers often replace one another or are cancelled by a later deed.
        const std::string key(1, char('a' + below(3)));
        switch (below(5)) {
        case 0:
            return node->unscheduleAll();
        case 1:
            return node->unschedule(key);
        case 2:
            return node->scheduleOnce(
                key, [this](float) { meddle(); }, 0.05f);
        case 3:
            // Belongs to no node, so it runs even if the picked one is gone by then.
            return post(meddling());
        default:
            return node->schedule(
                key, [this](float) { meddle(); }, float(below(3)) * 0.03f, unsigned(below(5)));
        }
    }

    // The finger's state is not looked up, so moves and ends come without a beginning, and a
    // finger may go down twice. Two times in three the aim is the middle of a node, so that more
    // touches hit something.
    void useTouches() {
        const int finger = below(Fingers);
        const Node* node = below(3) ? pick() : nullptr;
        const Vec2 at = node ? node->toWorldSpace(Vec2(node->contentSize()) / 2) : point();
        switch (below(8)) {
        case 0:
        case 1:
        case 2:
            return input().touchBegan(finger, at);
        case 3:
        case 4:
            return input().touchMoved(finger, at);
        case 5:
            return input().touchCancelled(finger, at);
        case 6:
            return input().wheelTurned(at, point());
        default:
            return input().touchEnded(finger, at);
        }
    }

    void useKeys() {
        const KeyCode key = Keys[below(int(std::size(Keys)))];
        switch (below(4)) {
        case 0:
            if (auto* widget = pick<Widget>()) widget->requestFocus();
            return;
        case 1:
            return input().keyReleased(key);
        default:
            return input().keyPressed(key);
        }
    }

    void useComponents() {
        Node* node = pick();
        if (!node) return;
        if (below(3)) {
            // One component may belong to several nodes.
            if (heldComponents_.empty() || below(3)) heldComponents_.push_back(make<Meddler>(this));
            node->addComponent(heldComponents_[std::size_t(below(int(heldComponents_.size())))]);
        }
        if (heldComponents_.size() > 10) heldComponents_.clear();
    }

    void useLists() {
        auto* view = pick<ScrollView>();
        if (!view) return;
        auto* list = as<ListView>(view);
        switch (below(10)) {
        case 0:
            return view->scrollToPercent({50, 50}, 0.1f);
        case 1:
            return view->jumpToBottom();
        case 2:
            // Each side comes to between 0 and 597 while views are at most 199, so the content may
            // be smaller or larger than its view.
            return view->setInnerSize(size() * 3);
        case 3:
            return view->setDirection(below(2) ? ScrollView::Direction::Vertical : ScrollView::Direction::Horizontal);
        case 4:
            if (Node* node = pick(); node && !as<Scene>(node)) Layout::markFixed(node, below(2));
            return;
        case 5:
            return view->layOut();
        case 6:
            if (auto* pages = as<PageView>(view)) pages->scrollToPage(std::size_t(below(4)));
            return;
        case 7:
            // The index may lie past the end, here and for insertItem().
            if (list) list->removeItem(std::size_t(below(4)));
            return;
        default:
            if (list) list->insertItem(makeNode(), std::size_t(below(6)));
        }
    }

    void useTexts() {
        if (!below(4)) {
            auto* text = pick<RichText>();
            if (!text) return;
            text->pushBack(RichElement::createText(0, {}, 255, "打牌", {}, 20));
            // Half the time the new element is not laid out yet when clear() comes.
            if (below(2)) text->formatText();
            if (!below(3)) text->clear();
            return;
        }
        auto* field = pick<TextInputWidget>();
        switch (below(6)) {
        case 0:
            return input().textEntered("打牌");
        case 1:
            return input().textComposing("da");
        case 2:
            if (field) field->endEditing();
            return;
        case 3:
            if (field) field->setText("1234");
            return;
        default:
            if (field) field->beginEditing();
        }
    }

    void useBodies() {
        Node* a = pick();
        Node* b = pick();
        if (!a || !b) return;
        if (below(3)) {
            PhysicsBody* body = PhysicsBody::create();
            body->addShape(PhysicsShape::circle(float(below(20)), {1, 0.5f, 0.5f}), true);
            body->setDynamic(below(3));
            // One time in five a gets what b has, which may be nothing, or a body that then has
            // two claimants.
            a->setPhysicsBody(below(5) ? body : b->physicsBody());
        }
        PhysicsBody* bodyA = a->physicsBody();
        PhysicsBody* bodyB = b->physicsBody();
        if (!bodyA || !bodyB) return;
        bodyA->setRotationEnabled(below(3));
        bodyA->setResting(!below(4));
        // Both may be the same body, if a and b are one node or share it; a joint needs two.
        if (bodyA != bodyB)
            (below(2) ? PhysicsJoint::fixed(bodyA, bodyB, {}) : PhysicsJoint::motor(bodyA, bodyB, 90))->join();
    }

    void hold() {
        if (held_.size() > 10 || (!held_.empty() && !below(3))) {
            const Ref<Node> last = held_.front(); // its end may call back
            // The node stays alive in last until the erase is done, so a callback from its end
            // finds held_ in order.
            held_.erase(held_.begin());
        } else if (Node* node = pick()) {
            held_.push_back(node);
        }
    }

    // Two calls in three do nothing, so that a scene lives long enough for much to happen in it.
    void changeScene() {
        if (below(3)) return;
        switch (below(4)) {
        case 0:
            if (director().sceneCount() > 1) director().popScene();
            return;
        case 1:
            return director().popToRootScene();
        case 2:
            if (director().sceneCount() < 4) director().pushScene(makeScene());
            return;
        default:
            return director().replaceScene(below(2) ? makeScene()
                                                    : TransitionScene::create(TransitionKind::Fade, 0.1f, makeScene()));
        }
    }

    // The C++ standard fixes the numbers of this generator, so a seed draws the same ones on every
    // platform. Seed 0 starts it in the same state as seed 1.
    std::minstd_rand random_;
    bool isOver_ = false;
    int depth_ = 0;
    int calls_ = 0;
    std::vector<Weak<Node>> nodes_;
    std::vector<Ref<Node>> held_;
    std::vector<Ref<Action>> heldActions_;
    std::vector<Ref<Component>> heldComponents_;
};

// Text that is no number counts as 0. For the seconds that still means one world, as the loop
// below checks the time at its end.
unsigned fromEnvironment(const char* name, unsigned otherwise) {
    const char* value = std::getenv(name);
    return value ? unsigned(std::strtoul(value, nullptr, 10)) : otherwise;
}

} // namespace

class AnyOrderTest : public EngineTest {};

TEST_F(AnyOrderTest, NodesMayBeCalledInAnyOrder) {
    using Clock = std::chrono::steady_clock;
    // Touches and sizes count in the 300 by 300 design, while the canvas stays small and cheap to
    // draw.
    openCanvas({64, 64});
    screen().setDesignResolution({300, 300}, ResolutionPolicy::ExactFit);
    // Being set is enough, whatever the value. A long run then starts at a random seed, unless
    // ANY_ORDER_SEED names one.
    const bool isLong = std::getenv("ANY_ORDER_SECONDS");
    const auto end = Clock::now() + std::chrono::seconds(fromEnvironment("ANY_ORDER_SECONDS", 2));
    unsigned seed = fromEnvironment("ANY_ORDER_SEED", isLong ? std::random_device()() : 1);
    do {
        log("world %u", seed);
        std::vector<Weak<Node>> nodes;
        {
            World world(seed);
            world.run(200);
            // Copied while the world still stands; its end at the brace then shows in the weak
            // pointers which nodes outlived it.
            nodes = world.nodes();
        }
        const auto isLeft = [](const Weak<Node>& node) { return bool(node); };
        ASSERT_EQ(std::count_if(nodes.begin(), nodes.end(), isLeft), 0) << "nodes are never given back, seed " << seed;
        ++seed;
    } while (Clock::now() < end);
}
