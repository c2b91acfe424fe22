/*
 * Gives action kinds their names and keeps a running total for each kind.
 */
#include "world/action_events/action_blackboard.h"

std::string_view kv_EActionData::toString(int kind) {
  constexpr std::string_view NAMES[] = {"",
                                        "skill_normal_add",
                                        "skill_normal_sub",
                                        "skill_condition_add",
                                        "skill_condition_sub",
                                        "state_normal_add",
                                        "state_normal_sub",
                                        "state_condition_add",
                                        "state_condition_sub"};
  // A kind added to the enum without a name here stops the build.
  static_assert(std::size(NAMES) == MAX);
  return IsValid(kind) ? NAMES[kind] : "";
}

void kv_ActionBlackboard::change(int kind, int first, std::uint32_t step) {
  if (!kv_EActionData::IsValid(kind)) return;
  int& slot = m_values[std::size_t(kind)];
  // Unsigned sums wrap, where signed overflow would be undefined. After a first 5, SubData with 3
  // adds the negated step and leaves 2.
  slot = slot == EMPTY_VALUE ? first : int(std::uint32_t(slot) + step);  // the server's numbers may overflow
}
