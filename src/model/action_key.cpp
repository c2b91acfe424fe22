/*
 * Converts the numbers of action states, and the animation keys built from a state and a
 * sub-number, to text and back. NAMES serves both directions, a state's place in it being its
 * number. The animation functions add or take off the suffix and leave the state to toString and
 * toUint. Text that names no state comes back as UNKNOWN, which AnimationStringToType passes on
 * unchanged.
 */
#include "model/action_key.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "base/maths/numbers.h"

namespace {

// IDLE stands at place 3 and so means state 3. A new name must go where its number is, and its
// spelling is what toUint matches.
constexpr std::array<std::string_view, kv_FsmType::MAX + 1> NAMES{"NIL",
                                                                  "DUMMY",
                                                                  "TEST_RESOURCE",
                                                                  "IDLE",
                                                                  "MOVE",
                                                                  "ATTACK",
                                                                  "SKILL_CASTING",
                                                                  "SKILL_LAUNCH",
                                                                  "PHYSICAL_LAUNCH",
                                                                  "PHYSICAL_STATEEFEFCT",
                                                                  "ABNORMAL",
                                                                  "DAMAGE",
                                                                  "DIE",
                                                                  "COLLECT",
                                                                  "SOCIAL",
                                                                  "WORKING",
                                                                  "PORTRAIT",
                                                                  "BUILDING",
                                                                  "IDLE_IN_BATTLE",
                                                                  "MOVE_IN_BATTLE",
                                                                  "APPEAR",
                                                                  "DISAPPEAR",
                                                                  "SNAPSHOT",
                                                                  "FISHING_IDLE",
                                                                  "FISHING_CASTING",
                                                                  "FISHING_REELING",
                                                                  "FISHING_ABNORMAL",
                                                                  "RUN_AWAY",
                                                                  "MOVE_TO_ATTACK",
                                                                  "MOVE_PATH",
                                                                  "RESURRECTION",
                                                                  "MAX"};
// A name lost or added further up shifts these two and stops the build. Two names swapped
// elsewhere are not noticed.
static_assert(NAMES[kv_FsmType::SNAPSHOT] == "SNAPSHOT" && NAMES[kv_FsmType::MAX] == "MAX");

// toString writes these as digits, while toUint still knows them by name.
constexpr std::uint32_t NUMBERS_ONLY[] = {kv_FsmType::NIL,           kv_FsmType::DUMMY,
                                          kv_FsmType::TEST_RESOURCE, kv_FsmType::MOVE_TO_ATTACK,
                                          kv_FsmType::MOVE_PATH,     kv_FsmType::MAX};

}  // namespace

std::string kv_FsmType::toString(std::uint32_t state) {
  // The bound keeps the index below inside NAMES; a state past the table comes out as digits.
  const bool isNamed = state < NAMES.size() && std::ranges::find(NUMBERS_ONLY, state) == std::end(NUMBERS_ONLY);
  return isNamed ? std::string(NAMES[state]) : std::to_string(state);
}

std::uint32_t kv_FsmType::toUint(std::string_view name) {
  // The two link animations are not in NAMES, so they have to be compared on their own.
  if (name == "BEGIN_LINK_ANIMATION") return BEGIN_LINK_ANIMATION;
  if (name == "END_LINK_ANIMATION") return END_LINK_ANIMATION;
  const auto found = std::ranges::find(NAMES, name);
  return found == NAMES.end() ? UNKNOWN : std::uint32_t(found - NAMES.begin());
}

std::string kv_FsmType::AnimationTypeToString(std::uint32_t actionKey) {
  // State 3 with sub-number 7 gives IDLE_007. Both parts are cut to 8 bits, so the suffix never
  // needs more than three digits.
  return fmt::format("{}_{:03}", toString(GetFsmType(actionKey) & 0xFF), GetSubType(actionKey) & 0xFF);
}

std::uint32_t kv_FsmType::AnimationStringToType(std::string_view text) {
  std::uint32_t sub = 0;
  // Splits at the last underscore, because the names contain some themselves.
  if (const std::size_t line = text.rfind('_'); line != text.npos && line > 0) {
    const std::string_view suffix = text.substr(line + 1);
    const std::uint32_t number = kv_ToUint(kv_TextNumber(suffix));
    // A 0 can also mean that the suffix is no number, so only these spellings of zero count as
    // one. IDLE_007 gives IDLE and 7, IDLE_000 gives IDLE and 0, while MOVE_IN_BATTLE stays whole
    // with sub-number 0.
    if (number > 0 || suffix == "0" || suffix == "00" || suffix == "000") sub = number, text = text.substr(0, line);
  }
  const std::uint32_t state = toUint(text);
  return state == UNKNOWN ? UNKNOWN : MakeAnimationType(state, sub & 0xFF);
}
