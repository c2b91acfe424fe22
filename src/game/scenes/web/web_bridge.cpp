/*
 * Lets the client's own pages speak through the addresses they go to. Before a page is loaded,
 * rewrite() turns its scripts' targets into addresses on the bridge host; when the page goes to
 * one, read() takes the campaign, the way back or the typed code out of it.
 */
#include "game/scenes/web/web_bridge.h"

#include <cstdint>

#include "data/constants/const_vars.h"
#include "platform/web/web_view.h"
#include "protocol/web_request_helper.h"

namespace WebBridge {
namespace {

constexpr std::string_view CAMPAGINLIST = "campaginlist_", HISTORY_BACK = "back", CODE = "parameter_code=";
constexpr std::string_view GO_TO = "window.location.href ='", GO_TO_CODE = "window.location.href = '";
constexpr std::string_view TYPED_CODE = "parameter_code=' + document.getElementsByName('code')[0].value";
constexpr auto NOWHERE = std::string_view::npos;

// An empty rest is still a value; nullopt means that the word does not occur.
std::optional<std::string_view> after(std::string_view text, std::string_view word) {
  const std::size_t at = text.find(word);
  if (at == NOWHERE) return std::nullopt;
  return text.substr(at + word.size());
}

// Whatever is no digit counts as 0.
int numberOf(std::string_view digits) {
  // Unsigned, because a number that is too long then wraps, where a signed one would be undefined.
  // "1x" gives 10, and an empty text 0.
  std::uint32_t number = 0;
  for (const char digit : digits) number = number * 10 + (digit >= '0' && digit <= '9' ? unsigned(digit - '0') : 0);
  return int(number);
}

}  // namespace

std::string rewrite(std::string html) {
  const std::string goToBridge = std::string(GO_TO) + "http://" + platform::BRIDGE_HOST + '?';
  const std::string choice = std::string(GO_TO) + kv_ConstVars::HTMLSTRINGHELPER_STR_JAVASCRIPT_PARAMETER;
  // Just the beginning is exchanged, so the parameter stays behind the question mark as the query.
  // The search goes on behind the inserted address.
  for (auto at = html.find(choice); at != NOWHERE; at = html.find(choice, at + goToBridge.size()))
    html.replace(at, GO_TO.size(), goToBridge);
  // This script has a space after its equals sign, so the search above misses it. Its first
  // occurrence alone is changed.
  if (const auto at = html.find(std::string(GO_TO_CODE).append(TYPED_CODE)); at != NOWHERE)
    html.replace(at, GO_TO_CODE.size(), goToBridge);
  return html;
}

Request read(std::string_view location) {
  const std::string decoded = qd_WebRequestHelper::DeCodeURL(location);
  Request request;
  if (const auto value = after(decoded, kv_ConstVars::HTMLSTRINGHELPER_STR_JAVASCRIPT_PARAMETER)) {
    request.goesBack = *value == HISTORY_BACK;
    if (value->find(CAMPAGINLIST) != NOWHERE) {
      // The number stands between the first underscore and the next, or the end:
      // "campaginlist_12_x" leaves "12_x" and then 12.
      const std::string_view rest = value->substr(value->find('_') + 1);
      request.campaign = numberOf(rest.substr(0, rest.find('_')));
    }
  }
  if (const auto code = after(decoded, CODE)) request.code = std::string(*code);
  return request;
}

}  // namespace WebBridge
