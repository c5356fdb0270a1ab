// Widgets. Their touch, text and scroll handlers come from controllers and event handlers; here only the keyboard focus
// is wired up.
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/LoadingBar.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/WebView.h"
#include "framework/layout/ElementAttributes.h"

using namespace engine;

namespace qel {

namespace {

// Hands the picture that the value names to the widget by `set`, or to one of its parts.
template <auto set, class T>
void picture(T& widget, const tinyxml2::XMLAttribute& value) {
    (widget.*set)(getTextureName(value.Value()), sourceOf(value.Value()));
}
template <auto part, class T>
void partPicture(T& widget, const tinyxml2::XMLAttribute& value) {
    widget.setPicture(part, getTextureName(value.Value()), sourceOf(value.Value()));
}

} // namespace

// --- Containers

Object* QELReader::parseLayout(Object* parent, Element element) {
    static const AttributeTable<Layout> own{
        {"type",
         [](auto& layout, auto& value) {
             const std::string_view kind = value.Value();
             layout.setKind(kind == "Absolute"     ? Layout::Kind::Absolute
                            : kind == "Horizontal" ? Layout::Kind::Horizontal
                                                   : Layout::Kind::Vertical);
         }},
        {"clipping",
         [](auto& layout, auto& value) {
             const bool scissor = std::string_view(value.Value()) == "Scissor";
             layout.setClipping(scissor ? Layout::Clipping::Scissor : Layout::Clipping::Stencil);
         }},
        {"enableClipping",
         [](auto& layout, auto& value) { layout.setClippingEnabled(std::string_view(value.Value()) == "true"); }},
        {"fouse", [](auto& layout, auto&) { layout.setFocusEnabled(true); }},
    };
    return readNode(this, parent, Layout::create(), element, own);
}

namespace {

const AttributeTable<ScrollView>& scrollAttributes() {
    static const AttributeTable<ScrollView> own{
        {"direction",
         [](auto& view, auto& value) {
             const std::string_view direction = value.Value();
             view.setDirection(direction == "Vertical"     ? ScrollView::Direction::Vertical
                               : direction == "Horizontal" ? ScrollView::Direction::Horizontal
                               : direction == "Both"       ? ScrollView::Direction::Both
                                                           : ScrollView::Direction::None);
         }},
        {"bounce", [](auto& view, auto& value) { view.setBounceEnabled(value.BoolValue()); }},
        {"scrollBarEnabled", [](auto& view, auto& value) { view.setScrollBarEnabled(value.BoolValue()); }},
    };
    return own;
}

// After the view has its own size, so that the inner one can be compared with it.
void setInnerSize(ScrollView* view, QELReader::Element element) {
    if (element.Attribute("innerWidth") || element.Attribute("innerHeight"))
        view->setInnerSize({element.FloatAttribute("innerWidth"), element.FloatAttribute("innerHeight")});
}

} // namespace

Object* QELReader::parseScrollView(Object* parent, Element element) {
    ScrollView* view = ScrollView::create();
    readNode(this, parent, view, element, scrollAttributes());
    setInnerSize(view, element);
    return view;
}

Object* QELReader::parseListView(Object* parent, Element element) {
    ListView* view = ListView::create();
    readNode<ScrollView>(this, parent, view, element, scrollAttributes());
    setInnerSize(view, element);
    return view;
}

Object* QELReader::parsePageView(Object* parent, Element element) {
    return readNode(this, parent, PageView::create(), element);
}

// --- Buttons and check boxes

namespace {

// Puts the focus of arrow keys on the button, and tells it which neighbours they lead to. Names are looked up when the
// focus moves, so a neighbour may stand anywhere in the layout.
void enableFocus(QELReader* reader, Button* button, QELReader::Element element) {
    reader->focusRequested = true;
    button->setNextFocus([reader = Weak(reader), left = textOf(element, "fouseLeft"),
                          right = textOf(element, "fouseRight"), up = textOf(element, "fouseUp"),
                          down = textOf(element, "fouseDown")](FocusDirection direction) -> Widget* {
        if (!reader) return nullptr;
        switch (direction) {
        case FocusDirection::Left:
            return reader->find<Widget>(left);
        case FocusDirection::Right:
            return reader->find<Widget>(right);
        case FocusDirection::Up:
            return reader->find<Widget>(up);
        case FocusDirection::Down:
            return reader->find<Widget>(down);
        }
        return nullptr;
    });
    button->setFocusEnabled(true);
    Widget::setDirectionalNavigation(true);
    Widget::addFocusListener(button, [](Widget* lost, Widget* gained) {
        if (lost) lost->setHighlighted(false);
        if (gained) gained->setHighlighted(true);
    });
    if (element.BoolAttribute("requestFouse")) button->requestFocus();
}

} // namespace

Object* QELReader::parseButton(Object* parent, Element element) {
    static const AttributeTable<Button> own{
        {"textureNormal", picture<&Button::setNormalPicture>},
        {"texturePressed", picture<&Button::setPressedPicture>},
        {"textureDisabled", picture<&Button::setDisabledPicture>},
        {"fontName", [](auto& button, auto& value) { button.setTitleFontName(value.Value()); }},
        {"fontSize", [](auto& button, auto& value) { button.setTitleFontSize(float(value.IntValue())); }},
        {"textColor", [](auto& button, auto& value) { button.setTitleColor(getColor3B(value.Value())); }},
        {"text", [](auto& button, auto& value) { button.setTitle(value.Value()); }},
        {"nineSlice", [](auto& button, auto& value) { button.setNineSlice(value.BoolValue()); }},
    };
    Button* button = Button::create();
    applyAttributes(this, parent, button, element, own);
    if (element.BoolAttribute("fouseable")) enableFocus(this, button, element);
    addChildNode(parent, button, element);
    return button;
}

Object* QELReader::parseCheckBox(Object* parent, Element element) {
    static const AttributeTable<CheckBox> own{
        {"textureBackGround", partPicture<CheckBox::Part::Background>},
        {"textureBackGroundSelected", partPicture<CheckBox::Part::BackgroundPressed>},
        {"textureBackGroundDisabled", partPicture<CheckBox::Part::BackgroundDisabled>},
        {"textureFrontCross", partPicture<CheckBox::Part::Mark>},
        {"textureFrontCrossDisabled", partPicture<CheckBox::Part::MarkDisabled>},
        {"selected", [](auto& box, auto& value) { box.setSelected(value.BoolValue()); }},
    };
    return readNode(this, parent, CheckBox::create(), element, own);
}

// --- Pictures and values

Object* QELReader::parseImageView(Object* parent, Element element) {
    static const AttributeTable<ImageView> own{
        {"texture", picture<&ImageView::setPicture>},
    };
    return readNode(this, parent, ImageView::create(), element, own);
}

Object* QELReader::parseLoadingBar(Object* parent, Element element) {
    static const AttributeTable<LoadingBar> own{
        {"texture", picture<&LoadingBar::setPicture>},
        {"percent", [](auto& bar, auto& value) { bar.setPercent(value.FloatValue()); }},
        {"direction",
         [](auto& bar, auto& value) {
             const bool left = std::string_view(value.Value()) == "LEFT";
             bar.setDirection(left ? LoadingBar::Direction::Left : LoadingBar::Direction::Right);
         }},
    };
    return readNode(this, parent, LoadingBar::create(), element, own);
}

Object* QELReader::parseSlider(Object* parent, Element element) {
    static const AttributeTable<Slider> own{
        {"barTexture", partPicture<Slider::Part::Bar>},
        {"ballTextureNormal", partPicture<Slider::Part::Ball>},
        {"ballTexturePressed", partPicture<Slider::Part::BallPressed>},
        {"ballTextureDisabled", partPicture<Slider::Part::BallDisabled>},
    };
    return readNode(this, parent, Slider::create(), element, own);
}

Object* QELReader::parseWebView(Object* parent, Element element) {
    static const AttributeTable<WebView> own{
        {"url", [](auto& view, auto& value) { view.load(value.Value()); }},
        {"scalesPageToFit", [](auto& view, auto& value) { view.setScalesPageToFit(value.BoolValue()); }},
    };
    WebView* view = WebView::create();
    applyAttributes(this, parent, view, element, own, &QELReader::parseLayerAttribute);
    if (auto* parentNode = as<Node>(parent)) parentNode->addChild(view);
    return view;
}

// --- Texts

Object* QELReader::parseText(Object* parent, Element element) {
    static const AttributeTable<Text> own{
        {"fontName", [](auto& text, auto& value) { text.setFontName(value.Value()); }},
        {"fontSize", [](auto& text, auto& value) { text.setFontSize(float(value.IntValue())); }},
        {"text", [](auto& text, auto& value) { text.setText(value.Value()); }},
        {"hAlign",
         [](auto& text, auto& value) {
             static const std::unordered_map<std::string_view, HorizontalAlign> Aligns{
                 {"Left", HorizontalAlign::Left},
                 {"Center", HorizontalAlign::Center},
                 {"Right", HorizontalAlign::Right}};
             if (const auto align = Aligns.find(value.Value()); align != Aligns.end())
                 text.setAlign(align->second, text.verticalAlign());
         }},
        {"vAlign",
         [](auto& text, auto& value) {
             static const std::unordered_map<std::string_view, VerticalAlign> Aligns{
                 {"Top", VerticalAlign::Top}, {"Center", VerticalAlign::Center}, {"Bottom", VerticalAlign::Bottom}};
             if (const auto align = Aligns.find(value.Value()); align != Aligns.end())
                 text.setAlign(text.horizontalAlign(), align->second);
         }},
    };
    return readNode(this, parent, Text::create({}, getFontName()), element, own);
}

Object* QELReader::parseTextBMFont(Object* parent, Element element) {
    static const AttributeTable<BitmapFontText> own{
        {"src", [](auto& text, auto& value) { text.setFontFile(value.Value()); }},
        {"text", [](auto& text, auto& value) { text.setText(value.Value()); }},
    };
    return readNode(this, parent, BitmapFontText::create(), element, own);
}

Object* QELReader::parseTextAtlas(Object* parent, Element element) {
    if (!hasAttributes(element, {"text", "texture", "firstChar"})) return nullptr;
    CharacterMapText* text = CharacterMapText::create();
    text->setCharacterMap(element.Attribute("text"), element.Attribute("texture"), element.IntAttribute("charWidth"),
                          element.IntAttribute("charHeight"),
                          static_cast<unsigned char>(*element.Attribute("firstChar")));
    return readNode(this, parent, text, element);
}

// --- Text input

Object* QELReader::parseTextField(Object* parent, Element element) {
    static const AttributeTable<TextField> own{
        {"pattern", [](auto& field, auto& value) { field.setPassword(field.isPassword(), value.Value()); }},
        {"fontName", [](auto& field, auto& value) { field.setFontName(value.Value()); }},
        {"fontSize", [](auto& field, auto& value) { field.setFontSize(float(value.IntValue())); }},
        {"text", [](auto& field, auto& value) { field.setText(value.Value()); }},
        {"maxLength", [](auto& field, auto& value) { field.setMaxLength(value.IntValue()); }},
    };
    return readNode(this, parent, TextField::create(), element, own);
}

Object* QELReader::parseEditBox(Object* parent, Element element) {
    using Mode = EditBox::InputMode;
    static const std::unordered_map<std::string_view, Mode> Modes{
        {"ANY", Mode::Any},
        {"EMAIL_ADDRESS", Mode::EmailAddress},
        {"NUMERIC", Mode::Numeric},
        {"URL", Mode::Url},
        {"PHONE_NUMBER", Mode::PhoneNumber},
        {"DECIMAL", Mode::Decimal},
        {"SINGLE_LINE", Mode::SingleLine},
    };
    using Key = EditBox::ReturnKey;
    static const std::unordered_map<std::string_view, Key> Keys{
        {"DONE", Key::Done}, {"SEND", Key::Send}, {"SEARCH", Key::Search}, {"GO", Key::Go}};
    static const AttributeTable<EditBox> own{
        {"fontName", [](auto& box, auto& value) { box.setFontName(value.Value()); }},
        {"fontSize", [](auto& box, auto& value) { box.setFontSize(float(value.IntValue())); }},
        {"fontColor", [](auto& box, auto& value) { box.setFontColor(getColor3B(value.Value())); }},
        {"text", [](auto& box, auto& value) { box.setText(value.Value()); }},
        {"placeHolder", [](auto& box, auto& value) { box.setPlaceHolder(value.Value()); }},
        {"placeHolderColor", [](auto& box, auto& value) { box.setPlaceHolderColor(getColor3B(value.Value())); }},
        {"maxLength", [](auto& box, auto& value) { box.setMaxLength(value.IntValue()); }},
        {"inputMode",
         [](auto& box, auto& value) {
             if (const auto mode = Modes.find(value.Value()); mode != Modes.end()) box.setInputMode(mode->second);
         }},
        {"returnType",
         [](auto& box, auto& value) {
             const auto key = Keys.find(value.Value());
             box.setReturnKey(key == Keys.end() ? Key::Default : key->second);
         }},
    };
    if (!hasAttributes(element, {"bgTexture"})) return nullptr;
    const std::string background = element.Attribute("bgTexture");
    SpriteFrame* frame = spriteFrames().find(getTextureName(background));
    if (!frame) engine::log("can't find sprite %s", background.c_str());
    const Size size{float(element.IntAttribute("width")), float(element.IntAttribute("height"))};
    return readNode(this, parent, EditBox::create(size, frame), element, own);
}

// --- Names that layouts carry and that build nothing

Object* QELReader::parseUI(Object*, Element) { return nullptr; }
Object* QELReader::parseArmature(Object*, Element) { return nullptr; }

} // namespace qel
