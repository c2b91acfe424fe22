#pragma once

#include <array>
#include <memory_resource>
#include <span>
#include <vector>

#include "rules/stats/stat_dictionary.h"

struct kv_SkillInfoType;
struct kv_StateEffectInfoType;

// The states that some passive skills leave together, one of each group: levels add up where the group stacks and the
// sum has a row, else the highest stays. The group's stack limit is not asked.
class kv_PassiveStates {
 public:
  kv_PassiveStates() { m_states.reserve(ROOM); }

  void add(const kv_SkillInfoType* skill);  // null adds nothing
  // The five passive keys. Rates are of the base, which may be a dragon form's.
  kv_StatDictionary stats(const kv_StatDictionary& base) const;

 private:
  static constexpr std::size_t ROOM = 40;  // more than a class and a weapon can fill; only beyond it is allocated

  void add(const kv_StateEffectInfoType& state, bool stacks);

  std::array<const kv_StateEffectInfoType*, ROOM> m_room;
  std::pmr::monotonic_buffer_resource m_memory{m_room.data(), sizeof m_room};
  std::pmr::vector<const kv_StateEffectInfoType*> m_states{&m_memory};
};

namespace kv_StatSkillFuncTable {

bool IsStatFunction(int type);  // a SkillFunctionType that screens show: stage A of the five stats

}  // namespace kv_StatSkillFuncTable

namespace qd_CharStatsHelper {

kv_StatDictionary GetPassiveSkillStat(const kv_StatDictionary& base, std::span<const kv_SkillInfoType* const> skills);

}  // namespace qd_CharStatsHelper
