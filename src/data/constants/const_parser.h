#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

// One entry of kv_ConstVars or kv_ConstTIDs, by the name that files give it.
struct kv_Constant {
  struct Fixed {};  // no file changes it
  std::string_view name;
  std::variant<Fixed, std::int32_t*, std::uint32_t*, double*, std::string*> value;
  int placeholders = 0;                         // {0}, {1} … that the text of an id must hold
  bool (*accepts)(std::string_view) = nullptr;  // what a file may put there; null: anything
};

// Reads a constant file: a JSON object whose members replace the constants of the same name.
//
// A value of another kind than the constant's is converted, never refused: numbers wrap at 32 bits, a text that is no
// number gives 0 (NaN for a fraction). But a constant that names a file or a part of a web address keeps its value
// unless the new one can be that, or whoever changes the file would reach the player's files and session keys. Each
// change and whatever looks like a mistake gets a diagnostic line.
namespace kv_ConstParser {

std::span<const kv_Constant> Vars();  // kv_ConstVars
std::span<const kv_Constant> TIDs();  // kv_ConstTIDs

// False if the text is no JSON object; then no constant changes. An empty text changes nothing either.
bool LoadFromBuffer(std::span<const kv_Constant> constants, std::string_view json);

}  // namespace kv_ConstParser
