/*
 * Checks the reader as a whole: how it places and sizes nodes, reads values, finds nodes again,
 * takes in other files and answers broken ones. Layouts go in through read() or show(), and the
 * results are looked up by name or tag. Several tests turn on lifetime: the tree keeps its reader
 * alive, while the reader doesn't keep nodes that were removed. Tests that change the search paths
 * or the log sink put them back.
 */
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "framework/QELComponent.h"
#include "framework/QELDirector.h"
#include "framework/layout/CleanUpNode.h"
#include "framework/layout/Values.h"
#include "layout/LayoutTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

// Gives the names of the children in their order. The reader's own node appears under a fixed
// word, so that it can be told from an unnamed one, which gives an empty string.
std::vector<std::string> namesOf(const Node* parent) {
    std::vector<std::string> names;
    for (const auto& child : parent->children())
        names.push_back(as<qel::CleanUpNode>(child) ? "clean-up" : child->name());
    return names;
}

} // namespace

TEST_F(LayoutTest, PlacesNodesAgainstTheirParent) {
    struct Case {
        const char* attributes;
        Vec2 expected;
    };
    // Offsets count inwards from the named edge: 51 - 20 = 31 from the top, 101 - 10 = 91 from the
    // right. Halves of the parent are cut to whole numbers, so the centre is 50 and 25, and the
    // offset is added: 60 and 45. Without a type, Percent is a plain factor: 10 * 101 = 1010 and
    // 20 * 51 = 1020.
    const Case cases[] = {
        {"", {10, 20}},
        {"positionType='LeftTop'", {10, 31}},
        {"positionType='LeftCenter'", {10, 45}},
        {"positionType='LeftBottom'", {10, 20}},
        {"positionType='CenterTop'", {60, 31}},
        {"positionType='Center'", {60, 45}},
        {"positionType='CenterBottom'", {60, 20}},
        {"positionType='RightTop'", {91, 31}},
        {"positionType='RightCenter'", {91, 45}},
        {"positionType='RightBottom'", {91, 20}},
        {"positionType='Middle' positionUnit='Percent'", {10, 20}}, // no such type: as written
        {"positionType='VisibleOrigin' positionUnit='Percent'", {10, 20}},
        {"positionUnit='Percent'", {1010, 1020}},
    };
    for (const Case& c : cases) {
        read("<Node width='101' height='51'><Node name='n' " + std::string(c.attributes) +
             " positionX='10' positionY='20'/></Node>");
        EXPECT_EQ(reader->find("n")->position(), c.expected) << c.attributes;
    }
}

TEST_F(LayoutTest, TakesWholeSizesAndTheWindowWithoutAParent) {
    Node* parent = Node::create();
    parent->setContentSize({101.7f, 51.2f});
    const char* half = "<Node sizeType='Percent' width='0.5' height='0.5' positionType='Center' positionX='0.5' "
                       "positionY='0.5' positionUnit='Percent'/>";
    Node* inner = read(half, parent);
    // The parent counts as 101 by 51, and half of that is cut to 50 by 25. The position keeps its
    // fraction: the whole centre 50 plus 0.5 * 101 gives 100.5, and 25 + 25.5 gives 50.5.
    EXPECT_EQ(inner->contentSize(), (Size{50, 25}));
    EXPECT_EQ(inner->position(), Vec2(100.5f, 50.5f));

    // Without a parent the window of 1334 by 750 takes its place. Centre plus half comes to its
    // full width and height.
    Node* alone = read(half);
    EXPECT_EQ(alone->contentSize(), (Size{667, 375}));
    EXPECT_EQ(alone->position(), Vec2(1334, 750));

    EXPECT_EQ(read("<Node width='0' height='-3'/>")->contentSize(), Size());
    EXPECT_EQ(read("<Node sizeType='Percent' width='1e30'/>")->contentSize().height, 0); // and no fault
}

TEST_F(LayoutTest, ReadsColoursAndOpacity) {
    struct Case {
        const char* color;
        Color4 expected;
    };
    // Six digits are red, green and blue at full opacity; eight begin with alpha, so 80 gives 128.
    // A pair is read up to its first bad character, so 1G gives 1. Text in another form gives
    // opaque white.
    const Case cases[] = {
        {"#FF8001", {255, 128, 1, 255}}, {"#80FF0000", {255, 0, 0, 128}}, {"#1G0000", {1, 0, 0, 255}},
        {"red", {255, 255, 255, 255}},   {"#F00", {255, 255, 255, 255}},  {"", {255, 255, 255, 255}},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(qel::QELReader::getColor4B(c.color), c.expected) << c.color;
        Node* node = read("<Node color='" + std::string(c.color) + "'/>");
        EXPECT_EQ(Color4(node->color(), node->opacity()), c.expected) << c.color;
    }
    EXPECT_EQ(read("<Node opacity='40' color='#FF0000'/>")->opacity(), 40);
    // Too large a value wraps, 300 - 256 = 44, but a negative one stops at 0.
    EXPECT_EQ(read("<Node opacity='300'/>")->opacity(), 44);
    EXPECT_EQ(read("<Node opacity='-5'/>")->opacity(), 0);
    EXPECT_EQ(read("<Node opacity='127.9'/>")->opacity(), 127);
}

TEST_F(LayoutTest, FindsNodesByNameAndTagWhileTheyLive) {
    Node* root =
        read("<Node name='root'><Node name='a' tag='0'/><Label name='b' text='x'/><Sprite name='a' tag='-2'/></Node>");
    EXPECT_THAT(namesOf(root), ElementsAre("a", "b", "a", "clean-up"));
    EXPECT_TRUE(reader->find<Sprite>("a")) << "the later one of a name";
    EXPECT_TRUE(reader->find(0) && reader->find(-2));
    EXPECT_FALSE(reader->find<Sprite>("b")) << "another kind";
    EXPECT_FALSE(reader->find("c"));

    // The pool may still hold the sprite after its removal, so it is drained before the lookup.
    // The first 'a' is still in the tree, but its name went to the later node and doesn't come
    // back to it.
    reader->find("a")->removeFromParent();
    ReleasePool::drain();
    EXPECT_FALSE(reader->find("a"));
    EXPECT_FALSE(reader->find(-2));
}

TEST_F(LayoutTest, TheTreeHoldsItsReaderAndControllers) {
    Scene* scene = runScene();
    // Weak references watch the objects without keeping them alive. The reader in question is the
    // one that load() made, reached through the controller, and not the fixture's.
    const Weak<Node> root(qel::QELDirector::load(file("<Node name='root'><Component name='QELComponent'/></Node>")));
    scene->addChild(root.get());
    const Weak<QELComponent> controller(as<QELComponent>(root->component("QELComponent")));
    const Weak<qel::QELReader> watch = controller->reader;
    frame();
    ASSERT_TRUE(watch && controller);

    director().pushScene(Scene::create());
    frames(2);
    director().popScene();
    frames(2);
    ASSERT_TRUE(watch) << "a scene that comes back finds its layout as it was";

    watch->find("root")->removeFromParent();
    EXPECT_TRUE(watch && controller) << "whoever removed it may go on in this frame";
    frame();
    EXPECT_FALSE(watch || controller);
}

TEST_F(LayoutTest, EmptyingAListKeepsItsReader) {
    const Ref list = read<ListView>("<ListView width='100' height='100'><Node/><Node/></ListView>");
    EXPECT_EQ(list->itemCount(), 2u);
    const Weak<qel::QELReader> watch(reader);
    // With the fixture's reference gone, only the list can hold the reader. Emptying the list may
    // take its two items, but not the node that keeps the reader.
    reader = nullptr;
    list->removeAllItems();
    ReleasePool::drain();
    EXPECT_TRUE(watch);
}

TEST_F(LayoutTest, RunsItsHandlersWheneverItEntersAndLeaves) {
    // The handlers stand before the nodes they name, so their targets can't be looked up while the
    // handlers are being read.
    Scene* scene = show("<Node name='root'>"
                        "<EventHandler event='onEnter' action='toggleVisible' target='a'/>"
                        "<EventHandler event='onExit' action='toggleVisible' target='b'/>"
                        "<Node name='a'/><Node name='b'/></Node>");
    Node* a = reader->find("a");
    Node* b = reader->find("b");
    EXPECT_FALSE(a->isVisible());
    EXPECT_TRUE(b->isVisible());
    const Ref root(reader->find("root"));
    root->removeFromParent(false);
    EXPECT_FALSE(b->isVisible());
    scene->addChild(root);
    EXPECT_TRUE(a->isVisible());
}

TEST_F(LayoutTest, ReadsChildElementsWhereTheirParentElementSays) {
    // Element names are exact, so 'node' is as unknown as 'Unknown'. Children of unknown elements
    // and of a Property go to the node around them. A child of UI is made but gets no parent, and
    // a toggle doesn't take a plain node.
    Node* root = read("<Node>"
                      "<Unknown><Node name='in unknown'/></Unknown>"
                      "<node><Node name='in node'/></node>"
                      "<Property key='k' value='1'><Node name='in property'/></Property>"
                      "<UI><Node name='in nothing'/></UI>"
                      "<MenuItemToggle><MenuItemFont text='a'/><MenuItemSprite/><Node name='no item'/></MenuItemToggle>"
                      "</Node>");
    EXPECT_THAT(namesOf(root), ElementsAre("in unknown", "in node", "in property", "", "clean-up"));
    EXPECT_EQ(reader->find("in nothing")->parent(), nullptr);
    EXPECT_FALSE(reader->find("no item"));
}

TEST_F(LayoutTest, KeepsTextsListsAndControllerNames) {
    read("<Node><Property key='n' value='12abc'/><Property key='t' value='a'/><Property key='t' value='b'/>"
         "<List name='l'><I>old</I></List><List name='l'><I>one</I><I/><I>two</I></List>"
         "<Component name='Second'/><Node name='child'><Component name='First'/><Component "
         "name='Second'/></Node></Node>");
    EXPECT_EQ(reader->getPropertyInt("n"), 12);
    EXPECT_EQ(reader->getPropertyFloat("n"), 12);
    EXPECT_EQ(reader->getPropertyInt("missing"), 0);
    EXPECT_EQ(reader->getProperty("t"), "b");
    EXPECT_THAT(reader->getList("l"), ElementsAre("one", "", "two"));
    EXPECT_TRUE(reader->getList("missing").empty());
    // 'Second' is used twice but listed once, at its first place. Its entry gathers both uses,
    // hence the size of 2.
    EXPECT_THAT(reader->getComponentNames(), ElementsAre("Second", "First"));
    EXPECT_EQ(reader->components[0].second.size(), 2u);
}

TEST_F(LayoutTest, TakesInOtherLayouts) {
    const std::string inner = file("<Node name='inner' width='40' height='30'><Node name='deep'/></Node>");
    read("<Node name='outer' width='200' height='100'>"
         "<Include src='" +
         inner +
         "'><Node name='below'/></Include>"
         "<IncludeNode name='included' width='5' src='" +
         inner +
         "'/>"
         "<QELReader name='nested' positionType='RightTop' positionX='10' positionY='10' src='" +
         inner +
         "'/>"
         "<QELReader name='missing' src='none.qel'/></Node>");
    EXPECT_EQ(reader->find("below")->parent()->name(), "inner");
    EXPECT_EQ(reader->find("included")->contentSize(), (Size{200, 100}));
    EXPECT_EQ(reader->find("deep")->parent()->parent()->name(), "included") << "the later of the two";
    EXPECT_FALSE(reader->find("missing"));

    ASSERT_EQ(reader->readers.size(), 2u) << "one of them found no file";
    Node* nested = reader->find("nested");
    EXPECT_EQ(nested->position(), Vec2(190, 90));
    // The lookup of 'deep' above ended at 'included' although this copy was read later, because a
    // nested reader keeps its names to itself. The name 'nested' has replaced 'inner' on the root
    // of the file.
    EXPECT_EQ(reader->readers[0]->find("deep")->parent(), nested) << "with names of its own";
}

TEST_F(LayoutTest, NamesEachFileThatIsMissing) {
    std::vector<std::string> log;
    setLogSink([&](const std::string& line) { log.push_back(line); });
    read("<Node><Include src='a.qel'/><IncludeNode src='b.qel'/><QELReader src='c.qel'/>"
         "<Resource name='missing' path='d.qel'/></Node>");
    qel::QELDirector::load("e.qel");
    setLogSink({});
    const auto missing = [](const char* file) { return "can't find qel file " + std::string(file) + " "; };
    EXPECT_THAT(log,
                ElementsAre(missing("a.qel"), missing("b.qel"), missing("c.qel"), missing("d.qel"), missing("e.qel")));
}

TEST_F(LayoutTest, AnIncludedRootTakesTheAttributesOfItsInclude) {
    // Three layers: the button, a file that includes it with another font size, and the layout
    // that includes that file. The outer attribute wins, so 20 beats 32 and 'yes' beats 'none';
    // what no include names, such as 40 by 30, stays.
    const std::string kind =
        file("<Button name='kind' fontSize='32' text='none' positionX='7' width='40' height='30'/>");
    const std::string special = file("<Include src='" + kind + "' fontSize='20'/>");
    read("<Node width='200' height='100'><Include src='" + special +
         "' name='ok' text='yes' positionType='Center' positionX='10' positionY='0'><Node "
         "name='below'/></Include></Node>");
    auto* button = reader->find<Button>("ok");
    ASSERT_TRUE(button);
    EXPECT_FALSE(reader->find("kind"));
    EXPECT_EQ(button->title(), "yes");
    EXPECT_EQ(button->titleLabel()->fontSize(), 20);
    EXPECT_EQ(button->position(), Vec2(110, 50));
    EXPECT_EQ(button->contentSize(), (Size{40, 30}));
    EXPECT_EQ(reader->find("below")->parent(), button);
}

TEST_F(LayoutTest, GivesNothingForWhatIsNoLayout) {
    EXPECT_EQ(reader->read(nullptr, "none.qel"), nullptr);
    EXPECT_EQ(read(""), nullptr);
    EXPECT_EQ(read("no element"), nullptr);
    EXPECT_EQ(read("<Node><Node></Node>"), nullptr);
    EXPECT_EQ(read("<UI/>"), nullptr);

    const std::string endless = (folder() / "endless.qel").string();
    // The file takes itself in, in both ways. Reading has to end on its own and still give the
    // outer root.
    std::ofstream(endless) << "<Node><Include src='" + endless + "'/><QELReader src='" + endless + "'/></Node>";
    EXPECT_TRUE(reader->read(nullptr, endless));
}

TEST_F(LayoutTest, SetsTheSearchPaths) {
    const auto before = files().searchPaths();
    read("<Node><Path value=''/></Node>");
    EXPECT_EQ(files().searchPaths(), before);
    read("<Node><Path value='a;b;'/></Node>");
    EXPECT_THAT(files().searchPaths(), ElementsAre("a", "b"));
    files().setSearchPaths(before);
}
