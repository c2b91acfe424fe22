/*
 * Seals a request's JSON and writes it as Base64 for web addresses, and turns an answer's text
 * back the same way.
 */
#include "game/social/dunnet/crypto_helper.h"

#include <nlohmann/json.hpp>

#include "base/text/base64.h"
#include "platform/cipher.h"

namespace qd_CryptoHelper {

std::string EncryptRequestValue(std::string_view key, const nlohmann::json& fields) {
  // Bytes that are no valid UTF-8 are replaced, where dump would otherwise throw.
  constexpr auto MENDED = nlohmann::json::error_handler_t::replace;
  return Base64::encodeForUrl(platform::seal(key, fields.dump(-1, ' ', false, MENDED)));
}

std::optional<std::string> DecryptResponseValue(std::string_view key, std::string_view text) {
  return platform::unseal(key, URLSafeBase64Decode(text));
}

std::string URLSafeBase64Decode(std::string_view text) { return Base64::decode(text).value_or(""); }

}  // namespace qd_CryptoHelper
