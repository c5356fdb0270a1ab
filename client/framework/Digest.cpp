/*
 * Hashes the text with SHA-256 and returns the 32 bytes as base64 text.
 */
#include "framework/Digest.h"

#include "framework/StringUtil.h"

#include <openssl/evp.h>

#include <array>

namespace qel {

std::string digest(std::string_view text) {
    std::array<char, EVP_MAX_MD_SIZE> bytes{};
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), reinterpret_cast<unsigned char*>(bytes.data()), &length, EVP_sha256(),
               nullptr);
    // Passes on only the bytes written, not the whole buffer.
    return StringUtil::base64({bytes.data(), length});
}

} // namespace qel
