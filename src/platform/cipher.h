#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

// AES in Galois/counter mode, with a key of 16 or 32 bytes: nobody reads a sealed text without the key, or changes it
// unnoticed. Sealed bytes are a nonce of 12, the cipher text, as long as the clear one, and a tag of 16.
constexpr std::size_t SEALED_NONCE = 12, SEALED_TAG = 16;

bool isCipherKey(std::string_view key);  // of a length that serves
std::string seal(std::string_view key, std::string_view clear);
std::optional<std::string> unseal(std::string_view key, std::string_view sealed);  // none: damaged, or another key's

std::string randomBytes(std::size_t count);  // fit for keys

}  // namespace platform
