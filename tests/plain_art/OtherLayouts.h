// A few layouts as somebody else writes them: the names are those that the client asks for, and nothing else is as in
// ours. What is small there is small, and what stands somewhere stays there.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>

namespace plain_art {

struct OtherLayout {
    // The file's name without folder and ending: "table_bar" becomes layout/table_bar.qel.
    const char* name;
    // The whole markup, written out as it stands, including the line break that most raw strings
    // begin with.
    const char* text;
};

// Names and component names must stay as the client knows them, while sizes and places are free
// unless a test counts with them. Those that do count are the list's height of 420 and the row's
// height of 64 in the room layouts, and shareimage at (90, 100) with its sprite at (-5, 7) in the
// posts. The button of 20 by 20 with its scale is deliberately unlike the square of 150 that the
// client has to make of it.
constexpr OtherLayout OtherLayouts[] = {
    // --- Tables
    {"table_bar", R"(
<Node sizeType="VisiblePercent" width="1" height="1">
    <Button name="quitBtn" width="60" height="60" positionX="40" positionY="700"/>
    <Button name="helpBtn" width="60" height="60" positionX="120" positionY="700"/>
    <Button name="langBtn" width="60" height="60" positionX="200" positionY="700"/>
    <Button name="optionBtn" width="60" height="60" positionX="1200" positionY="700"/>
    <Button name="chatBtn" width="60" height="60" positionX="700" positionY="700"/>
    <Node name="langNode" positionX="230" positionY="410"/>
</Node>)"},
    {"poker_language", R"(<Node><Label name="dialect" text="四川话"/></Node>)"},
    {"poker_rule_1", R"(
<Node>
    <Layout name="image" width="700" height="400"/>
    <Label name="desc" text="" fontSize="30" positionX="350" positionY="370"/>
    <Button name="detailBtn" width="120" height="60" positionX="350" positionY="40"/>
    <Button name="close" width="60" height="60" positionX="670" positionY="370"/>
</Node>)"},

    // --- Posts
    {"socialsharelist", R"(
<Node name="popup" width="1334" height="750">
    <Component name="SocialShareListController"/>
    <Node name="dialog"/>
    <Label name="curSessionName" text="聊天"/>
    <ListView name="shareslist" direction="Vertical" width="300" height="500" positionX="20" positionY="100"/>
    <ListView name="sharesInfoList" direction="Vertical" width="810" height="440" positionX="400" positionY="200"/>
</Node>)"},
    {"socialsharelist_item1", R"(
<Node width="810" height="300">
    <Node name="node">
        <Label name="content" text="" fontSize="26" width="760" anchorPointX="0" anchorPointY="1" positionX="20" positionY="210"/>
        <Node name="shareimage" positionX="90" positionY="100"/>
        <Node name="zanbg"><Label name="zanName" text="" positionX="300" positionY="15"/></Node>
    </Node>
</Node>)"},
    {"socialshareimage", R"(
<Node>
    <Sprite name="sprite" src="ui/icons.plist/icon_image_index.png" positionX="-5" positionY="7"/>
    <Button name="bt" width="20" height="20" scaleX="3"/>
</Node>)"},

    // --- Rooms
    {"roomcreate", R"(
<Node name="popup" width="1334" height="750">
    <Component name="RoomCreateController"/>
    <ScrollView name="gameList" direction="Vertical" width="190" height="420" positionX="60" positionY="120"/>
    <Label name="descLabel" text=""/>
    <ScrollView name="scrollView" direction="Vertical" width="900" height="442" positionX="300" positionY="120">
        <Node name="contentNode"/>
    </ScrollView>
    <Button name="create" width="200" height="80" positionX="700" positionY="60"/>
</Node>)"},
    {"roomcreategame_item", R"(
<Node width="190" height="64">
    <Button name="btn" width="190" height="60" positionX="95" positionY="32"/>
    <Sprite name="title" src="ui/titles.plist/title_game_type_1.png" positionX="95" positionY="32"/>
</Node>)"},
};

// In the place of ours, in the folder that the client looks into first.
inline void useOtherLayouts(const std::filesystem::path& folder) {
    // The streams below create files but no folders, so the folder has to be there first. It does
    // no harm if it exists already.
    std::filesystem::create_directories(folder / "layout");
    // Each stream is a temporary that is closed at the end of its statement, so all the files are
    // complete when the function returns. A file of the same name is overwritten.
    for (const OtherLayout& layout : OtherLayouts)
        std::ofstream(folder / "layout" / (std::string(layout.name) + ".qel")) << layout.text;
}

} // namespace plain_art
