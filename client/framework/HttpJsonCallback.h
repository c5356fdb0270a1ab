// The reply to a JSON request. The document lives only during the call.
//
// `code` is 200 with an object or an array in `doc`; 600 for a body that is not JSON; 601 for a lone text, number or
// the like, which `doc` then holds; else the HTTP status, or -1 when no answer came, with an empty `doc`.
#pragma once

#include <rapidjson/document.h>

#include <functional>

using HttpJsonCallback = std::function<void(int code, rapidjson::Document& doc)>;
