#include "framework/layout/QELReader.h"

#include "engine/core/Log.h"
#include "engine/scene/Input.h"
#include "engine/store/Files.h"
#include "engine/ui/Layout.h"
#include "framework/QELComponent.h"
#include "framework/QELEventHandler.h"
#include "framework/layout/CleanUpNode.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <ranges>
#include <tinyxml2.h>
#include <utility>

using namespace engine;

namespace qel {

namespace {

std::string& fontName() {
    static std::string name = "arial";
    return name;
}

// Marks a file as being read, so that one which includes itself ends there instead of never.
class ReadingOf {
public:
    explicit ReadingOf(const std::string& file) { files().push_back(file); }
    ~ReadingOf() { files().pop_back(); }
    static bool isUnderWay(const std::string& file) { return std::ranges::find(files(), file) != files().end(); }

    static std::vector<std::string>& files() {
        static std::vector<std::string> files;
        return files;
    }
};

// What the including element says beside its "src" stands in the place of what the root says itself.
void overrideAttributes(tinyxml2::XMLElement& root, QELReader::Element include) {
    for (const auto* attribute = include.FirstAttribute(); attribute; attribute = attribute->Next())
        if (std::string_view(attribute->Name()) != "src") root.SetAttribute(attribute->Name(), attribute->Value());
}

// Keeps the return key, which presses the focused widget, from whatever lies below the layout.
void addFocusKeys(Node* root) {
    KeyListener listener;
    listener.onPressed = [](KeyEvent& event) {
        engine::log("onKeyPressed %d", int(event.key));
        if (event.key == KeyCode::Enter) event.stop();
    };
    listener.onReleased = [](KeyEvent& event) {
        if (event.key != KeyCode::Enter) return;
        engine::log("foused widget %p", static_cast<void*>(Widget::focused()));
        event.stop();
    };
    input().addListener(root, std::move(listener));
}

// The byte that two hexadecimal digits make, as far as they are some.
int byteAt(std::string_view text, std::size_t index) {
    int value = 0;
    std::from_chars(text.data() + index, text.data() + index + 2, value, 16);
    return value;
}

const std::string NoText;
const std::vector<std::string> NoList;

} // namespace

QELReader::QELReader()
    : animationManager(QELAnimationManager::create()) {}

QELReader::~QELReader() = default;

Object* QELReader::read(Object* parent, const std::string& file) {
    Object* root = load(parent, file);
    if (auto* node = as<Node>(root)) {
        CleanUpNode* cleanUp = CleanUpNode::create(this);
        Layout::markFixed(cleanUp, true);
        node->addChild(cleanUp, std::numeric_limits<int>::max());
    }
    return root;
}

QELReader* QELReader::of(const Node* root) {
    if (root)
        for (const auto& child : std::views::reverse(root->children()))
            if (const auto* last = as<CleanUpNode>(child.get())) return last->reader();
    return nullptr;
}

Object* QELReader::load(Object* parent, const std::string& file, const tinyxml2::XMLElement* include) {
    if (ReadingOf::isUnderWay(file)) {
        engine::log("%s includes itself", file.c_str());
        return nullptr;
    }
    const std::string text = files().readText(file);
    if (text.empty()) {
        engine::log("can't find qel file %s ", file.c_str());
        return nullptr;
    }
    tinyxml2::XMLDocument document;
    if (document.Parse(text.data(), text.size()) != tinyxml2::XML_SUCCESS)
        engine::log("%s: %s", file.c_str(), document.ErrorStr());
    auto* element = document.RootElement();
    if (!element) return nullptr;
    if (include) overrideAttributes(*element, *include);

    const ReadingOf reading(file);
    Object* root = parse(parent, *element);
    if (auto* node = as<Node>(root); node && focusRequested) addFocusKeys(node);
    return root;
}

void QELReader::loadTexts(const std::string& file) {
    auto around = std::exchange(ReadingOf::files(), {});
    load(nullptr, file);
    ReadingOf::files() = std::move(around);
}

const std::string& QELReader::getProperty(const std::string& key) const {
    const auto entry = properties.find(key);
    return entry == properties.end() ? NoText : entry->second;
}

const std::vector<std::string>& QELReader::getList(const std::string& name) const {
    const auto entry = lists.find(name);
    return entry == lists.end() ? NoList : entry->second;
}

const std::string& QELReader::getFontName() { return fontName(); }
void QELReader::setFontName(const std::string& name) { fontName() = name; }

Color3 QELReader::getColor3B(std::string_view text) {
    const Color4 color = getColor4B(text);
    return {color.r, color.g, color.b};
}

Color4 QELReader::getColor4B(std::string_view text) {
    if (text.size() != 7 && text.size() != 9) return {};
    const std::size_t red = text.size() - 6;
    return {byteAt(text, red), byteAt(text, red + 2), byteAt(text, red + 4), red == 3 ? byteAt(text, 1) : 255};
}

ColorF QELReader::getColor4F(std::string_view text) { return ColorF(getColor4B(text)); }

} // namespace qel
