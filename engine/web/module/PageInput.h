// Brings text that was typed in the window into the page's fields, and tells when one of them wants some.
#pragma once

#include <wpe/webkit.h>

#include <functional>

// `onTyping` is called on the thread of the pages.
WebKitInputMethodContext* makePageInput(std::function<void(bool isTyping)> onTyping);
void typeInto(WebKitInputMethodContext* input, const char* utf8);
