// Which keys a request may carry: {game2::Zone, maybe(game2::Detail)}
#pragma once

#include <array>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <string_view>

namespace hall {

struct RequestKey {
    // Only a view: the text has to outlive the key, as a literal does.
    std::string_view name;
    bool isOptional = false;

    constexpr RequestKey() = default;
    // Not explicit, so that plain names and maybe() can stand side by side in one list.
    constexpr RequestKey(const char* name)
        : name(name) {}
};

// The request may come without it.
constexpr RequestKey maybe(const char* name) {
    RequestKey key(name);
    key.isOptional = true;
    return key;
}

// Holds at most 20 keys in a fixed array, so that a table of routes can be a constant. In a
// constant expression a 21st does not compile.
class RequestKeys {
public:
    constexpr RequestKeys(std::initializer_list<RequestKey> keys) {
        for (const RequestKey& key : keys)
            keys_[size_++] = key;
    }
    constexpr RequestKeys(std::span<const char* const> names) {
        // Each name becomes a required key.
        for (const char* name : names)
            keys_[size_++] = name;
    }

    // These, and what else comes with them.
    constexpr RequestKeys operator+(const RequestKeys& others) const {
        // The sum has to fit into the 20 as well: 12 and 9 are too many. A key found in both is
        // kept twice.
        RequestKeys all = *this;
        for (const RequestKey& key : others)
            all.keys_[all.size_++] = key;
        return all;
    }

    constexpr const RequestKey* begin() const { return keys_.data(); }
    // Ends at size_, so the unused places stay unseen.
    constexpr const RequestKey* end() const { return keys_.data() + size_; }

private:
    std::array<RequestKey, 20> keys_{};
    std::size_t size_ = 0;
};

} // namespace hall
