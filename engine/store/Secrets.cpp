/*
 * Keeps named strings in one file sealed with AES-256-GCM, whose key lies in a second file beside
 * it. Reading goes from the file through unseal() and unpack() to a map; a change alters that map
 * and sends it whole through pack() and seal() to PartFile. The lock is held from the reading to
 * the end of the writing, so two changes in this process cannot undo each other.
 */
#include "engine/store/Secrets.h"

#include "engine/core/Log.h"
#include "engine/store/Files.h"
#include "engine/store/PartFile.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <optional>

namespace engine {

namespace {

using Entries = std::map<std::string, std::string>;

// 12 bytes is the nonce length that GCM takes by default, so none is set below. A sealed text is
// 28 bytes longer than its plain one.
constexpr std::size_t KeySize = 32, NonceSize = 12, TagSize = 16;

struct FreeCipher {
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, FreeCipher>;

unsigned char* bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// Nonce, ciphertext, tag; "" when the system has no random numbers.
std::string seal(const std::string& key, const std::string& plain) {
    std::string nonce(NonceSize, '\0'), sealed(plain.size(), '\0'), tag(TagSize, '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int length = 0;
    // A new nonce each time: GCM loses its secrecy when one key meets the same nonce twice. The
    // tag can be fetched after the final step, not before.
    const bool done = RAND_bytes(bytes(nonce), int(NonceSize)) == 1 &&
                      EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key), bytes(nonce)) == 1 &&
                      EVP_EncryptUpdate(cipher.get(), bytes(sealed), &length, bytes(plain), int(plain.size())) == 1 &&
                      EVP_EncryptFinal_ex(cipher.get(), nullptr, &length) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, int(TagSize), tag.data()) == 1;
    return done ? nonce + sealed + tag : std::string();
}

// Nothing when the text was changed or belongs to another key.
std::optional<std::string> unseal(const std::string& key, const std::string& text) {
    // Keeps the subtraction below from wrapping. Exactly 28 bytes hold an empty plain text.
    if (text.size() < NonceSize + TagSize) return {};
    const std::string sealed = text.substr(NonceSize, text.size() - NonceSize - TagSize);
    std::string tag = text.substr(text.size() - TagSize), plain(sealed.size(), '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int length = 0;
    // The first 12 bytes of text serve as the nonce. The tag is set before the final step, which
    // compares it; plain is not given out until that has succeeded.
    const bool done = EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key), bytes(text)) == 1 &&
                      EVP_DecryptUpdate(cipher.get(), bytes(plain), &length, bytes(sealed), int(sealed.size())) == 1 &&
                      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, int(TagSize), tag.data()) == 1 &&
                      EVP_DecryptFinal_ex(cipher.get(), nullptr, &length) == 1;
    return done ? std::optional(plain) : std::nullopt;
}

// Entries as text: each key and each value after its length and a colon.
std::string pack(const Entries& entries) {
    std::string text;
    // An entry "a" with the value "xy" becomes "1:a2:xy". Thanks to the lengths, both may hold
    // colons or digits themselves.
    for (const auto& [key, value] : entries)
        for (const std::string* part : {&key, &value})
            text += std::to_string(part->size()) + ':' + *part;
    return text;
}

Entries unpack(const std::string& text) {
    std::size_t at = 0;
    const auto next = [&] {
        std::size_t digits = 0;
        // stoul() stops at the colon and throws where no number stands, so the text must come from
        // pack(). In "1:a2:xy" the first call takes size 1 and moves at to 3, the second takes
        // size 2 and moves it to 7, the end.
        const std::size_t size = std::stoul(text.substr(at), &digits);
        const std::string part = text.substr(at + digits + 1, size);
        at += digits + 1 + size;
        return part;
    };
    Entries entries;
    while (at < text.size()) {
        // Fetched in a statement of its own, since an assignment evaluates its right side first
        // and would take the value for the key.
        std::string key = next();
        entries[std::move(key)] = next();
    }
    return entries;
}

} // namespace

// Both files are read anew for each question: they are small, the questions are rare, and no secret stays in memory.
struct Secrets::State {
    std::mutex mutex;

    static std::string keyFile() { return files().writablePath() + "secrets.key"; }
    static std::string dataFile() { return files().writablePath() + "secrets"; }

    static Entries read() {
        const std::string data = files().readText(dataFile());
        if (data.empty()) return {};
        const std::string key = files().readText(keyFile());
        const std::optional<std::string> plain = key.size() == KeySize ? unseal(key, data) : std::nullopt;
        if (!plain) log("The secrets in %s cannot be read with their key", dataFile().c_str());
        return plain ? unpack(*plain) : Entries();
    }

    static void write(const Entries& entries) {
        std::string error = "no key";
        const std::string key = ownKey(error);
        const std::string data = key.empty() ? std::string() : seal(key, pack(entries));
        if (data.empty() || !PartFile::write(dataFile(), data, 0600, error))
            log("Cannot write the secrets to %s: %s", dataFile().c_str(), error.c_str());
    }

    // Made at the first secret.
    static std::string ownKey(std::string& error) {
        std::string key = files().readText(keyFile());
        if (key.size() == KeySize) return key;
        key.assign(KeySize, '\0');
        // A key that cannot be stored is not used: what it sealed could not be opened again.
        if (RAND_bytes(bytes(key), int(KeySize)) != 1 || !PartFile::write(keyFile(), key, 0600, error)) return {};
        return key;
    }
};

Secrets::Secrets()
    : state_(std::make_unique<State>()) {}

Secrets::~Secrets() = default;

std::string Secrets::get(const std::string& key) const {
    std::lock_guard lock(state_->mutex);
    const Entries entries = State::read();
    const auto found = entries.find(key);
    return found == entries.end() ? std::string() : found->second;
}

void Secrets::set(const std::string& key, const std::string& value) {
    std::lock_guard lock(state_->mutex);
    Entries entries = State::read();
    const auto [place, isNew] = entries.try_emplace(key, value);
    // try_emplace() leaves an old value alone, so it can still be compared; setting the same value
    // again writes no file.
    if (!isNew && place->second == value) return;
    place->second = value;
    State::write(entries);
}

void Secrets::remove(const std::string& key) {
    std::lock_guard lock(state_->mutex);
    Entries entries = State::read();
    if (entries.erase(key)) State::write(entries);
}

Secrets& secrets() {
    static Secrets secrets;
    return secrets;
}

} // namespace engine
