/*
 * Shows a web page as a sprite and passes touches, the wheel and typed text on to it. load()
 * checks an address against the trusted places: one below them goes to the page, which open()
 * creates at the first need; the rest ends in leadAway() and finish(). The page answers through
 * the callbacks set in open(), which hold weak references, so an answer that outlives the view
 * does nothing. finish() is where isLoading_ ends and the ways back and forward are set. The scene
 * counts in design units from the bottom, the page in pixels from the top; toPage() and
 * pagePixels() translate.
 */
#include "engine/ui/WebView.h"

#include "engine/core/Loop.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Screen.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <utility>

namespace engine {

namespace {

constexpr float Margin = 24;
constexpr Color3 Paper{250, 249, 245};
constexpr Color3 Ink{110, 105, 95};

// Shared by all views and made on the first call. The reference lets setTrustedPlaces() change the
// list in place.
std::vector<std::string>& trustedPlaces() {
    static std::vector<std::string> places;
    return places;
}

// A file of the program as an address. Blanks and the like are written as the page's engine writes them.
std::string asAddress(const std::string& text) {
    if (!text.starts_with('/')) return text.starts_with("www.") ? "http://" + text : text;
    std::string address = "file://";
    for (const char character : std::filesystem::path(text).lexically_normal().string()) {
        const bool isPlain = std::isalnum(static_cast<unsigned char>(character)) ||
                             std::string_view("/-_.~").find(character) != std::string_view::npos;
        char code[4];
        // Without the cast a negative char would widen to something like FFFFFFC3, and the buffer,
        // which holds "%", two digits and the closing zero, would cut it to "%FF".
        std::snprintf(code, sizeof code, "%%%02X", static_cast<unsigned char>(character));
        address += isPlain ? std::string(1, character) : std::string(code);
    }
    return address;
}

bool isPlain(const Image& picture) {
    // Pixels are compared as groups of four bytes, each with the first one. A picture without
    // pixels counts as plain, and the first is then never read.
    const auto* first = reinterpret_cast<const std::array<std::uint8_t, 4>*>(picture.pixels.data());
    return std::all_of(first, first + picture.pixels.size() / 4, [&](const auto& pixel) { return pixel == *first; });
}

} // namespace

void WebView::setTrustedPlaces(const std::vector<std::string>& places) {
    trustedPlaces().clear();
    for (const std::string& place : places)
        if (!place.empty())
            trustedPlaces().push_back(asAddress(place.ends_with('/') ? place.substr(0, place.size() - 1) : place));
}

WebView::WebView()
    : picture_(Sprite::create())
    , label_(Label::create({}, {}, 22)) {
    label_->setColor(Ink);
    label_->setAlign(HorizontalAlign::Center, VerticalAlign::Center);
    addPart(label_, 1);
    picture_->setAnchorPoint({0, 0});
    // isSeen() reads this visibility, so the sprite has to stay hidden until showPicture() has
    // something to show.
    picture_->setVisible(false);
    addPart(picture_, 2);
    setTouchEnabled(true);
}

// Takes the text target back from the input, which would otherwise go on sending keys to a view
// that is gone.
WebView::~WebView() { takeText(false); }

void WebView::trust(const std::string& place) { places_.push_back(asAddress(place)); }

// --- Loading

std::vector<std::string> WebView::allPlaces() const {
    // A copy, so that this view's own places do not get into the shared list.
    std::vector<std::string> places = trustedPlaces();
    places.insert(places.end(), places_.begin(), places_.end());
    return places;
}

// False when no engine is installed.
bool WebView::open() {
    if (page_) return true;
    web::Engine* engine = web::pages();
    if (!engine) return false;
    // Remembered so that fitPage() can tell later whether the page still has the right size. The
    // places, the failure text and the scaling are handed over here once; later changes to them do
    // not reach a page that is open.
    pageSize_ = pagePixels();
    const Weak<WebView> self(this);
    page_ = engine->open(
        {int(pageSize_.width), int(pageSize_.height), screen().scaleX(), scalesPageToFit_, allPlaces(), failureText_},
        {.onPicture =
             [self](const Image& picture) {
                 if (self) self->showPicture(picture);
             },
         .onFinished =
             [self](const std::string& address, bool back, bool forward) {
                 if (self) self->finish(address, back, forward);
             },
         .onForeign =
             [self](const std::string& address) {
                 if (self) self->leadAway(address);
             },
         .onTyping =
             [self](bool isTyping) {
                 if (self) self->takeText(isTyping);
             },
         .onChoice =
             [self](const std::vector<std::string>& choices, int chosen) {
                 if (self) self->offer(choices, chosen);
             }});
    return true;
}

void WebView::load(const std::string& text) {
    if (text.empty()) return;
    address_ = text;
    isLoading_ = true;
    const std::string address = asAddress(text);
    // The order matters: an address outside the places never gets as far as open(), so it does not
    // load the engine. On success the page reports the end itself, through onFinished.
    if (web::isBelow(allPlaces(), address) && open()) return page_->load(address);
    // An earlier load that is still under way must not report its end after this one and put its
    // own address into address_.
    if (page_) page_->stop();
    // What is posted from a posted task runs in the next frame, whatever step of this one we are in.
    post([self = Weak<WebView>(this), text] {
        post([self, text] {
            // The view is tested twice because the handler called by leadAway() may let go of it.
            // The ways back and forward are passed on unchanged, since the page has not moved.
            if (self) self->leadAway(text);
            if (self) self->finish(text, self->canGoBack_, self->canGoForward_);
        });
    });
}

void WebView::reload() {
    if (!page_) return;
    isLoading_ = true;
    page_->reload();
}

void WebView::goBack() {
    // Needs no test of page_: the flag starts as false and becomes true only when an open page
    // reports it, and the page is kept as long as the view.
    if (!canGoBack_) return;
    isLoading_ = true;
    page_->goBack();
}

void WebView::goForward() {
    if (!canGoForward_) return;
    isLoading_ = true;
    page_->goForward();
}

void WebView::finish(const std::string& address, bool canGoBack, bool canGoForward) {
    address_ = address;
    isLoading_ = false;
    canGoBack_ = canGoBack;
    canGoForward_ = canGoForward;
    // Calls a copy, so a handler that sets another one does not destroy itself while it runs. It
    // comes last, when the state is already up to date for a handler that asks or loads again.
    if (const Handler handler = onFinished_) handler(this, address);
}

void WebView::leadAway(const std::string& address) {
    if (const Handler handler = onForeign_) return handler(this, address);
    // With no handler and no page the address itself is shown, so that the view does not stay
    // blank.
    if (!page_) label_->setText(address);
}

// --- The picture

Size WebView::pagePixels() const {
    const Size size = contentSize();
    // Never less than one pixel, even for a view without a size. A width of 300.4 at a scale of
    // 1.5 gives 450.6 and is rounded to 451.
    return {std::max(1.f, std::round(size.width * screen().scaleX())),
            std::max(1.f, std::round(size.height * screen().scaleY()))};
}

void WebView::showPicture(const Image& picture) {
    if (!isSeen() && isPlain(picture)) return; // a page that has not drawn anything yet must not dazzle
    // Pictures of the same size are written into the existing texture. Another size needs a new
    // one, and the sprite has to be scaled again because its scale depends on the size of the
    // texture.
    if (texture_ && texture_->pixelWidth() == picture.width && texture_->pixelHeight() == picture.height) {
        texture_->update(0, 0, picture);
    } else {
        texture_ = Texture::create(picture);
        picture_->setTexture(texture_);
        picture_->scaleToSize(contentSize());
    }
    picture_->setVisible(true);
}

void WebView::onSizeChanged() {
    // Leaves the margin free on both sides: a view 400 wide gives the text 352. The lower bound
    // keeps the width positive in a view narrower than the two margins.
    label_->setBox({std::max(1.f, contentSize().width - 2 * Margin), 0});
    label_->setAnchorPoint({0.5f, 0.5f});
    label_->setPosition(Vec2(contentSize()) / 2);
    if (picture_->isVisible()) picture_->scaleToSize(contentSize());
    fitPage();
}

void WebView::fitPage() {
    // Compares whole pixels with what the page was last told, so calling this for every frame
    // costs no resize while nothing has changed.
    if (!page_ || pageSize_ == pagePixels()) return;
    pageSize_ = pagePixels();
    page_->resize(int(pageSize_.width), int(pageSize_.height), screen().scaleX());
}

void WebView::visit(Renderer& renderer) {
    fitPage(); // the window may have changed
    Widget::visit(renderer);
}

void WebView::draw(Renderer& renderer) {
    renderer.rectangle(worldTransform(), Rect({}, contentSize()), Color4(Paper, displayedOpacity()));
}

// --- Fingers, the wheel and the keyboard

Vec2 WebView::toPage(Vec2 world) const {
    const Vec2 place = toNodeSpace(world);
    // Turns the vertical axis over: in a view 600 high at a scale of 2, a point at height 500 lies
    // 100 below the top and becomes pixel 200.
    return {place.x * screen().scaleX(), (contentSize().height - place.y) * screen().scaleY()};
}

void WebView::touchPage(web::TouchStep step, const Touch& touch) {
    const Vec2 place = toPage(touch.location);
    if (page_) page_->touch(step, touch.id, int(place.x), int(place.y));
}

bool WebView::onTouchBegan(const Touch& touch) {
    // While a list is open, a touch on the view itself closes it without a choice. Returning false
    // makes claim() let go of the finger, so the page hears nothing of this touch.
    if (choices_) {
        choose(-1);
        return false;
    }
    takeDrag(touch);
    Widget::onTouchBegan(touch);
    touchPage(web::TouchStep::Down, touch);
    return true;
}

void WebView::onTouchMoved(const Touch& touch) {
    Widget::onTouchMoved(touch);
    touchPage(web::TouchStep::Move, touch);
}

void WebView::onTouchEnded(const Touch& touch) {
    // The page hears of the lift before the handlers of the widget run, since these may load
    // something else.
    touchPage(web::TouchStep::Up, touch);
    Widget::onTouchEnded(touch);
}

void WebView::onTouchCancelled(const Touch& touch) {
    // The page knows no cancelled touch, so the finger is lifted there too; otherwise it would
    // stay down for the page.
    touchPage(web::TouchStep::Up, touch);
    Widget::onTouchCancelled(touch);
}

void WebView::onEnter() {
    Widget::onEnter();
    if (wheel_) return;
    // The listener is told how far the wheel turned but not where, so the page is scrolled at its
    // middle. The vertical way changes its sign because the page counts downwards: 10 at a scale
    // of 2 becomes -20.
    wheel_ = input().addListener(this, WheelListener{[this](Vec2 way) {
                                     if (!page_) return false;
                                     const Size page = pagePixels();
                                     page_->scroll(int(page.width / 2), int(page.height / 2), way.x * screen().scaleX(),
                                                   -way.y * screen().scaleY());
                                     return true;
                                 }});
}

void WebView::onExit() {
    takeText(false);
    Widget::onExit();
}

// A field of the page has the caret: what is typed goes there.
void WebView::takeText(bool isTyping) {
    // Another field may have become the target meanwhile; it must not lose the keyboard because
    // this view stops typing.
    if (typing_ && input().textTarget() == typing_) input().setTextTarget(nullptr);
    typing_.reset();
    if (!isTyping || !page_) return;
    const Weak<WebView> self(this);
    const auto press = [self](web::PageKey key) {
        if (self && self->page_) self->page_->press(key);
    };
    typing_ = std::make_shared<Input::TextTarget>(Input::TextTarget{
        .onText =
            [self](const std::string& utf8) {
                if (self && self->page_) self->page_->type(utf8);
            },
        .onComposing = [](const std::string&) {},
        .onDeleteBackward = [press] { press(web::PageKey::Backspace); },
        .onReturn = [press] { press(web::PageKey::Enter); },
        .onKey =
            [press, self](KeyCode key) {
                using web::PageKey;
                if (key == KeyCode::Escape && self) {
                    self->takeText(false);
                    return self->page_->endTyping();
                }
                // Backspace and Enter are missing here because they arrive through callbacks of
                // their own. A key that is not in the table is dropped.
                static const std::pair<KeyCode, PageKey> keys[] = {
                    {KeyCode::Tab, PageKey::Tab}, {KeyCode::Left, PageKey::Left},    {KeyCode::Right, PageKey::Right},
                    {KeyCode::Up, PageKey::Up},   {KeyCode::Down, PageKey::Down},    {KeyCode::Home, PageKey::Home},
                    {KeyCode::End, PageKey::End}, {KeyCode::Delete, PageKey::Delete}};
                const auto* known = std::ranges::find(keys, key, &std::pair<KeyCode, PageKey>::first);
                if (known != std::end(keys)) press(known->second);
            },
        .area = nodeToWorld().apply(Rect({}, contentSize())),
    });
    input().setTextTarget(typing_);
}

// --- A list to choose from

void WebView::offer(const std::vector<std::string>& choices, int chosen) {
    constexpr float RowHeight = 72;
    const Color4 Chosen{43, 151, 136, 60};
    choose(-1);
    // In a view of 1000 x 600 the list is 640 wide, as 800 is over the limit. Five rows make it
    // 360 high; ten would need 720 and are held to 480.
    const Size size{std::min(contentSize().width * 0.8f, 640.f),
                    std::min(contentSize().height * 0.8f, RowHeight * float(choices.size()))};
    choices_ = ListView::create();
    choices_->setContentSize(size);
    choices_->setAnchorPoint({0.5f, 0.5f});
    choices_->setPosition(Vec2(contentSize()) / 2);
    choices_->setBackgroundColor({255, 255, 255, 255});
    for (int i = 0; i < int(choices.size()); ++i) {
        Layout* row = Layout::create();
        row->setContentSize({size.width, RowHeight});
        row->setBackgroundColor(i == chosen ? Chosen : Color4{0, 0, 0, 0});
        Label* text = Label::create(choices[std::size_t(i)], {}, 26);
        text->setColor(Ink);
        text->setPosition(size.width / 2, RowHeight / 2);
        row->addChild(text);
        row->setTouchEnabled(true);
        // The row keeps its own number, which is the place in the list that the page is answered
        // with.
        row->setOnClick([self = Weak<WebView>(this), i](Widget*) {
            if (self) self->choose(i);
        });
        choices_->pushBackItem(row);
    }
    addPart(choices_, 3);
}

void WebView::choose(int choice) {
    if (!choices_) return;
    // The touch on one of its rows is not over yet.
    post([list = std::exchange(choices_, {}), self = Weak<WebView>(this)] {
        if (self) self->removePart(list);
    });
    if (page_) page_->choose(choice);
}

} // namespace engine
