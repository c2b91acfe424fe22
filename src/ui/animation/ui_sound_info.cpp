/*
 * Turns a control's sounds into one line of text and back. Reading cuts out each closed inner
 * body, splits it at the commas and sets fields by their key letter; write produces the same form
 * and refuses names that reading would cut or change.
 */
#include "ui/animation/ui_sound_info.h"

#include <fmt/format.h>

#include "base/maths/numbers.h"

namespace {

constexpr auto NOWHERE = std::string_view::npos;

// "k:12". Of the characters before the colon the last key letter counts.
void readItem(std::string_view item, kv_UISoundInfo& info) {
  // Without a colon the whole item is searched for a key letter, and its value is empty.
  const std::size_t colon = item.find(':'), key = item.substr(0, colon).find_last_of("nkcptad");
  if (key == NOWHERE) return;
  const std::string_view value = colon == NOWHERE ? "" : item.substr(colon + 1);
  const double number = kv_LeadingNumber(value);
  const char letter = item[key];
  if (letter == 'n') info.Name = value;
  if (letter == 'k') info.Key = kv_ToInt(number);
  if (letter == 'c') info.Category = kv_ToInt(number);
  if (letter == 'p') info.PlayType = kv_ToInt(number);
  if (letter == 't') info.Trigger = kv_ToInt(number);
  if (letter == 'a') info.TargetAni = value;
  if (letter == 'd') info.Delay = number;
}

kv_UISoundInfo readBody(std::string_view body) {
  kv_UISoundInfo info;
  for (std::size_t comma; (comma = body.find(',')) != NOWHERE; body.remove_prefix(comma + 1))
    readItem(body.substr(0, comma), info);
  // The last item has no comma after it, so the loop leaves it over: of "n:tap,k:1" this is "k:1".
  readItem(body, info);
  return info;
}

}  // namespace

// The name before a body is passed over: the record has its own.
std::vector<kv_UISoundInfo> kv_UISoundText::read(std::string_view text) {
  std::vector<kv_UISoundInfo> infos;
  const std::size_t opening = text.find('{');
  if (opening == NOWHERE) return infos;
  std::optional<std::string> body;
  for (const char c : text.substr(opening + 1)) {
    // A closing brace outside a body ends the list, and a body still open when the text ends is
    // never added.
    if (c == '}' && !body) break;
    if (c == '}') infos.push_back(readBody(*body)), body.reset();
    else if (c == '{' && !body) body.emplace();
    else if (c != '{' && c != ' ' && body) *body += c;
  }
  return infos;
}

std::optional<std::string> kv_UISoundText::write(const std::vector<kv_UISoundInfo>& infos) {
  std::string records;
  for (const kv_UISoundInfo& info : infos) {
    // Spaces are refused because read drops them: "my tap" would come back as "mytap".
    if ((info.Name + info.TargetAni).find_first_of(" ,:{}") != NOWHERE) return std::nullopt;
    if (!records.empty()) records += ',';
    records += fmt::format("{0}:{{n:{0},k:{1},c:{2},p:{3},t:{4},a:{5},d:{6}}}", info.Name, info.Key, info.Category,
                           info.PlayType, info.Trigger, info.TargetAni, kv_NumberText(info.Delay));
  }
  // No sounds give "{}", which read turns back into an empty list.
  return '{' + records + '}';
}
