/*
 * Sends web requests and decodes what comes back. The RequestTo functions join a configured base
 * with the path and hand form, loader and headers to request(), which picks the HTTP call;
 * answeredBy() later turns the answer into loader calls. RequestToAPI() alone puts
 * showServerError() in front of the loader. DeCodeURL() and unescape() rest on takeEscape(), which
 * takes an escape off the front of a view or leaves the view alone.
 */
#include "protocol/web_request_helper.h"

#include <fmt/format.h>

#include <charconv>
#include <nlohmann/json.hpp>
#include <optional>

#include "base/text/json.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "protocol/login_session.h"

namespace {

using Web = qd_WebRequestHelper;

constexpr std::uint32_t TID_SERVER_ERROR = 7120193, TID_CLOSE = 7120496;
constexpr char32_t DAMAGED = 0xFFFD;

// Without a configuration this gives an empty text, so an address built from it is only the path.
std::string configured(const std::string& (kv_CoreConfig::*value)() const) {
  return kv_CoreConfig::INST ? (kv_CoreConfig::INST->*value)() : "";
}

platform::HttpFields sessionHeader() {
  const auto session = kv_LoginSession();
  if (!session || session->GameSessionKey().empty()) return {};
  return {{"Gsk", session->GameSessionKey()}};
}

platform::HttpCall answeredBy(Web::Loader loader) {
  return [loader = std::move(loader)](platform::HttpAnswer& answer) {
    // The status goes first and is left out when it is 0; then exactly one of complete and ioError
    // is called.
    if (answer.status) loader.httpStatus(answer.status);
    answer.ok() ? loader.complete(answer.body) : loader.ioError(answer.error);
  };
}

void request(const std::string& url, const Web::Form& form, Web::Loader loader, Web::Method method,
             const platform::HttpFields& headers) {
  if (method == Web::GET)
    return platform::httpGet(platform::withQuery(url, form), answeredBy(std::move(loader)), headers);
  (method == Web::POST_ONCE ? platform::httpPostOnce : platform::httpPost)(url, form, answeredBy(std::move(loader)),
                                                                           headers);
}

// Takes the lead and so many hexadecimal digits off the text, if it begins with them.
std::optional<char32_t> takeEscape(std::string_view& text, std::string_view lead, std::size_t digits) {
  const std::size_t size = lead.size() + digits;
  if (!text.starts_with(lead) || text.size() < size) return std::nullopt;
  unsigned value = 0;
  // from_chars stops at the first character that is no hexadecimal digit, so "%4G" ends early and
  // is refused with the text untouched, while "%41" gives 0x41.
  if (std::from_chars(text.data() + lead.size(), text.data() + size, value, 16).ptr != text.data() + size)
    return std::nullopt;
  text.remove_prefix(size);
  return value;
}

void moveByte(std::string_view& from, std::string& to) {
  to += from.front();
  from.remove_prefix(1);
}

// Takes the escapes of one whole character off the text and gives it, or takes and gives nothing.
std::string takeEscapedCharacter(std::string_view& text) {
  std::string bytes;
  // Works on a copy of the view, because text may move on only after a whole character. Four bytes
  // are the longest one in UTF-8.
  for (std::string_view rest = text; bytes.size() < 4;) {
    const auto byte = takeEscape(rest, "%", 2);
    if (!byte) break;
    // A character is whole once mend() changes nothing: the first byte of "%C3%A9" is not valid
    // alone, so the loop takes the second and gives é.
    std::string mended = bytes += char(*byte);
    qd_StringHelper::mend(mended);
    if (mended == bytes) return text = rest, bytes;
  }
  return "";
}

void showServerError(std::string_view answerText) {
  const nlohmann::json answer = Web::GetDecodedJsonValue(Web::unescape(answerText));
  // A text that was no JSON is null by now, and find() gives end() for null and for lists, so both
  // leave here.
  const auto code = answer.find("code");
  if (code == answer.end()) return;
  if (*code != kv_ConstVars::DUNNETHELPER_RESULT_CODE_SERVER_ERROR &&
      *code != kv_ConstVars::DUNNETHELPER_RESULT_CODE_DB_ERROR)
    return;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  if (const auto session = kv_LoginSession(); session && texts.GetInfo(TID_SERVER_ERROR))
    session->openModalPopup(texts.GetFormat(TID_SERVER_ERROR, code->get<std::string>()), texts.Get(TID_CLOSE));
}

}  // namespace

void qd_WebRequestHelper::dispose() {
  // A helper made later has taken INST over and must keep it.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void qd_WebRequestHelper::RequestToAPI(const std::string& apiURL, const Form& urlParams, Loader loader,
                                       Method methodType) {
  // The capture copies the old callback before the assignment replaces it, so the wrapper calls
  // the caller's function and not itself.
  loader.complete = [complete = loader.complete](std::string& text) {
    showServerError(text);
    complete(text);
  };
  request(APIRequestURL() + apiURL, urlParams, std::move(loader), methodType, sessionHeader());
}

void qd_WebRequestHelper::RequestToBilling(const std::string& apiURL, const Form& urlParams, Loader loader,
                                           Method methodType) {
  request(BillingRequestURL() + apiURL, urlParams, std::move(loader), methodType, sessionHeader());
}

void qd_WebRequestHelper::RequestToServerList(const std::string& apiURL, const Form& urlParams, Loader loader,
                                              Method methodType) {
  request(APIRequestURL() + apiURL, urlParams, std::move(loader), methodType, sessionHeader());
}

void qd_WebRequestHelper::RequestToDunnet(const std::string& apiURL, const Form& urlParams, Loader loader,
                                          Method methodType) {
  request(DunnetRequest() + apiURL, urlParams, std::move(loader), methodType, {});
}

std::string qd_WebRequestHelper::APIRequestURL() { return configured(&kv_CoreConfig::api_request); }
std::string qd_WebRequestHelper::BillingRequestURL() { return configured(&kv_CoreConfig::billing_request); }
std::string qd_WebRequestHelper::DunnetRequest() { return configured(&kv_CoreConfig::dunnet_request); }
std::string qd_WebRequestHelper::PyxLoginPageURL() { return configured(&kv_CoreConfig::pyx_login_page); }
std::string qd_WebRequestHelper::ClientId() { return configured(&kv_CoreConfig::client_id); }

const std::string& qd_WebRequestHelper::RequestContentTypeJosn() {
  return kv_ConstVars::WEBREQUESTHELPER_REQUEST_CONTENTS_TYPE_JSON;
}

nlohmann::json qd_WebRequestHelper::GetDecodedJsonValue(std::string_view jsonData) {
  nlohmann::json value = kv_ParseJson(jsonData);
  if (value.is_discarded()) value = nullptr;
  return value;
}

std::optional<std::string> qd_WebRequestHelper::codeOf(std::string_view answer) {
  const nlohmann::json value = GetDecodedJsonValue(answer);
  if (!value.is_object()) return std::nullopt;
  const auto code = value.find("code");
  // A number as code gives the empty text too, where kv_WebAnswer::code() would give its digits.
  return code != value.end() && code->is_string() ? code->get<std::string>() : "";
}

std::string qd_WebRequestHelper::DeCodeURL(std::string_view strURL) {
  std::string plain;
  while (!strURL.empty()) {
    const std::string character = takeEscapedCharacter(strURL);
    // Of a broken escape only the % moves here; its digits follow as plain text in the next
    // rounds.
    if (character.empty()) moveByte(strURL, plain);
    plain += character;
  }
  return plain;
}

std::string qd_WebRequestHelper::unescape(std::string_view text) {
  std::string plain;
  while (!text.empty()) {
    auto unit = takeEscape(text, "%u", 4);
    if (!unit) unit = takeEscape(text, "%", 2);
    // Here "%e9" is the character U+00E9 by itself. Half a surrogate pair is no character and has
    // no UTF-8 form, so it becomes U+FFFD.
    if (unit) qd_StringHelper::appendCharacter(plain, *unit >= 0xD800 && *unit <= 0xDFFF ? DAMAGED : *unit);
    else moveByte(text, plain);
  }
  return plain;
}

std::string qd_WebRequestHelper::EnCodeURL(std::string_view strURL) {
  constexpr std::string_view KEPT = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.!~*'()";
  std::string encoded;
  // Goes byte by byte, so é becomes "%C3%A9". Without the cast a char above 0x7F could be negative
  // and be written with a minus sign.
  for (const char byte : strURL)
    encoded += KEPT.find(byte) != KEPT.npos ? std::string(1, byte) : fmt::format("%{:02X}", std::uint8_t(byte));
  return encoded;
}
