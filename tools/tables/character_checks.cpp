/*
 * Goes through the tables of classes, player characters, fellows, monsters and dragons, looking
 * for ids that lead to no row and for numbers that make no sense in a fight. The public checks
 * share no state but the findings they are given and only append to them, so their order decides
 * nothing but the order of the lines. The helpers for looks, rates and blows keep the rules the
 * same for players, fellows and monsters.
 */
#include <fmt/format.h>

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/derived_tables.h"
#include "tables/checks.h"

namespace {

// A reviver has to stand nearer than the skill reaches, by as much.
constexpr int RESURRECTION_MARGIN = 30;

// A class without a row gives false just like a class without a look of that gender, so callers
// report both cases with one line.
bool hasLook(int class_, int gender) {
  const auto* row = kv_DataFactory::Class().Get(class_);
  return row && std::ranges::any_of(row->m_vecClass_ResourceInfo,
                                    [&](const auto& look) { return look.m_eResourceGender == gender; });
}

// Both ends are allowed: 0 and 10000 pass, while -1 and 10001 are reported.
void checkRate(Findings& findings, std::string_view table, int row, std::string_view what, int rate) {
  if (rate < 0 || rate > 10000) findings.add(table, row, fmt::format("its {} of {} is no share of 10000", what, rate));
}

// Blows are multiplied with these, so 0 never hits and never hurts.
void checkBlows(Findings& findings, std::string_view table, int row, const auto& combat) {
  // 10000 leaves a blow as it is, so 15000 makes it half as strong again and 8000 would cut it to
  // four fifths. Rows without an attack are passed over, as they have no blow to weaken.
  if (combat.m_nBasic_Attack > 0 && combat.m_nBasic_Critical_Value < 10000)
    findings.add(table, row, fmt::format("a critical value of {} makes blows weaker", combat.m_nBasic_Critical_Value));
  checkRate(findings, table, row, "critical rate", combat.m_nBasic_Critical_Rate);
}

}  // namespace

void checkPlayers(Findings& findings) {
  // A class whose resurrection skill has no row is passed over here. With the margin of 30, a
  // reach of 30 is reported and one of 31 passes.
  for (const auto& row : kv_DataFactory::Class())
    if (const auto* skill = kv_DataFactory::Skill().Get(row.m_cidResurrection_Skill_ID);
        skill && skill->m_nCast_Max_Distance <= RESURRECTION_MARGIN)
      findings.add("ClassInfo", row.m_cidKey, "nobody is near enough to revive it");
  for (const auto& row : kv_DataFactory::PC()) {
    // A player character and its class share one id, which is why the key of this table is looked
    // up in the other.
    if (!kv_DataFactory::Class().Get(row.m_cidKey)) findings.add("PCInfo", row.m_cidKey, "no class has its id");
    checkBlows(findings, "PCInfo", row.m_cidKey, row.m_Basic_Combat);
  }
  for (const auto& row : kv_DataFactory::CharacterMaingInfo()) {
    if (row.m_eCategoryType != CharacterMakingCategoryType::Class) continue;
    // The base class serves as the id of a player character here and as the id of a class in the
    // next check, so it has to be found in both tables.
    if (!kv_DataFactory::PC().Get(row.m_cidBaseClass))
      findings.add("CharacterMakingInfo", row.m_cidKey, "no player character has the id of its class");
    if (!hasLook(row.m_cidBaseClass, row.m_eGender))
      findings.add("CharacterMakingInfo", row.m_cidKey, "its class has no look for that gender");
  }
  for (const auto& row : kv_DataFactory::PCClassChangeInfo())
    if (row.m_cidChange_PCCID != row.m_cidKey)
      findings.add("PCClassChangeInfo", row.m_cidKey, "its player character has another id than the class");
}

void checkFellows(Findings& findings) {
  for (const auto& row : kv_DataFactory::Fellow()) {
    if (!hasLook(row.m_cidFellow_Basic_Class, row.m_eFellow_Gender))
      findings.add("FellowNPCInfo", row.m_cidKey, "its class has no look for its gender");
    if (!kv_DataFactory::FellowClassLevelUpRarity().Get(row.m_eFellow_Rarity))
      findings.add("FellowNPCInfo", row.m_cidKey, "nobody knows what it costs to reinforce its rarity");
    checkBlows(findings, "FellowNPCInfo", row.m_cidKey, row.m_Basic_Combat);
  }
  // This table is read through one fixed row, so a finding has no row to name and goes straight
  // into the lines.
  if (!kv_DataFactory::FellowUpgrade().Get(kv_FellowUpgradeInfoType::ROW))
    findings.lines.emplace_back("FellowUpgradeInfo: the code needs a row 1");
}

void checkMonsters(Findings& findings) {
  for (const auto& row : kv_DataFactory::Monster()) {
    if (!kv_DataFactory::Class().Get(row.m_eClass))
      findings.add("MonsterExInfo", row.m_cidKey, "no class has its type");
    if (row.m_Basic_Combat.m_nBasic_Attack > 0 && row.m_Basic_Combat.m_nBasic_Hit_Rate <= 0)
      findings.add("MonsterExInfo", row.m_cidKey, "without a hit rate it never hits");
    checkBlows(findings, "MonsterExInfo", row.m_cidKey, row.m_Basic_Combat);
  }
  for (const auto& row : kv_DataFactory::MonsterSpawn()) {
    if (row.m_cidSpawn_Generate_MonsterType <= 0)
      findings.add("MonsterSpawnInfo", row.m_cidKey, "nothing comes out of it");
    checkRate(findings, "MonsterSpawnInfo", row.m_cidKey, "rate", row.m_nSpawn_Generate_Rate);
  }
}

// Screens show the plain dragon where an element has none; battle refuses.
void checkDragons(Findings& findings) {
  for (int tier = 1; tier <= kv_ConstVars::DRAGONFARM_DRAGON_MAX_TIER; ++tier) {
    if (D_FormSearchingTable::INST().Get(ElementalType::Zero, tier) == 0)
      findings.lines.push_back(fmt::format("DragonFormInfo: tier {} has no form of the element Zero", tier));
    // The row of a tier leads to the next one: tier 1 needs none, and with a highest tier of 5 the
    // rows 1 to 4 would have to exist.
    if (tier > 1 && !kv_DataFactory::DragonTierUpInfo().Get(tier - 1))
      findings.lines.push_back(fmt::format("DragonFormTierUpInfo: nobody gets to tier {}", tier));
  }
  if (!kv_DataFactory::DragonPromote().Get(kv_DragonPromoteInfoType::ROW))
    findings.lines.emplace_back("DragonPromoteInfo: the code needs a row 1");
}
