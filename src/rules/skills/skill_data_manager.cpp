/*
 * Turns the rows of the effect tables into ready effects and keeps them in two maps by id. Init()
 * takes the state effects first, then the skill effects. Each row is joined with its group, given
 * its parameters and then either stored or reported. The finders return pointers into the maps, so
 * nobody may hold one across dispose().
 */
#include "rules/skills/skill_data_manager.h"

#include <fmt/format.h>

#include "base/debugger.h"
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"

namespace {

constexpr int LAST_SKILL_EFFECT_GROUP = 20;
// Both ends belong to a span. Ids in between are refused: 2002, for one, lies in none.
constexpr std::pair<int, int> STATE_EFFECT_GROUPS[] = {{1, 10},      {1001, 1023}, {2000, 2001},
                                                       {2003, 2028}, {3001, 3043}, {4001, 4009}};

bool setParams(auto& data) {
  const auto& types = data.GetGroupInfo().m_vecParam_Type;
  const auto& values = data.GetEffectInfo().m_vecParam_Value;  // one that it lacks reads as ""
  // Type and value belong together by position. The first one refused ends the loop and leaves the
  // effect half set, so callers must drop it.
  for (std::size_t i = 0; i < types.size(); ++i)
    if (!vs_SEffectData::SetParam(data, i, types[i].m_eParam_Type, values[i].m_Param_Value)) return false;
  return true;
}

void reportUnusable(std::string_view table, auto cid) {
  kv_Debugger::FatalPrint(kv_BugReportCategory::Resource,
                          fmt::format("{}: the row {} cannot be used", table, cid.names().name(cid)));
}

}  // namespace

bool vs_SkillDataManager::Init() {
  // Kept in a variable, so that a bad state effect doesn't stop the skill effects from being read.
  // In one && with this call first, it would.
  const bool areStatesWhole = InitStateEffect();
  return InitSkillEffect() && areStatesWhole;
}

bool vs_SkillDataManager::InitStateEffect() {
  bool isWhole = true;
  for (const auto& row : kv_DataFactory::StateEffect()) {
    const auto* group = kv_DataFactory::StateEffectGroup().Get(row.m_cidGroup);
    // The effect is built from the group, so a row without one has to be left before that.
    if (!group || !IsValidStateEffectGroup(row.m_cidGroup)) continue;
    vs_StateEffectData data(*group, row);
    if (data.SettingAttribute(row.m_nDuration, row.m_nInterval) && setParams(data)) {
      // An id that is already there keeps its first effect, as emplace doesn't overwrite.
      m_stateEffects.emplace(data.EffectCID(), data);
    } else {
      reportUnusable("StateEffectInfo", row.m_cidKey);
      isWhole = false;
    }
  }
  return isWhole;
}

bool vs_SkillDataManager::InitSkillEffect() {
  bool isWhole = true;
  for (const auto& row : kv_DataFactory::SkillEffect()) {
    const auto* group = kv_DataFactory::SkillEffectGroup().Get(row.m_cidGroup);
    if (!group || !IsValidSkillEffectGroup(row.m_cidGroup)) continue;
    vs_SkillEffectData data(*group, row);
    // Skill effects take no duration or interval, so the parameters alone decide.
    if (setParams(data)) {
      m_skillEffects.emplace(data.EffectCID(), data);
    } else {
      reportUnusable("SkillEffectInfo", row.m_cidKey);
      isWhole = false;
    }
  }
  return isWhole;
}

void vs_SkillDataManager::dispose() {
  m_skillEffects.clear();
  m_stateEffects.clear();
  kv_IBase::dispose();
}

const vs_SkillEffectData* vs_SkillDataManager::FindSkillEffect(int effectCid) const {
  return kv_ValueAt(m_skillEffects, effectCid);
}

const vs_StateEffectData* vs_SkillDataManager::FindStateEffect(int effectCid) const {
  return kv_ValueAt(m_stateEffects, effectCid);
}

// Goes from group and level to the id of a row, and from there to the map. So it also finds
// nothing where the level exists but Init() left its row out.
const vs_StateEffectData* vs_SkillDataManager::FindStateEffectWithLevel(int groupCid, std::uint32_t level) const {
  const auto* row = kv_StateEffectLevelTable::INST().Get(groupCid, int(level));
  return row ? FindStateEffect(row->m_cidKey) : nullptr;
}

bool vs_SkillDataManager::IsValidSkillEffectGroup(int groupCid) {
  return groupCid >= 1 && groupCid <= LAST_SKILL_EFFECT_GROUP;
}

bool vs_SkillDataManager::IsValidStateEffectGroup(int groupCid) {
  return std::ranges::any_of(STATE_EFFECT_GROUPS,
                             [&](auto span) { return span.first <= groupCid && groupCid <= span.second; });
}
