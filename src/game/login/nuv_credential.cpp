/*
 * Cuts the credential out of the answer by finding a word and skipping a fixed number of
 * characters.
 */
#include "game/login/nuv_credential.h"

namespace {

// These two give an empty text when there is no such place.
std::string_view after(std::string_view text, std::string_view word, std::size_t skipped) {
  // The length test keeps substr from throwing on a text that ends too early.
  const auto found = text.find(word);
  if (found == text.npos || text.size() - found < word.size() + skipped) return {};
  return text.substr(found + word.size() + skipped);
}

std::string_view beforeQuoteAnd(std::string_view text, char end) {
  const auto found = text.find(end);
  return found == text.npos || found == 0 ? std::string_view() : text.substr(0, found - 1);
}

}  // namespace

std::optional<NuvCredential> NuvCredential::read(std::string_view text) {
  NuvCredential credential;
  credential.code = after(text, "code", 3).substr(0, 3);
  if (credential.code.size() < 3) return std::nullopt;
  if (credential.code != "000") return credential;

  const std::string_view payload = beforeQuoteAnd(after(text, "payload", 3), '}');
  // In the header's example the inner calls leave "--1234 with its opening quote; skipping three
  // characters gives 1234.
  credential.viewerId = after(beforeQuoteAnd(after(payload, "viewer_Id", 2), ','), "", 3);
  credential.oneTimeToken = after(payload, "onetime_token", 3);
  if (credential.viewerId.empty() || credential.oneTimeToken.empty()) return std::nullopt;
  return credential;
}
