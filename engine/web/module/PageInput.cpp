/*
 * Stands between typing in the window and a web page's fields, as an input method context. When a
 * field gains or loses the focus, `onTyping` hears of it; finished text goes the other way, from
 * `typeInto` through the signal "committed". The context must be set on a web view first, since
 * that is what listens to the signal.
 */
#include "PageInput.h"

#include <new>

namespace {

struct PageInput {
    WebKitInputMethodContext parent;
    std::function<void(bool)> onTyping;
};
struct PageInputClass {
    WebKitInputMethodContextClass parent;
};

PageInput* own(void* context) { return static_cast<PageInput*>(context); }

} // namespace

G_DEFINE_TYPE(PageInput, page_input, WEBKIT_TYPE_INPUT_METHOD_CONTEXT)

static void page_input_finalize(GObject* object) {
    // GLib frees the instance as plain memory, so the C++ member is ended by hand, before the
    // parent's finalize.
    own(object)->onTyping.~function();
    G_OBJECT_CLASS(page_input_parent_class)->finalize(object);
}

// GLib runs no constructors; without this, `makePageInput` would assign to a function object that
// was never made.
static void page_input_init(PageInput* input) { new (&input->onTyping) std::function<void(bool)>; }

static void page_input_class_init(PageInputClass* type) {
    G_OBJECT_CLASS(type)->finalize = page_input_finalize;
    // What is being composed stays in the window until it is confirmed.
    type->parent.set_enable_preedit = [](WebKitInputMethodContext*, gboolean) {};
    type->parent.get_preedit = [](WebKitInputMethodContext*, gchar** text, GList** underlines, guint* cursor) {
        if (text) *text = g_strdup("");
        if (underlines) *underlines = nullptr;
        if (cursor) *cursor = 0;
    };
    type->parent.filter_key_event = [](WebKitInputMethodContext*, wpe_input_keyboard_event*) -> gboolean {
        // Not consumed, so the key goes on to the page.
        return FALSE;
    };
    type->parent.notify_focus_in = [](WebKitInputMethodContext* context) { own(context)->onTyping(true); };
    type->parent.notify_focus_out = [](WebKitInputMethodContext* context) { own(context)->onTyping(false); };
    type->parent.notify_cursor_area = [](WebKitInputMethodContext*, int, int, int, int) {};
    type->parent.notify_surrounding = [](WebKitInputMethodContext*, const gchar*, guint, guint, guint) {};
    type->parent.reset = [](WebKitInputMethodContext*) {};
}

WebKitInputMethodContext* makePageInput(std::function<void(bool isTyping)> onTyping) {
    auto* input = static_cast<PageInput*>(g_object_new(page_input_get_type(), nullptr));
    input->onTyping = std::move(onTyping);
    return &input->parent;
}

void typeInto(WebKitInputMethodContext* input, const char* utf8) { g_signal_emit_by_name(input, "committed", utf8); }
