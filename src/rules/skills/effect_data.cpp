/*
 * Keeps an effect's parameters as typed slots, so that their texts are parsed once and later
 * questions only search by type. An effect starts with empty slots; SetParam fills them one by
 * one, and a state effect also gets its times from SettingAttribute. Both return false for data
 * they refuse.
 */
#include "rules/skills/effect_data.h"

#include <algorithm>

#include "data/tables/combat/state_effect_tables.h"
#include "rules/skills/effect_values.h"

namespace {

// Only the three kinds that hold names can fail. Any other text gives a number: "12abc" reads as
// 12, and "abc" as 0.
std::optional<double> readValue(int type, std::string_view text) {
  switch (type) {
    case SkillFunctionType::MONSTER:
      return kv_EffectName(text, MonsterCID::names());
    case SkillFunctionType::TOTEM:
      return kv_EffectName(text, TotemInfoCID::names());
    case SkillFunctionType::STATE_CATEGORY:
      return kv_EffectName(text, SkillStateCategoryType::names());
    default:
      return kv_EffectNumber(text);
  }
}

}  // namespace

bool vs_SEffectData::SetParam(vs_SEffectData& data, std::size_t index, int type, std::string_view value) {
  if (type <= SkillFunctionType::None) return true;  // an empty cell reads as -1
  const std::optional<double> number = readValue(type, value);
  if (!number || index >= SLOTS) return false;
  data.m_slots[index] = {type, *number};
  return true;
}

// Unused slots have type None, so asking for None finds the first free one.
const vs_SEffectData::Slot* vs_SEffectData::find(int type) const {
  const auto slot = std::ranges::find(m_slots, type, &Slot::type);
  return slot == m_slots.end() ? nullptr : &*slot;
}

// A stored 0 looks the same as a missing type; has() tells them apart.
double vs_SEffectData::value(int type) const {
  const Slot* slot = find(type);
  return slot ? slot->value : 0;
}

vs_SkillEffectData::vs_SkillEffectData(const kv_SkillEffectGroupInfoType& group, const kv_SkillEffectInfoType& row)
    : vs_SEffectData(row.m_cidKey), m_group(&group), m_row(&row) {}

vs_StateEffectData::vs_StateEffectData(const kv_StateEffectGroupInfoType& group, const kv_StateEffectInfoType& row)
    : vs_SEffectData(row.m_cidKey), m_group(&group), m_row(&row) {}

bool vs_StateEffectData::SettingAttribute(int duration, int interval) {
  // Tested before anything is written, so a refused call keeps the old times. A negative level is
  // caught here because Level() would turn -1 into 4294967295.
  if (duration < 0 || m_row->m_nLevel < 0) return false;
  m_duration = std::uint32_t(duration);
  m_interval = interval;
  return true;
}

std::uint32_t vs_StateEffectData::Level() const { return std::uint32_t(m_row->m_nLevel); }
