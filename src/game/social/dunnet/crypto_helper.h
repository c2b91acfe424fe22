#pragma once

#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>

// How texts travel between the client and the social service: sealed (platform/cipher.h) with the session's common key,
// then in the Base64 of web addresses without its "=". A request's fields are one JSON object.
namespace qd_CryptoHelper {

std::string EncryptRequestValue(std::string_view key, const nlohmann::json& fields);
std::optional<std::string> DecryptResponseValue(std::string_view key, std::string_view text);
std::string URLSafeBase64Decode(std::string_view text);  // empty for a text that is none

}  // namespace qd_CryptoHelper
