/*
 * Checks the helpers that screens share: names and numbers put into words, the search for zones,
 * addresses on the file server, and what is set on sprites, such as avatars, backgrounds, medals
 * and animations. The plain ones run through tables of input and expected output. Those that touch
 * sprites get a fresh one in the scene, and where a picture is fetched, a rehearsal server in the
 * same test answers. The session and the settings are reached through singletons, so a test sets
 * what it needs before it calls a helper.
 */
#include "PopupTest.h"

#include "engine/ui/Widget.h"
#include "framework/FunctionFactory.h"
#include "hall/Rehearsal.h"
#include "ui/MainUtil.h"

#include <gmock/gmock.h>

using namespace engine;

// Adds to the popup fixture the two sheets whose frames the helpers look up by name, and short
// ways to the session, the settings and sprites in the scene.
class ScreenHelpers : public PopupTest {
protected:
    void SetUp() override {
        PopupTest::SetUp();
        for (const char* sheet : {"icons", "levels"})
            spriteFrames().addSheet(std::string("ui/") + sheet + ".plist");
    }
    static UserManager* session() { return UserManager::getInstance(); }
    // Goes through the same text command as a script would use, so key and value are joined by
    // blanks into one line.
    static void config(const std::string& key, const std::string& value) {
        fn::FunctionFactory::getInstance()->invoke("config", "set " + key + " " + value);
    }
    Sprite* addSprite() {
        auto* sprite = Sprite::create();
        scene->addChild(sprite);
        return sprite;
    }
    // The size with the scale in it, while contentSize() is that of the picture before scaling.
    static Size shownSize(const Node* node) { return node->boundingBox().size(); }
};

TEST_F(ScreenHelpers, FindTheirFramesFromTheSignInOn) {
    // SetUp has loaded sheets already. Without this the frames would be found even if the login
    // layout brought none.
    spriteFrames().removeAll();
    director()->runScene("layout/login.qel");
    frame();
    for (const char* frame : {"btn_close.png", "btn_block_msg.png", "icon_medal_1.png", "icon_tag_1.png",
                              "icon_level_11_nv.png", "level_1_nan.png", "title_charge.png", "exp1_01.png"})
        EXPECT_TRUE(spriteFrames().find(frame)) << frame;
}

// A type can have a code and yet no name of its own: 10 gives "mj" with the general name. A type
// without a code gives an empty prefix, so 11 leads to "layout/_zone_item.qel".
TEST_F(ScreenHelpers, NameGames) {
    constexpr int Unknown = 999;
    const struct {
        int type;
        std::string code, name;
    } cases[] = {
        {1, "ddz", "斗地主"},     {2, "ddz", "癞子斗地主"},  {3, "dzpk", "德州扑克"}, {4, "zjh", "拼三张"},
        {5, "popstar", "消星星"}, {6, "bydr", "捕鱼"},       {7, "mj", "麻将"},       {8, "mj", "二人麻将"},
        {10, "mj", "棋牌游戏"},   {11, "", "棋牌游戏"},      {20, "", "棋牌游戏"},    {21, "poker", "斗地主"},
        {26, "poker", "跑得快"},  {Unknown, "", "棋牌游戏"}, {-1, "", "棋牌游戏"},
    };
    Game fast{.type = 26, .name = "跑得快"}; // as the hall calls it
    // The name of type 26 is looked up among the games of the session, so the game has to be there
    // before the loop.
    session()->games = {&fast};
    for (const auto& [type, code, name] : cases) {
        EXPECT_EQ(MainUtil::getGameNameByType(type), code) << type;
        EXPECT_EQ(MainUtil::getGameNameCNByType(type), name) << type;
        EXPECT_EQ(MainUtil::getPreQEL(type, "zone_item.qel"), "layout/" + code + "_zone_item.qel");
    }
}

// Digits are cut off and not rounded: 1999 becomes 1千 and 9999999 becomes 999万. The two forms part
// below 10000, where byWan keeps the plain number, and from 千万 on, where it goes on counting in 万:
// 15000000 is 1千万 or 1500万. Negative numbers stay as they are. The last case does not fit into 32
// bits.
TEST_F(ScreenHelpers, ShortenNumbers) {
    const struct {
        std::int64_t number;
        std::string withUnit, byWan;
    } cases[] = {
        {-50000, "-50000", "-50000"},  {999, "999", "999"},           {1999, "1千", "1999"},
        {9999, "9千", "9999"},         {10000, "1万", "1万"},         {9999999, "999万", "999万"},
        {15000000, "1千万", "1500万"}, {250000000, "2亿", "25000万"}, {30000000000, "300亿", "3000000万"},
    };
    for (const auto& [number, withUnit, byWan] : cases) {
        EXPECT_EQ(MainUtil::formatNum(number), withUnit);
        EXPECT_EQ(MainUtil::getStringByWan(number), byWan);
    }
    // Shortens where nothing is lost: 20000 is two whole 万, while 25600 would lose 5600 and is
    // written out.
    EXPECT_EQ(MainUtil::getExactByWan(20000), "2万");
    EXPECT_EQ(MainUtil::getExactByWan(25600), "25600") << "not 2万";
    // A limit of 0 means that this side is open. With both open, or with a negative one, there is
    // no text at all.
    EXPECT_EQ(MainUtil::formatLimitScope(5000, 0), "准入 5千以上");
    EXPECT_EQ(MainUtil::formatLimitScope(0, 20000), "准入 2万以下");
    EXPECT_EQ(MainUtil::formatLimitScope(1000, 20000), "准入 1千–2万");
    EXPECT_EQ(MainUtil::formatLimitScope(0, 0), "");
    EXPECT_EQ(MainUtil::formatLimitScope(-1, 5), "");
}

TEST_F(ScreenHelpers, FindTheFirstZoneThatFits) {
    // Zones 2 and 3 share type and kind, so that the order in which they were pushed decides
    // between them.
    for (const auto& [id, type, kind] : {std::tuple{1, 1, 0}, {2, 1, -2}, {3, 1, -2}, {4, 21, -1}}) {
        Zone zone;
        zone.id = id;
        zone.gameType = type;
        zone.kind = kind;
        session()->pushZone(session()->keep(zone));
    }
    EXPECT_EQ(MainUtil::getZoneById(3)->id, 3);
    EXPECT_EQ(MainUtil::getZoneById(9), nullptr);
    EXPECT_EQ(MainUtil::getZoneByTypeMode(1, -2)->id, 2);
    // There is a zone of type 21, but its kind is -1: both have to match.
    EXPECT_EQ(MainUtil::getZoneByTypeMode(21, 0), nullptr);
    EXPECT_EQ(MainUtil::getZoneByType(1).size(), 3);
    EXPECT_TRUE(MainUtil::checkZoneExist(21));
    EXPECT_FALSE(MainUtil::checkZoneExist(3));
}

TEST_F(ScreenHelpers, WriteTheAddressesOfTheFileServer) {
    config("HOST_UPLOAD", "http://up");
    config("HOST_DNLOAD", "http://down");
    config("APPID", "3");
    // Nobody has a session id yet, so its place in the address stays empty. The folder is added
    // when one is given, as the next call without it shows.
    EXPECT_EQ(MainUtil::getUploadUrl("chat"), "http://up/FileUpload;jsessionid=?dataType=json&app=3&folder=chat");
    session()->getUser()->sessionId = "abc";
    EXPECT_EQ(MainUtil::getUploadUrl(), "http://up/FileUpload;jsessionid=abc?dataType=json&app=3");
    EXPECT_EQ(MainUtil::getDownloadThumbnailUrl("/upload/a.jpg", 200), "http://down/thumbnail/upload/a.jpg?height=200");
    EXPECT_EQ(MainUtil::getDownloadAudioUrl("game", "/upload/a.amr", 6),
              "http://down/audio/upload/a.amr?volume=6&folder=game");
}

TEST_F(ScreenHelpers, ShowPlayersByLevelUntilTheirPictureComes) {
    // The first number chooses between nv (1) and nan (2). Levels are held between 1 and 11, so 0
    // shows 1 and 30 shows 11.
    EXPECT_EQ(MainUtil::getLevelAvatarName(1, 0), "icon_level_1_nv.png");
    EXPECT_EQ(MainUtil::getLevelAvatarName(2, 30), "icon_level_11_nan.png");
    EXPECT_EQ(MainUtil::getLevelAvatarName(1, 5, "body"), "level_5_nv.png");

    hall::Rehearsal server;
    ASSERT_TRUE(server.start());
    // Four bytes for a pixel. Twice as wide as high, so that the picture differs in shape from the
    // square place for it.
    const Image picture{20, 10, std::vector<std::uint8_t>(20 * 10 * 4, 255)};
    ASSERT_TRUE(picture.save((folder() / "face.png").string()));
    server.answer("/face.png", [&](const hall::Request&) {
        return hall::Reply{200, files().readText((folder() / "face.png").string()), "image/png"};
    });
    // An avatar that begins with a slash is fetched from below this address, so it must be set
    // before showAvatar.
    director()->downloadBaseUrl = server.url();

    const struct {
        std::string avatar;
        std::string frame; // "" for a picture of its own
    } cases[] = {
        {"", "icon_level_3_nv.png"},
        {"icon_vip.png", "icon_vip.png"},
        {"no_such_frame.png", "icon_level_3_nv.png"},
        {"https://hall.example/face.png", "icon_level_3_nv.png"}, // such an avatar names a frame
        {"/face.png", ""},
    };
    for (const auto& [avatar, frame] : cases) {
        Sprite* sprite = addSprite();
        MainUtil::showAvatar(sprite, avatar, 1, 3, {90, 90}, sprite);
        // A picture that has to be fetched shows the frame of the level meanwhile, here that of
        // level 3.
        SpriteFrame* const first = spriteFrames().find(frame.empty() ? "icon_level_3_nv.png" : frame);
        EXPECT_EQ(sprite->spriteFrame(), first) << avatar;
        EXPECT_EQ(shownSize(sprite), (Size{90, 90})) << avatar;
        if (!frame.empty()) continue;
        EXPECT_TRUE(frameUntil([&] { return sprite->spriteFrame() != first; }));
        // The sprite takes on the size of the new picture and is scaled anew to fill the same
        // place: 90 / 20 = 4.5 across and 90 / 10 = 9 up.
        EXPECT_EQ(sprite->contentSize(), (Size{20, 10}));
        EXPECT_EQ(shownSize(sprite), (Size{90, 90}));
    }
}

// Goes through the sources of a background in turn: the setting, a picture in the test's folder,
// the user's choice, and a choice that has to be downloaded. The same sprite is used throughout,
// so a size or scale left from the picture before would show.
TEST_F(ScreenHelpers, CoverTheScreenWithTheBackgroundOfTheUser) {
    config("BACKGROUND", "ui/logo.png"); // of another size than the screen and the picture before
    Sprite* sprite = addSprite();
    sprite->setTexture(textures().load("bg/table.png"));
    MainUtil::setBackgroundImage(sprite);
    EXPECT_EQ(sprite->spriteFrame()->texture, textures().load("ui/logo.png"));
    // One scale serves both directions. The height is met, and what is too wide hangs over the
    // sides.
    EXPECT_GE(shownSize(sprite).width, scene->contentSize().width);
    EXPECT_NEAR(shownSize(sprite).height, scene->contentSize().height, 3) << "with a little to spare";
    EXPECT_EQ(sprite->scaleX(), sprite->scaleY()) << "it keeps its shape";

    // Whoever brings a picture of his own sees all of it that the window's shape leaves.
    Image{2668, 1500, std::vector<std::uint8_t>(2668 * 1500 * 4, 200)}.save((folder() / "own.png").string());
    // Puts the test's folder first, so that "own.png" is found by its bare name. It measures 2668
    // x 1500, twice 1334 x 750, so in a window of that shape both sides nearly fit.
    files().setSearchPaths({folder().string(), "app_resources", "main_resources"});
    config("BACKGROUND", "own.png");
    MainUtil::setBackgroundImage(sprite);
    EXPECT_NEAR(shownSize(sprite).width, scene->contentSize().width, 6);
    EXPECT_NEAR(shownSize(sprite).height, scene->contentSize().height, 6);

    // At a table the chosen light falls on the lake that it stands before, or the table keeps its own picture.
    session()->setStringForKey("cur_background", "bg/lake_dawn.jpg");
    MainUtil::setBackgroundImage(sprite);
    EXPECT_EQ(sprite->spriteFrame()->texture, textures().load("bg/lake_dawn_table.jpg"));
    // The texture expected is still the one from before: this choice brings no other picture to
    // the sprite.
    session()->setStringForKey("cur_background", "bg/main.png");
    MainUtil::setBackgroundImage(sprite);
    EXPECT_EQ(sprite->spriteFrame()->texture, textures().load("bg/lake_dawn_table.jpg"));

    // The picture of the user's choice comes when the screen has gone.
    hall::Rehearsal server;
    ASSERT_TRUE(server.start());
    server.answer("/lake.png", [&](const hall::Request&) { return hall::Reply{200, files().readText("ui/logo.png")}; });
    session()->setStringForKey("cur_background", server.url() + "/lake.png");
    // A weak reference tells whether the sprite is gone without keeping it alive. The download
    // must not keep it either, or the check after the next frame fails.
    const Weak<Sprite> gone = sprite;
    MainUtil::setBackgroundImage(sprite);
    // The director knows the sprite as a target while the picture is on its way.
    EXPECT_TRUE(director()->isValidTarget(sprite));
    sprite->removeFromParent();
    frame();
    EXPECT_FALSE(gone);
    EXPECT_TRUE(frameUntil([&] { return !server.requests("/lake.png").empty(); }));
    // Time for the reply to arrive when its sprite no longer exists. Nothing may be set on it
    // then.
    pass(0.2);
    config("BACKGROUND", "");
}

TEST_F(ScreenHelpers, StandMedalsInARow) {
    auto* avatar = addSprite();
    avatar->setPosition(200, 200);
    rapidjson::Document user;
    // Four entries, of which two draw something: 1 and 3 have frames, 99 has none, and "x" is no
    // number.
    user.Parse(R"({"S":[1,99,"x",3]})");
    MainUtil::showUserMedals(avatar, user);
    // The background, the avatar and two medals, which is why the first medal is child 2.
    ASSERT_EQ(scene->childCount(), 4);
    const Node* first = scene->children()[2];
    EXPECT_EQ(first->position(), Vec2(155, 155));
    // Places are 42 * 0.8 = 33.6 apart. The medal 3 stands at 155 + 67.2 = 222.2, the third place:
    // 99 keeps the second one empty, and "x" takes none.
    EXPECT_NEAR(popup()->position().x, 155 + 2 * 42 * 0.8f, 0.01f) << "no frame: the place stays empty";
    // Without the key "S" nothing is added, and the medals already there stay.
    MainUtil::showUserMedals(avatar, rapidjson::Document(rapidjson::kObjectType));
    EXPECT_EQ(scene->childCount(), 4);
}

// The hundreds choose the kind, and the last two digits the frame: -105 is exp5 and 123 is anim23.
// The layout keeps the whole number with its sign, except that red packets share one, so -350
// plays redpack-301.
TEST_F(ScreenHelpers, KnowTheKindOfAnAnimationByItsNumber) {
    const struct {
        int id;
        std::string frame, layout;
    } cases[] = {
        {-105, "exp5_01.png", "anim/exp-105.qel"},
        {-100, "exp0_01.png", "anim/exp-100.qel"},
        {-200, "prop0_01.png", "anim/prop-200.qel"},
        {-299, "prop99_01.png", "anim/prop-299.qel"},
        {-350, "redpack1_01.png", "anim/redpack-301.qel"},
        {-400, "anim0_01.png", "anim/anim-400.qel"},
        {7, "anim7_01.png", "anim/anim7.qel"},
        {123, "anim23_01.png", "anim/anim123.qel"},
    };
    for (const auto& [id, frame, layout] : cases) {
        EXPECT_EQ(MainUtil::getAnimFrame0(id), frame);
        EXPECT_EQ(MainUtil::getAnimUrl(id), layout);
    }
}

// Every emote, item and red packet of the sheet plays, and has a picture for lists.
TEST_F(ScreenHelpers, PlayEveryAnimation) {
    spriteFrames().addSheet("ui/emotes.plist");
    // From the lower number up to the higher, both included. All are negative, so -112 comes
    // first.
    for (const auto& [first, last] : {std::pair{-4, -1}, {-112, -101}, {-206, -201}, {-301, -301}})
        for (int id = first; id <= last; ++id) {
            Sprite* sprite = addSprite();
            sprite->setVisible(false);
            MainUtil::playFrameAnimation(sprite, id);
            EXPECT_TRUE(sprite->isVisible());
            // Forty looks at 0.1 seconds each. The first one comes before any frame has passed, so
            // what the sprite holds right after the start counts among the four as well.
            std::set<SpriteFrame*> seen;
            for (int i = 0; i < 40; ++i) {
                seen.insert(sprite->spriteFrame());
                frame(0.1f);
            }
            EXPECT_EQ(seen.size(), 4) << id;
            // A name that is a number leads to the first frame of that animation; another name
            // comes back unchanged, as the check after the loops shows.
            EXPECT_EQ(MainUtil::getImageNameByNum(std::to_string(id)), MainUtil::getAnimFrame0(id));
            sprite->removeFromParent();
        }
    EXPECT_EQ(MainUtil::getImageNameByNum("face.png"), "face.png");
}

TEST_F(ScreenHelpers, PlayOneAnimationAtATimeOnASprite) {
    Sprite* sprite = addSprite();
    MainUtil::playFrameAnimation(sprite, -101);
    frame(0.1f);
    MainUtil::playFrameAnimation(sprite, -102);
    // Filled after the second start. Had the first animation gone on beside it, its frames would
    // be counted too and there would be more than four.
    std::set<SpriteFrame*> seen;
    for (int i = 0; i < 40; ++i) {
        frame(0.1f);
        seen.insert(sprite->spriteFrame());
    }
    EXPECT_EQ(seen.size(), 4) << "those of the second one";
    // An unknown number ends the animation that ran before: the frame is noted after the call and
    // still stands there twenty frames later.
    MainUtil::playFrameAnimation(sprite, -777); // nobody drew it
    SpriteFrame* const last = sprite->spriteFrame();
    frames(20);
    EXPECT_EQ(sprite->spriteFrame(), last);
}
