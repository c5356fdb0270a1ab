// Lets through only the answer to what was asked last:
//
//     director->httpGetJson(url, lastAsked_.only([this](int status, rapidjson::Document& reply) { ... }), this);
#pragma once

#include <utility>

namespace ui {

class LastAsked {
public:
    template <class Function>
    auto only(Function function) {
        return [this, number = ++number_, function = std::move(function)](auto&&... arguments) {
            if (number == number_) function(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    // Nobody wants the answer any more.
    void forget() { ++number_; }

private:
    unsigned number_ = 0;
};

} // namespace ui
