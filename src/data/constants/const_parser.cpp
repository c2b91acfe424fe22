/*
 * Writes the members of a JSON object into the variables that the constants point to.
 * LoadFromBuffer() finds the constant for each member by name, and apply() decides whether the
 * value may replace the old one. Store then converts it by the type of the pointer in the variant,
 * not by the type in the JSON. The constants themselves stay unchanged; only what they point to is
 * written.
 */
#include "data/constants/const_parser.h"

#include <map>
#include <nlohmann/json.hpp>

#include "base/maths/numbers.h"
#include "base/text/json.h"
#include "platform/system/facts.h"
#include "platform/trace.h"

namespace {

using Json = nlohmann::json;

double toNumber(const Json& value) {
  if (value.is_string()) return kv_TextNumber(value.get_ref<const std::string&>());
  if (value.is_boolean()) return value.get<bool>();
  return value.is_number() ? value.get<double>() : 0;
}

// Numbers pass through double, so a whole number beyond 2^53 loses digits: 9007199254740993
// becomes 9007199254740992. Null gives an empty text.
std::string toText(const Json& value) {
  if (value.is_string()) return value.get<std::string>();
  if (value.is_boolean()) return value.get<bool>() ? "true" : "false";
  return value.is_number() ? kv_NumberText(value.get<double>()) : "";
}

struct Store {
  const Json& from;
  // std::visit needs an overload for each alternative, though apply() returns before a fixed
  // constant gets here.
  void operator()(kv_Constant::Fixed) const {}
  void operator()(std::int32_t* to) const { *to = kv_ToInt(toNumber(from)); }
  void operator()(std::uint32_t* to) const { *to = kv_ToUint(toNumber(from)); }
  void operator()(double* to) const { *to = toNumber(from); }
  void operator()(std::string* to) const { *to = toText(from); }
};

struct Print {
  std::string operator()(kv_Constant::Fixed) const { return "fixed"; }
  std::string operator()(const std::string* value) const { return *value; }
  std::string operator()(const auto* value) const { return kv_NumberText(*value); }
};

void apply(const kv_Constant& constant, const Json& value) {
  // The test sees the text after conversion, just as Store would write it, so a number or a
  // boolean cannot slip past it. Objects and arrays are refused for each constant, as they have no
  // conversion.
  const bool isText = std::holds_alternative<std::string*>(constant.value);
  if (std::holds_alternative<kv_Constant::Fixed>(constant.value) || value.is_structured() ||
      (constant.accepts && !constant.accepts(toText(value))))
    return platform::trace("constant {} keeps its value: {} cannot replace it", constant.name, value.dump());
  // This is only a warning; the value is stored all the same.
  if (!isText && value.is_string() && std::isnan(toNumber(value)))
    platform::trace("constant {} wants a number, not \"{}\"", constant.name, toText(value));

  // Store overwrites the variable in place, so the old value must be turned into text first.
  const std::string before = std::visit(Print(), constant.value);
  std::visit(Store{value}, constant.value);
  const std::string after = std::visit(Print(), constant.value);
  if (platform::facts().debugging && before != after)  // there are hundreds
    platform::trace("[ Constant Change ]  {}  ::  {}  >>  {}", constant.name, before, after);
}

}  // namespace

bool kv_ConstParser::LoadFromBuffer(std::span<const kv_Constant> constants, std::string_view json) {
  if (json.empty()) return true;
  const Json file = kv_ParseJson(json);
  if (!file.is_object()) return false;
  std::map<std::string_view, const kv_Constant*> named;
  // If two constants share a name, emplace keeps the first one.
  for (const kv_Constant& constant : constants) named.emplace(constant.name, &constant);
  // nlohmann::json sorts members by name, so they are applied in that order and not in the order
  // of the file.
  for (const auto& [name, value] : file.items()) {
    const auto found = named.find(name);
    if (found != named.end()) apply(*found->second, value);
    else platform::trace("no constant is called {}", name);
  }
  return true;
}
