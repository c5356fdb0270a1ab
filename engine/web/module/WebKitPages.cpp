// The pages live on a thread of their own with a main loop of its own. What the window asks of them is handed over
// there, and what they have to tell is posted back. Their pictures come as shared memory, so no graphics chip is
// needed.
#include "PageInput.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/web/Pages.h"

#include <wayland-server.h>
#include <wpe/fdo.h>
#include <wpe/unstable/fdo-shm.h>
#include <wpe/webkit.h>
#include <wpe/wpe.h>

#include <algorithm>
#include <map>
#include <thread>
#include <utility>

namespace engine::web {

namespace {

// What the window's side of a page hears with. The page's side keeps it too and outlives it.
struct Listener {
    PageEvents events;
    // Needs no lock: the destructor of RemotePage sets it and the tasks posted by `tell` read it,
    // both on that one thread.
    bool isClosed = false; // of the engine thread
};

// May be called when the window's side has already gone: the task holds a share of the listener,
// and looks at `isClosed` only when it runs. So an event that was posted before the closing but
// comes up after it is dropped as well.
template <class Tell>
void tell(const std::shared_ptr<Listener>& listener, Tell event) {
    post([listener, event = std::move(event)] {
        if (!listener->isClosed) event(listener->events);
    });
}

// What a page draws into. The web view may go later than the page's side, and still draws then.
struct Surface {
    const std::shared_ptr<Listener> listener;
    // Filled in after construction, because creating it already takes the pointer to this surface.
    wpe_view_backend_exportable_fdo* exported = nullptr;

    void show(wpe_fdo_shm_exported_buffer* buffer) const;
};

// The clock counts microseconds. The cut to 32 bits makes the result start again at 0 after about
// 49.7 days, so it serves as an event's time stamp and not as a lasting date.
std::uint32_t milliseconds() { return std::uint32_t(g_get_monotonic_time() / 1000); }

// The thread's side of a page.
class View {
public:
    View(const PageSetup& setup, std::shared_ptr<Listener> listener);
    ~View();

    void load(const std::string& address);
    void reload();
    void stop();
    void goBack() { webkit_web_view_go_back(view_); }
    void goForward() { webkit_web_view_go_forward(view_); }
    void resize(int width, int height, double zoom);
    // Has to follow each picture, or the web engine draws no further one. RemotePage calls it when
    // the picture has arrived on the window's side.
    void takeNextPicture() { wpe_view_backend_exportable_fdo_dispatch_frame_complete(surface_->exported); }
    void touch(TouchStep step, int finger, int x, int y);
    void scroll(int x, int y, double wayX, double wayY);
    void type(const std::string& utf8) { typeInto(input_, utf8.c_str()); }
    void press(PageKey key);
    void endTyping() { run("document.activeElement && document.activeElement.blur()", {}); }
    void choose(int choice);

private:
    void connect();
    // The result as a number, or nothing when the page has gone.
    void run(const char* script, std::function<void(double)> then);
    void fitWidth();
    void showFailure(const char* address);
    gboolean offer(WebKitOptionMenu* menu);
    void onLoad(WebKitLoadEvent step);
    bool onFailed(const char* address, const GError* error);
    void onMoved();
    void finish();
    std::string address() const;
    bool decide(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type);
    bool refuseBlank(WebKitPolicyDecision* decision);
    void lead(WebKitURIRequest* request);

    const std::vector<std::string> places_;
    const std::string failureText_;
    const std::shared_ptr<Listener> listener_;
    // Deleted by the `destroy` callback given to the web view's backend, so the destructor here
    // leaves it alone.
    Surface* surface_ = nullptr; // of the web view
    wpe_view_backend* backend_ = nullptr;
    WebKitWebView* view_ = nullptr;
    WebKitInputMethodContext* input_ = nullptr;
    // True from the start of a load, or from `showFailure`, until `finish` or `stop`. While it is
    // set, `onMoved` keeps still and leaves the telling to `onLoad`.
    bool isLoading_ = false;  // its end has not been told yet
    bool isAwaited_ = false;  // nothing of the page has come yet
    bool isReplaced_ = false; // by the words about its failure, whose end counts
    bool isRefused_ = false;  // the load ends for want of a page
    bool isLedAway_ = false;  // the load has ended at somebody else's place
    bool hasPage_ = false;    // something of ours has come
    double zoom_;
    const bool fitsWidth_;
    // The address last given to `load`. It serves `reload` when no page has come yet, and the
    // failure page when the web process has died.
    std::string asked_;
    // Lets `onMoved` tell a new address from a notification about one that the window already
    // knows.
    std::string lastTold_;
    // A reference of our own, held from `offer` until `choose`; null while no menu is open.
    WebKitOptionMenu* menu_ = nullptr;
    GCancellable* scripts_ = g_cancellable_new();
};

View::View(const PageSetup& setup, std::shared_ptr<Listener> listener)
    : places_(setup.places)
    , failureText_(setup.failureText)
    , listener_(std::move(listener))
    , zoom_(setup.zoom)
    , fitsWidth_(setup.fitsWidth) {
    // Static because the backend goes on using the pointer after the constructor has returned. It
    // holds no state of a page, so all views share it; the surface comes back as the first
    // argument. Only the slot for shared memory is filled.
    static wpe_view_backend_exportable_fdo_client client{
        nullptr, nullptr,
        [](void* surface, wpe_fdo_shm_exported_buffer* buffer) { static_cast<Surface*>(surface)->show(buffer); },
        nullptr, nullptr};
    surface_ = new Surface{listener_};
    surface_->exported = wpe_view_backend_exportable_fdo_create(&client, surface_, std::uint32_t(setup.width),
                                                                std::uint32_t(setup.height));
    backend_ = wpe_view_backend_exportable_fdo_get_view_backend(surface_->exported);
    // Runs when the web view lets go of its backend, which can be after this View has ended. The
    // exportable is destroyed first, then the surface that it reports to.
    const auto destroy = [](gpointer data) {
        const std::unique_ptr<Surface> surface(static_cast<Surface*>(data));
        wpe_view_backend_exportable_fdo_destroy(surface->exported);
    };
    // Nothing of one visit is left for the next.
    WebKitWebContext* context = webkit_web_context_new_ephemeral();
    // Backend and context can only be given while the web view is being constructed, hence
    // g_object_new. The view holds its own reference to the context, so ours is dropped right
    // after.
    view_ = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "backend",
                                         webkit_web_view_backend_new(backend_, destroy, surface_), "web-context",
                                         context, nullptr));
    g_object_unref(context);
    WebKitSettings* settings = webkit_web_view_get_settings(view_);
    webkit_settings_set_default_font_family(settings, "Noto Sans CJK SC");
    webkit_settings_set_enable_webgl(settings, FALSE);
    webkit_settings_set_enable_media(settings, FALSE);
    webkit_web_view_set_zoom_level(view_, setup.zoom);
    // Captures the listener and not `this`: the web view keeps the input context too, and may
    // outlive this View.
    input_ = makePageInput([listener = listener_](bool isTyping) {
        tell(listener, [isTyping](const PageEvents& events) { events.onTyping(isTyping); });
    });
    webkit_web_view_set_input_method_context(view_, input_);
    // A view that does not count as visible is treated as hidden and is not drawn; without the
    // focus its fields would not take typing as active ones.
    wpe_view_backend_add_activity_state(backend_, wpe_view_activity_state_visible | wpe_view_activity_state_focused |
                                                      wpe_view_activity_state_in_window);
    connect();
}

View::~View() {
    // The order matters. An open menu is closed while the view still exists. Cancelling the
    // scripts makes their results come back empty, so the callback of `fitWidth`, which holds
    // `this`, is not called later. The signals are cut because the web view may live on and would
    // call into a deleted View.
    choose(-1);
    g_cancellable_cancel(scripts_);
    g_object_unref(scripts_);
    g_signal_handlers_disconnect_by_data(view_, this);
    g_object_unref(input_);
    g_object_unref(view_); // and its surface, as soon as nothing else of the web engine uses them
}

void View::connect() {
    g_signal_connect(view_, "load-changed",
                     G_CALLBACK(+[](WebKitWebView*, WebKitLoadEvent step, View* self) { self->onLoad(step); }), this);
    // Both are needed: an address that changes during a load is passed over by `onMoved`, and the
    // end of loading gives it a second look.
    for (const char* change : {"notify::uri", "notify::is-loading"})
        g_signal_connect(view_, change, G_CALLBACK(+[](WebKitWebView*, GParamSpec*, View* self) { self->onMoved(); }),
                         this);
    g_signal_connect(view_, "load-failed",
                     G_CALLBACK(+[](WebKitWebView*, WebKitLoadEvent, const char* address, GError* error,
                                    View* self) -> gboolean { return self->onFailed(address, error); }),
                     this);
    g_signal_connect(view_, "decide-policy",
                     G_CALLBACK(+[](WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                                    View* self) -> gboolean { return self->decide(decision, type); }),
                     this);
    // Returning no view means that no window is opened; the request is led on from here instead.
    g_signal_connect(view_, "create", G_CALLBACK(+[](WebKitWebView*, WebKitNavigationAction* action, View* self) {
                         self->lead(webkit_navigation_action_get_request(action));
                         return static_cast<WebKitWebView*>(nullptr);
                     }),
                     this);
    g_signal_connect(view_, "show-option-menu",
                     G_CALLBACK(+[](WebKitWebView*, WebKitOptionMenu* menu, WebKitRectangle*, View* self) -> gboolean {
                         return self->offer(menu);
                     }),
                     this);
    // Nobody has a password for a page; what the server says without one is shown.
    g_signal_connect(view_, "authenticate",
                     G_CALLBACK(+[](WebKitWebView*, WebKitAuthenticationRequest* request, View*) -> gboolean {
                         webkit_authentication_request_authenticate(request, nullptr);
                         return TRUE;
                     }),
                     this);
    g_signal_connect(view_, "web-process-terminated",
                     G_CALLBACK(+[](WebKitWebView*, WebKitWebProcessTerminationReason, View* self) {
                         // A process that dies may do so long after its page was finished.
                         // `showFailure` therefore sets `isLoading_` again, so that the end of the
                         // failure page is told.
                         self->showFailure(self->asked_.c_str());
                     }),
                     this);
    g_signal_connect(view_, "script-dialog",
                     G_CALLBACK(+[](WebKitWebView*, WebKitScriptDialog* dialog, View*) -> gboolean {
                         // Whoever leaves a page may do so; its other questions stay unasked.
                         const bool isLeaving =
                             webkit_script_dialog_get_dialog_type(dialog) == WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM;
                         if (isLeaving) webkit_script_dialog_confirm_set_confirmed(dialog, TRUE);
                         return TRUE;
                     }),
                     this);
}

// --- What it tells

void Surface::show(wpe_fdo_shm_exported_buffer* buffer) const {
    wl_shm_buffer* memory = wpe_fdo_shm_exported_buffer_get_shm_buffer(buffer);
    // Wayland asks for this bracket around each read: should the web process shrink the shared
    // memory meanwhile, the access is caught instead of ending the program.
    wl_shm_buffer_begin_access(memory);
    Image picture;
    picture.width = wl_shm_buffer_get_width(memory);
    picture.height = wl_shm_buffer_get_height(memory);
    picture.pixels.resize(std::size_t(picture.width) * std::size_t(picture.height) * 4);
    const auto* rows = static_cast<const std::uint8_t*>(wl_shm_buffer_get_data(memory));
    // Rows can be padded, so the source steps by stride while the target is packed. With a width
    // of 10 and a stride of 64, row 2 is read from byte 128 and written to byte 80.
    const std::size_t stride = std::size_t(wl_shm_buffer_get_stride(memory));
    std::uint8_t* to = picture.pixels.data();
    for (int y = 0; y < picture.height; ++y) {
        const std::uint8_t* from = rows + std::size_t(y) * stride; // blue, green, red, alpha; pages are opaque
        for (int x = 0; x < picture.width; ++x, from += 4, to += 4) {
            to[0] = from[2];
            to[1] = from[1];
            to[2] = from[0];
            to[3] = 255;
        }
    }
    wl_shm_buffer_end_access(memory);
    // Gives the memory back to the web process, which may then draw into it again. It must
    // therefore come after the last pixel has been copied.
    wpe_view_backend_exportable_fdo_dispatch_release_shm_exported_buffer(exported, buffer);
    // The next one is drawn when the window has taken this one: a window that rests heaps up none.
    tell(listener, [picture = std::move(picture)](const PageEvents& events) { events.onPicture(picture); });
}

// One that is replaced may end twice.
void View::onLoad(WebKitLoadEvent step) {
    if (step == WEBKIT_LOAD_STARTED) {
        isLoading_ = isAwaited_ = true;
        // `fitWidth` may have shrunk the page before; the new one has to be measured at the full
        // zoom.
        webkit_web_view_set_zoom_level(view_, zoom_);
    }
    if (step == WEBKIT_LOAD_COMMITTED) {
        hasPage_ = true;
        isAwaited_ = false;
    }
    // After a failure two ends arrive: that of the failed load and that of the page put in its
    // place. `onFailed` sets `isReplaced_`, the first end clears it and returns here, and the
    // second goes on to `finish`. Other steps leave through the first condition, before the
    // exchange, and so do not use up the flag.
    if (step != WEBKIT_LOAD_FINISHED || std::exchange(isReplaced_, false)) return;
    if (fitsWidth_) fitWidth();
    // False after `stop`, or when this load has already been told.
    if (isLoading_) finish();
}

bool View::onFailed(const char* address, const GError* error) {
    // Either somebody stopped the load or a newer one took its place, or `decide` ignored it.
    // Neither is a failure by itself.
    const bool isGivenUp =
        g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED) ||
        g_error_matches(error, WEBKIT_POLICY_ERROR, WEBKIT_POLICY_ERROR_FRAME_LOAD_INTERRUPTED_BY_POLICY_CHANGE);
    // The refusal by `refuseBlank` arrives as an interruption by policy too, and would pass for a
    // load given up. The flag tells them apart, and is cleared here so that it counts for one load
    // only.
    const bool isRefused = std::exchange(isRefused_, false);
    // When a load is given up, the page already there stays. Without one, silence is right only if
    // the load was stopped or led away; otherwise the sheet would be empty and the words about the
    // failure are shown. `hasPage_` never becomes false again, so `isLedAway_` matters only until
    // the first page.
    if (isGivenUp && !isRefused && (hasPage_ || std::exchange(isLedAway_, false))) return true;
    isReplaced_ = true;
    showFailure(address);
    // True keeps WebKit from showing an error page of its own.
    return true;
}

void View::showFailure(const char* address) {
    isLoading_ = true;
    const std::string page = "<!doctype html><meta charset=utf-8><body style='background:#fbf4e4;color:#8a6d4f;"
                             "font:24px sans-serif;text-align:center;padding-top:30vh'>" +
                             failureText_;
    // With the failed address as that of the content, the view reports it as its own, and `finish`
    // tells the window this address.
    webkit_web_view_load_alternate_html(view_, page.c_str(), address, nullptr);
}

// A step within a page moves to another address without a load.
void View::onMoved() {
    // An example: `finish` has told ".../a" and a script moves on to ".../a#2". Nothing is loading
    // and the address differs, so it is told. A repeated notification for ".../a#2" then finds it
    // equal to `lastTold_` and ends here.
    if (!isLoading_ && !webkit_web_view_is_loading(view_) && address() != lastTold_) finish();
}

std::string View::address() const {
    // Null as long as nothing was loaded, and a std::string must not be made from null.
    const char* address = webkit_web_view_get_uri(view_);
    return address ? address : "";
}

void View::finish() {
    isLoading_ = false;
    // Stored before telling, so that notifications that follow for the same address stay quiet.
    // Address, back and forward are read now and copied into the task, since the view may only be
    // used on this thread.
    lastTold_ = address();
    tell(listener_, [address = lastTold_, back = webkit_web_view_can_go_back(view_) != 0,
                     forward = webkit_web_view_can_go_forward(view_) != 0](const PageEvents& events) {
        events.onFinished(address, back, forward);
    });
}

// A link to a new window leads on in this one.
bool View::decide(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type) {
    // Must come first: a decision about a response is no navigation decision, and the cast below
    // would not fit it.
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) return refuseBlank(decision);
    WebKitNavigationAction* action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    WebKitURIRequest* request = webkit_navigation_action_get_request(action);
    const std::string address = webkit_uri_request_get_uri(request);
    const bool isWithin = address.starts_with("about:") || isBelow(places_, address);
    // False leaves the decision to WebKit, which lets the navigation go on. A new window for one
    // of our places falls through: it is ignored, and `lead` loads it here. That load comes back
    // as a plain navigation and passes this line, so nothing goes round in circles.
    if (isWithin && type == WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION) return false;
    webkit_policy_decision_ignore(decision);
    lead(request);
    return true;
}

// A server that refuses a page without a word would leave an empty sheet.
bool View::refuseBlank(WebKitPolicyDecision* decision) {
    WebKitURIResponse* response =
        webkit_response_policy_decision_get_response(WEBKIT_RESPONSE_POLICY_DECISION(decision));
    // Null for answers that did not come over HTTP.
    SoupMessageHeaders* headers = webkit_uri_response_get_http_headers(response);
    const char* length = headers ? soup_message_headers_get_one(headers, "Content-Length") : nullptr;
    // Only an explicit length of 0 counts. A 404 with "Content-Length: 0" is blank; one with a
    // length of 1200 shows the server's own text, and so does one that names no length.
    const bool isBlank = webkit_uri_response_get_status_code(response) >= 400 && length && length == std::string("0");
    if (!isBlank || !isAwaited_) return false; // else one of its frames is missing
    // Set before ignoring, since the ignored load comes back through `onFailed`, which reads it.
    isRefused_ = true;
    webkit_policy_decision_ignore(decision);
    return true;
}

// To one of our pages here, and to others outside.
void View::lead(WebKitURIRequest* request) {
    const std::string address = webkit_uri_request_get_uri(request);
    if (isBelow(places_, address)) return webkit_web_view_load_request(view_, request);
    if (!address.starts_with("http")) return; // neither files nor what is written into an address
    log("a page leads elsewhere");
    // If this happens during a load, ignoring it ends that load, and `onFailed` must not take this
    // for a failure. The end is then told by `onLoad`.
    isLedAway_ = isLoading_;
    tell(listener_, [address](const PageEvents& events) { events.onForeign(address); });
    // No load will end here, so the window hears at once that the page has stayed where it was.
    if (!isLoading_) finish();
}

// --- What a page asks

gboolean View::offer(WebKitOptionMenu* menu) {
    // Closes a menu that is still open, so that one at most is held.
    choose(-1);
    // The signal only lends the menu, while the answer comes later through `choose`.
    menu_ = WEBKIT_OPTION_MENU(g_object_ref(menu));
    std::vector<std::string> choices;
    // Stays -1 when no item is selected; of several, the last one counts.
    int chosen = -1;
    for (guint i = 0; i < webkit_option_menu_get_n_items(menu); ++i) {
        WebKitOptionMenuItem* item = webkit_option_menu_get_item(menu, i);
        choices.emplace_back(webkit_option_menu_item_get_label(item));
        if (webkit_option_menu_item_is_selected(item)) chosen = int(i);
    }
    tell(listener_, [choices, chosen](const PageEvents& events) { events.onChoice(choices, chosen); });
    return TRUE;
}

// Takes an index from the list that `offer` told, or a negative number to close the menu without a
// choice. Without an open menu it does nothing, so an answer may come late or twice.
void View::choose(int choice) {
    // Emptied before the menu is touched, so that whatever activating or closing sets off finds no
    // open menu.
    WebKitOptionMenu* menu = std::exchange(menu_, nullptr);
    if (!menu) return;
    if (choice >= 0) webkit_option_menu_activate_item(menu, guint(choice));
    webkit_option_menu_close(menu);
    g_object_unref(menu);
}

void View::run(const char* script, std::function<void(double)> then) {
    webkit_web_view_run_javascript(
        view_, script, scripts_,
        [](GObject* view, GAsyncResult* result, gpointer data) {
            // Takes over the function made below, and so frees it on each way out, also when the
            // script was cancelled.
            const std::unique_ptr<std::function<void(double)>> then(static_cast<std::function<void(double)>*>(data));
            WebKitJavascriptResult* value =
                webkit_web_view_run_javascript_finish(WEBKIT_WEB_VIEW(view), result, nullptr);
            // Null when the script threw or was cancelled; `then` is not called in that case.
            if (!value) return;
            // `endTyping` passes an empty function, which must not be called. A result that is no
            // number arrives as NaN.
            if (*then) (*then)(jsc_value_to_double(webkit_javascript_result_get_js_value(value)));
            webkit_javascript_result_unref(value);
        },
        new std::function<void(double)>(std::move(then)));
}

// Shrinks a page that is wider than the view. With 800 of 1000 pixels visible the share is 0.8,
// and a `zoom_` of 1.5 becomes 1.2; with 800 of 4000 it is 0.2, raised to 0.3. The share must be
// measured at `zoom_`, which is why `onLoad` and `resize` set that first.
void View::fitWidth() {
    run("innerWidth / document.documentElement.scrollWidth", [this](double share) {
        constexpr double Smallest = 0.3; // that can still be read
        // A share of 0.995 leaves the zoom alone, and so does NaN, for which the comparison is
        // false.
        if (share < 0.99) webkit_web_view_set_zoom_level(view_, zoom_ * std::max(share, Smallest));
    });
}

// --- What it is told

void View::load(const std::string& address) {
    asked_ = address;
    webkit_web_view_load_uri(view_, address.c_str());
}

void View::reload() {
    // Before the first page the web view has nothing to load again, so the address asked for is
    // loaded afresh.
    if (hasPage_)
        webkit_web_view_reload(view_);
    else
        load(asked_);
}

void View::stop() {
    // Both flags are set before stopping, because the signals that it causes read them: the end of
    // the load is then not told by `onLoad`, and a first load that is cancelled brings no words
    // about a failure. `onMoved` can still tell the address if it is a new one.
    isLoading_ = false;
    isLedAway_ = true;
    webkit_web_view_stop_loading(view_);
}

void View::resize(int width, int height, double zoom) {
    // Kept for the loads to come, which start from it, and for `fitWidth`.
    zoom_ = zoom;
    wpe_view_backend_dispatch_set_size(backend_, std::uint32_t(width), std::uint32_t(height));
    webkit_web_view_set_zoom_level(view_, zoom);
    if (fitsWidth_) fitWidth();
}

void View::touch(TouchStep step, int finger, int x, int y) {
    const auto type = step == TouchStep::Down   ? wpe_input_touch_event_type_down
                      : step == TouchStep::Move ? wpe_input_touch_event_type_motion
                                                : wpe_input_touch_event_type_up;
    const wpe_input_touch_event_raw point{type, milliseconds(), finger, x, y};
    // Holds only a pointer to `point`, so that has to live until the dispatch has returned. Each
    // step of a finger is an event of its own with one point.
    wpe_input_touch_event event{&point, 1, type, finger, point.time, 0};
    wpe_view_backend_dispatch_touch_event(backend_, &event);
}

void View::scroll(int x, int y, double wayX, double wayY) {
    wpe_input_axis_2d_event event{};
    // The mask says that `base` is the beginning of the larger two-way event; only so does the
    // receiver look for both axes behind the pointer passed below.
    event.base.type = static_cast<wpe_input_axis_event_type>(wpe_input_axis_event_type_mask_2d |
                                                             wpe_input_axis_event_type_motion_smooth);
    event.base.time = milliseconds();
    event.base.x = x;
    event.base.y = y;
    event.x_axis = wayX;
    event.y_axis = wayY;
    wpe_view_backend_dispatch_axis_event(backend_, &event.base);
}

void View::press(PageKey key) {
    // A new PageKey needs an entry here: `at` throws for one that is missing.
    static const std::map<PageKey, std::uint32_t> codes = {
        {PageKey::Backspace, WPE_KEY_BackSpace}, {PageKey::Enter, WPE_KEY_Return}, {PageKey::Tab, WPE_KEY_Tab},
        {PageKey::Left, WPE_KEY_Left},           {PageKey::Right, WPE_KEY_Right},  {PageKey::Up, WPE_KEY_Up},
        {PageKey::Down, WPE_KEY_Down},           {PageKey::Home, WPE_KEY_Home},    {PageKey::End, WPE_KEY_End},
        {PageKey::Delete, WPE_KEY_Delete}};
    // Down and up at once, as a key that is never released would count as held.
    for (const bool isPressed : {true, false}) {
        wpe_input_keyboard_event event{milliseconds(), codes.at(key), 0, isPressed, 0};
        wpe_view_backend_dispatch_keyboard_event(backend_, &event);
    }
}

// --- The thread

class PageThread {
public:
    // The context exists before the thread does, so `run` can be called at once; tasks wait in it
    // until the loop turns.
    PageThread()
        : context_(g_main_context_new()) {
        std::thread([context = context_] {
            // Must precede all work of WebKit on this thread: the results of asynchronous calls go
            // to the context that is the thread's default when they begin.
            g_main_context_push_thread_default(context);
            // The backend library has to be chosen before the first view backend is made.
            wpe_loader_init("libWPEBackend-fdo-1.0.so");
            wpe_fdo_initialize_shm();
            // Nothing quits this loop, so the thread runs until the program ends, and is detached
            // rather than joined.
            g_main_loop_run(g_main_loop_new(context, FALSE));
        }).detach();
    }

    // May be called from any thread. Tasks run one after another in the order in which they were
    // attached, as all have the same priority; RemotePage relies on this.
    void run(std::function<void()> task) {
        GSource* source = g_idle_source_new();
        // An idle source would otherwise stand behind all ordinary work of the web engine and
        // could wait long on a busy page.
        g_source_set_priority(source, G_PRIORITY_DEFAULT);
        g_source_set_callback(
            source,
            [](gpointer task) -> gboolean {
                (*static_cast<std::function<void()>*>(task))();
                return G_SOURCE_REMOVE;
            },
            new std::function<void()>(std::move(task)),
            [](gpointer task) { delete static_cast<std::function<void()>*>(task); });
        g_source_attach(source, context_);
        g_source_unref(source);
    }

private:
    GMainContext* const context_;
};

// The window's side of a page. Its view is made, used and ended on the other thread, in the order of the calls.
class RemotePage : public Page {
public:
    RemotePage(PageThread& thread, const PageSetup& setup, PageEvents events)
        : thread_(thread)
        , listener_(std::make_shared<Listener>(Listener{std::move(events)}))
        , view_(std::make_shared<std::unique_ptr<View>>()) {
        // The capture copies the caller's function before it is replaced, so the new one does not
        // call itself. Using `this` is possible because `tell` calls nothing after `isClosed`. The
        // next picture is asked for before this one is shown, so the page can draw meanwhile.
        listener_->events.onPicture = [this, show = listener_->events.onPicture](const Image& picture) {
            call(&View::takeNextPicture);
            show(picture);
        };
        // `view_` points to a holder that stays empty until this task has run. Later calls queue
        // behind it and so find the View there.
        thread_.run([view = view_, setup, listener = listener_] { *view = std::make_unique<View>(setup, listener); });
    }
    ~RemotePage() override {
        // From here on no event reaches the owner, not even one already posted. The View ends on
        // its own thread, after the calls queued before; the task's share keeps the holder alive
        // until then.
        listener_->isClosed = true;
        thread_.run([view = view_] { view->reset(); });
    }

    void load(const std::string& address) override { call(&View::load, address); }
    void reload() override { call(&View::reload); }
    void goBack() override { call(&View::goBack); }
    void goForward() override { call(&View::goForward); }
    void stop() override { call(&View::stop); }
    void resize(int width, int height, double zoom) override { call(&View::resize, width, height, zoom); }
    void touch(TouchStep step, int finger, int x, int y) override { call(&View::touch, step, finger, x, y); }
    void scroll(int x, int y, double wayX, double wayY) override { call(&View::scroll, x, y, wayX, wayY); }
    void type(const std::string& utf8) override { call(&View::type, utf8); }
    void press(PageKey key) override { call(&View::press, key); }
    void endTyping() override { call(&View::endTyping); }
    void choose(int choice) override { call(&View::choose, choice); }

private:
    template <class Method, class... Arguments>
    void call(Method method, Arguments... arguments) {
        // Arguments are taken and kept by value, since the task runs after the caller has
        // returned; a string passed by reference is copied.
        thread_.run([view = view_, method, arguments...] { ((**view).*method)(arguments...); });
    }

    // Only a reference: the engine, which owns the thread object, has to outlive its pages.
    PageThread& thread_;
    const std::shared_ptr<Listener> listener_;
    const std::shared_ptr<std::unique_ptr<View>> view_;
};

class WebKitEngine : public Engine {
public:
    // Returns before the web view exists. All pages of this engine share one thread, so a long
    // task of one holds up the others.
    std::unique_ptr<Page> open(const PageSetup& setup, PageEvents events) override {
        return std::make_unique<RemotePage>(thread_, setup, std::move(events));
    }

private:
    PageThread thread_;
};

} // namespace

} // namespace engine::web

// The engine belongs to the caller. The C linkage keeps the name plain, so that it can be looked
// up in a library.
extern "C" engine::web::Engine* makePageEngine() { return new engine::web::WebKitEngine; }
