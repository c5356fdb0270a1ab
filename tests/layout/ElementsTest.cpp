/*
 * Feeds short layouts to the reader and checks the nodes that come out, from pictures and labels
 * to containers and focus. A test passes its markup to read(), which writes it to a new file,
 * reads that with the fixture's reader and casts the root; nodes inside are then fetched by name.
 * Many expectations pin down what a wrong or missing word leads to, so a changed default shows up
 * here.
 */
#include "engine/draw/DrawNode.h"
#include "engine/draw/GradientLayer.h"
#include "engine/draw/ParallaxNode.h"
#include "engine/draw/ParticleSystem.h"
#include "engine/draw/ProgressTimer.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/Menu.h"
#include "engine/ui/PageView.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextInput.h"
#include "framework/layout/Values.h"
#include "layout/LayoutTest.h"

using namespace engine;

namespace {

// Elements that show pictures: two frames of a sheet on a canvas in memory.
class PictureElements : public LayoutTest {
protected:
    void SetUp() override {
        openCanvas({200, 200});
        // The sheet is 8 by 4 pixels of four bytes each. Its frame is 6 by 4, so a width of 6 or 8
        // tells a test whether the frame or the whole file was shown.
        Image image{8, 4, std::vector<std::uint8_t>(8 * 4 * 4, 255)};
        ASSERT_TRUE(image.save(path("sheet.png")));
        std::ofstream(path("sheet.plist")) << R"(<plist version="1.0"><dict><key>frames</key><dict>
            <key>wide.png</key><dict><key>frame</key><string>{{0,0},{6,4}}</string><key>offset</key><string>{0,0}</string>
            <key>rotated</key><false/><key>sourceColorRect</key><string>{{0,0},{6,4}}</string>
            <key>sourceSize</key><string>{6,4}</string></dict>
            </dict><key>metadata</key><dict><key>format</key><integer>2</integer>
            <key>textureFileName</key><string>sheet.png</string></dict></dict></plist>)";
    }
    std::string path(const char* name) const { return (folder() / name).string(); }
    // A frame is named by the path of its sheet, a slash and its name in there. The string is
    // built with the fixture, before SetUp has written the sheet.
    const std::string frame_ = path("sheet.plist") + "/wide.png";
};

} // namespace

TEST_F(PictureElements, ShowFramesOfSheetsAndFiles) {
    EXPECT_EQ(read("<Sprite src='" + frame_ + "'/>")->contentSize(), (Size{6, 4}));
    EXPECT_EQ(read("<Sprite texture='" + path("sheet.png") + "'/>")->contentSize(), (Size{8, 4}));
    EXPECT_EQ(read("<Sprite src='wide.png'/>")->contentSize(), Size()) << "a sprite names no frame without its sheet";
    // Attributes work in the order written. Width 50 is lost when src brings 6 by 4, while height
    // 9 comes later and stays.
    EXPECT_EQ(read("<Sprite width='50' src='" + frame_ + "' height='9'/>")->contentSize(), (Size{6, 9}))
        << "the picture brings its size; what comes after it stretches";

    EXPECT_EQ(read("<Scale9Sprite src='" + frame_ + "' preferredWidth='50' preferredHeight='-5'/>")->contentSize(),
              (Size{50, 4}));
    EXPECT_TRUE(read<NineSliceSprite>("<Scale9Sprite src='" + path("sheet.png") + "'/>")->spriteFrame());

    EXPECT_EQ(read("<ImageView texture='" + frame_ + "'/>")->contentSize(), (Size{6, 4}));
    EXPECT_EQ(read("<Button textureNormal='" + path("sheet.png") + "'/>")->contentSize(), (Size{8, 4}));
    EXPECT_TRUE(read("<EditBox width='30' height='20' bgTexture='wide.png'/>"));
    EXPECT_FALSE(read("<EditBox width='30' height='20'/>"));

    // The bare name finds the frame only because the reads above have loaded its sheet. A full
    // path to a frame that the sheet lacks gives null.
    EXPECT_TRUE(qel::getSpriteFrame("wide.png"));
    EXPECT_FALSE(qel::getSpriteFrame(path("sheet.plist") + "/none.png"));
}

TEST_F(PictureElements, AProgressTimerTakesItsSpriteAsPicture) {
    auto* timer =
        read<ProgressTimer>("<ProgressTimer type='Bar' percentage='40'><Sprite src='" + frame_ + "'/></ProgressTimer>");
    EXPECT_EQ(timer->kind(), ProgressTimer::Kind::Bar);
    EXPECT_EQ(timer->percentage(), 40);
    EXPECT_EQ(timer->sprite()->contentSize(), (Size{6, 4}));
    // The sprite is held as the picture and not as a child, so it doesn't count beside the node
    // that the reader adds to the root.
    EXPECT_EQ(timer->childCount(), 1u) << "the clean-up node alone";
    EXPECT_EQ(timer->midpoint(), Vec2());
    EXPECT_EQ(timer->barChangeRate(), Vec2());
}

TEST_F(PictureElements, LabelsOfAllKinds) {
    struct Case {
        std::string attributes;
        bool isMade;
    };
    // A label made from an image of characters needs firstChar besides the character size; the
    // third case lacks it. Fonts that aren't there give null rather than a label in another font.
    const Case cases[] = {
        {"", true},
        {"texture='" + path("sheet.png") + "' firstChar='0' charWidth='2' charHeight='4'", true},
        {"texture='" + path("sheet.png") + "' charWidth='2' charHeight='4'", false},
        {"texture='.ttf'", false},
        {"texture='fonts/a.otf'", false},
        {"texture='fonts/none.ttf'", false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(read("<Label text='12' fontSize='20' " + c.attributes + "/>") != nullptr, c.isMade) << c.attributes;

    auto* label = read<Label>("<Label text='hello' fontSize='20' width='200' hAlign='center' vAlign='center'/>");
    EXPECT_EQ(label->box(), (Size{200, 0}));
    EXPECT_EQ(label->contentSize().width, 200);
    EXPECT_EQ(label->horizontalAlign(), HorizontalAlign::Left);
    EXPECT_EQ(label->verticalAlign(), VerticalAlign::Center);
    EXPECT_FALSE(read("<LabelAtlas text='1'/>"));
    EXPECT_FALSE(read("<TextAtlas text='1'/>"));
}

TEST_F(LayoutTest, MenuItemsKeepTheirOwnFontSize) {
    read("<Menu><MenuItemFont name='large' text='text' fontSize='64'/><MenuItemFont name='plain' text='text'/>"
         "<MenuItemFont name='none'/></Menu>");
    const float large = reader->find("large")->contentSize().height;
    // The plain item is read right after one of size 64. A font size that leaked from item to item
    // would make both equally tall; half the height, about size 32, is expected.
    EXPECT_NEAR(reader->find("plain")->contentSize().height, large / 2, 2);
    EXPECT_FALSE(reader->find("none"));
    EXPECT_TRUE(read("<MenuItemLabel texture='.ttf' color='#000000'/>")) << "an item without its label";
    EXPECT_TRUE(read("<MenuItemAtlasFont text='1' texture='none.png'/>"));
}

TEST_F(LayoutTest, ParticlesTakeTheFirstSourceAndThenTheirAttributes) {
    const auto fire = ParticleSystem::create(ParticleSystem::Preset::Fire)->properties();
    const auto read = [this](const std::string& attributes) {
        return this->read<ParticleSystem>("<Particles " + attributes + "/>")->properties();
    };
    // The first of type and src decides, even when it fails. Fire before a missing file keeps the
    // preset; a missing file before Fire leaves a capacity of 0, and so does the unknown word
    // 'fire'.
    EXPECT_EQ(read("type='Fire' src='none.plist'").life, fire.life);
    EXPECT_EQ(read("type='fire'").capacity, 0);
    EXPECT_EQ(read("src='none.plist' type='Fire'").capacity, 0);
    // Attributes overwrite single values of the preset. 250.7 is cut to 250, and the colour begins
    // with alpha: 80 is 128 of 255. The speed isn't named and stays as the preset has it.
    const auto own = read("type='Fire' totalParticles='250.7' gravityY='-100' startColor='#80FF0000'");
    EXPECT_EQ(own.capacity, 250);
    EXPECT_EQ(own.gravity, Vec2(0, -100));
    EXPECT_EQ(own.startColor, ColorF(1, 0, 0, 128 / 255.f));
    EXPECT_EQ(own.speed, fire.speed);
}

TEST_F(LayoutTest, ParallaxLayersStandWhereTheySay) {
    auto* parallax =
        read<ParallaxNode>("<ParallaxNode><Node positionX='7' xRatio='0.5'/><Node/><Node/></ParallaxNode>");
    ASSERT_EQ(parallax->layers().size(), 3u);
    EXPECT_EQ(parallax->layers()[0].ratio, Vec2(0.5f, 0));
    EXPECT_EQ(parallax->layers()[0].offset, Vec2(7, 0));
    EXPECT_EQ(parallax->layers()[2].child->zOrder(), 3);
}

TEST_F(LayoutTest, RichTextTakesItsPieces) {
    auto* text = read<RichText>("<RichText><RichTextElement name='a' tag='1' text='x' fontSize='0'/>"
                                "<RichTextElement image='a.png'/></RichText>");
    EXPECT_EQ(text->elementCount(), 1u);
    EXPECT_EQ(reader->find<RichElement>("a")->fontSize, 10);
    EXPECT_EQ(reader->find<RichElement>("a")->color, (Color3{0, 0, 0}));
    EXPECT_EQ(reader->find<RichElement>(1), reader->find<RichElement>("a"));
}

TEST_F(LayoutTest, DrawsIntoDrawNodesOnly) {
    EXPECT_FALSE(read<DrawNode>("<DrawNode><DrawLine toX='10'/></DrawNode>")->isEmpty());
    EXPECT_TRUE(read("<Node><DrawLine toX='10'/></Node>"));
}

TEST_F(LayoutTest, AGradientRunsAlongItsVector) {
    EXPECT_EQ(read<GradientLayer>("<LayerGradient vectorX='1'/>")->direction(), Vec2(1, 0));
    EXPECT_EQ(read<GradientLayer>("<LayerGradient vectorY='-1' vectorX='1'/>")->direction(), Vec2(1, -1));
}

TEST_F(LayoutTest, ASceneTakesTheDesignSizeFirst) {
    // The design size belongs to the screen and outlives the scene, so it is kept here and put
    // back at the end.
    const Size before = screen().designSize();
    Node* scene = read("<Scene physicsWorld='true' physicsDebug='Shape' resolutionPolicyEnable='true' "
                       "designWidth='800' designHeight='400' resolutionPolicy='EXACT_FIT'>"
                       "<Node name='half' sizeType='Percent' width='0.5'/></Scene>",
                       Node::create());
    EXPECT_EQ(scene->parent(), nullptr);
    EXPECT_TRUE(as<Scene>(scene)->physicsWorld());
    // Half of 800 is 400 only if the scene sets the design size before its children are measured.
    EXPECT_EQ(reader->find("half")->contentSize().width, 400);
    screen().setDesignResolution(before, ResolutionPolicy::ShowAll);
}

TEST_F(LayoutTest, ContainersKnowTheirWordsExactly) {
    // Words are matched with their capitals. With a word it doesn't know, the layout falls back on
    // Vertical or Stencil and the scroll view on None; 'True' doesn't switch clipping on.
    EXPECT_EQ(read<Layout>("<Layout type='Horizontal'/>")->kind(), Layout::Kind::Horizontal);
    EXPECT_EQ(read<Layout>("<Layout type='absolute'/>")->kind(), Layout::Kind::Vertical);
    EXPECT_TRUE(read<Layout>("<Layout enableClipping='true' clipping='Scissor'/>")->isClippingEnabled());
    EXPECT_FALSE(read<Layout>("<Layout enableClipping='True'/>")->isClippingEnabled());
    EXPECT_EQ(read<Layout>("<Layout clipping='scissor'/>")->clipping(), Layout::Clipping::Stencil);
    EXPECT_EQ(read<ScrollView>("<ScrollView direction='vertical'/>")->direction(), ScrollView::Direction::None);

    // The inner size is written before the outer one and the direction, so it must survive their
    // being set.
    auto* view = read<ScrollView>("<ScrollView innerHeight='300' innerWidth='90' width='50' height='100' "
                                  "direction='Vertical'/>");
    EXPECT_EQ(view->innerSize(), (Size{90, 300}));
    EXPECT_EQ(read<PageView>("<PageView width='50' height='50'><Node/><Layout/></PageView>")->pageCount(), 2u);
}

TEST_F(LayoutTest, InputsKeepTheirDefaultsForUnknownWords) {
    auto* field = read<TextField>("<TextField fontSize='20.5' text='abc' maxLength='2'/>");
    EXPECT_EQ(field->maxLength(), 2);
    EXPECT_EQ(read<LoadingBar>("<LoadingBar direction='Left'/>")->direction(), LoadingBar::Direction::Right);
    EXPECT_EQ(read<LoadingBar>("<LoadingBar direction='LEFT' percent='30'/>")->percent(), 30);
    EXPECT_EQ(read<Text>("<Text vAlign='Bottom' hAlign='Right' text='x'/>")->horizontalAlign(), HorizontalAlign::Right);
    EXPECT_TRUE(read<CheckBox>("<CheckBox selected='true'/>")->isSelected());
}

TEST_F(LayoutTest, ArrowKeysMoveTheFocusByName) {
    // Button 'a' asks for the focus and may have it. Button 'c' asks too but isn't focusable, and
    // asking must not make it so.
    show("<Node><Button name='a' fouseable='true' requestFouse='true' fouseRight='b'/>"
         "<Button name='b' fouseable='true' fouseLeft='a' fouseUp='nobody'/>"
         "<Button name='c' requestFouse='true'/></Node>");
    auto* a = reader->find<Widget>("a");
    auto* b = reader->find<Widget>("b");
    EXPECT_TRUE(reader->focusRequested);
    EXPECT_TRUE(a->isFocused() && a->isHighlighted());
    EXPECT_EQ(a->nextFocus(FocusDirection::Right), b);
    EXPECT_EQ(b->nextFocus(FocusDirection::Up), nullptr);
    EXPECT_FALSE(reader->find<Widget>("c")->isFocusEnabled());

    input().keyPressed(KeyCode::Right);
    input().keyReleased(KeyCode::Right);
    EXPECT_TRUE(b->isFocused());
    EXPECT_TRUE(b->isHighlighted());
    EXPECT_FALSE(a->isHighlighted());

    int clicks = 0;
    // The listener is on 'b' alone, so a single click shows that Enter went to the focused button
    // and that press and release count once.
    reader->addClickEventListener("b", [&] { ++clicks; });
    input().keyPressed(KeyCode::Enter);
    input().keyReleased(KeyCode::Enter);
    EXPECT_EQ(clicks, 1);
}
