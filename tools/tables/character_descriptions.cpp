/*
 * Turns rows of classes, player characters, fellows, monsters and dragons into short texts for a
 * reader. An id without a row gives an empty text. Players and fellows go through the same career
 * text, which works out HP, attack and defence for a first and a last level from basic values,
 * gains and class constants. Monsters use the same formula with a factor of their own, while
 * classes list skills and dragons list forms by tier.
 */
#include <fmt/format.h>

#include <vector>

#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/derived_tables.h"
#include "tables/descriptions.h"

namespace {

struct Growth {
  double basic, gain, factor;
  // The fraction is cut off only at the end. Basic 100, gain 2.5 and factor 1.5 give (100 + 7.5) *
  // 1.5 = 161.25 at level 3, so 161. Level 1 already includes one gain.
  int at(int level) const { return int((basic + level * gain) * factor); }
};
struct Strength {
  Growth hp, attack, defence;
  std::string at(int level) const {
    return fmt::format("level {}: HP {}, attack {}, defence {}", level, hp.at(level), attack.at(level),
                       defence.at(level));
  }
};

// The level of the character adds to the basic value, and the level of the class raises the
// factor: a class constant of 0.02 at class level 10 gives 1.2. The gains are first scaled by
// constants of the whole game. Any basic type with these member names will do; monsters name their
// HP differently and build their strength themselves.
Strength strengthOf(const auto& basic, const kv_LevelUpType& gain, const kv_ClassInfoType& class_, int classLevel) {
  const kv_ConstantTable& game = kv_ConstantTable::INST();
  const kv_ClassConstantType& more = class_.m_Class_Constant;
  return {{double(basic.m_Basic_HP), gain.m_nLevel_Up_HP * game.m_fCharacterHp_LevelConstant,
           1 + classLevel * more.m_fHP_Con},
          {double(basic.m_nBasic_Attack), gain.m_nLevel_Up_Attack * game.m_fCharacterATK_LevelConstant,
           1 + classLevel * more.m_fAttack_Con},
          {double(basic.m_nBasic_Defence), gain.m_nLevel_Up_Defence * game.m_fCharacterDEF_LevelConstant,
           1 + classLevel * more.m_fDefence_Con}};
}

// From the first levels to the last ones, without what they wear.
std::string career(const auto& basic, const kv_LevelUpType& gain, int class_, int lastLevel) {
  const auto* row = kv_DataFactory::Class().Get(class_);
  if (!row) return "";
  std::string text = strengthOf(basic, gain, *row, 1).at(1);
  const int last = row->m_nMaxLevelLimit;
  // The last character level is paired with the highest level of the class, so this line shows the
  // upper end of both. With a last level of 1 or less the first line stands alone.
  if (lastLevel > 1)
    text += fmt::format("\nclass level {}, {}", last, strengthOf(basic, gain, *row, last).at(lastLevel));
  return text;
}

}  // namespace

// The skills of a class by how the player gets at them, buttons from the left.
std::string describeClass(int id) {
  const auto* row = kv_DataFactory::Class().Get(id);
  if (!row) return "";
  std::vector<std::string_view> buttons, partner, automatic, always;
  const auto& actives = row->m_vecClass_Active_Skill_Info;
  // Going by button on the outside puts the skills in button order, whatever the order of the
  // slots. A multi skill counts as a partner's even when the AI can use it. Another skill that the
  // AI can use is left for the next loop, even if it sits on one of these buttons.
  for (const int button : {SkillButtonType::FixButton01, SkillButtonType::FixButton02})
    for (const auto& slot : actives)
      if (slot.m_cidSkill_ID > 0 && slot.m_eSkillButtonType == button && (slot.m_Is_MultiSkill || !slot.m_AI_CanUse))
        (slot.m_Is_MultiSkill ? partner : buttons).push_back(SkillCID::names().name(slot.m_cidSkill_ID));
  for (const auto& slot : actives)
    if (slot.m_cidSkill_ID > 0 && slot.m_AI_CanUse && !slot.m_Is_MultiSkill)
      automatic.push_back(SkillCID::names().name(slot.m_cidSkill_ID));
  for (const auto& slot : row->m_vecClass_Passive_Skill_Info)
    if (slot.m_cidSkill_ID > 0) always.push_back(SkillCID::names().name(slot.m_cidSkill_ID));

  std::vector<std::string> texts;
  const auto add = [&](std::string_view what, const auto& skills) {
    if (!skills.empty()) texts.push_back(fmt::format("{}: {}", what, fmt::join(skills, ", ")));
  };
  // Groups without a skill leave no trace, so no heading stands without names.
  add("buttons", buttons), add("as a partner", partner), add("on its own", automatic), add("always", always);
  return fmt::format("{}", fmt::join(texts, "; "));
}

std::string describePlayer(int id) {
  const auto* row = kv_DataFactory::PC().Get(id);
  // The id of the player character is also passed as the id of its class. The last level comes
  // from the experience table.
  return row ? career(row->m_Basic_Combat, row->m_Levelup_Info, id, PCMaxLv(kv_DataFactory::PCBaseExp())) : "";
}

std::string describeFellow(int id) {
  const auto* row = kv_DataFactory::Fellow().Get(id);
  if (!row) return "";
  std::string text =
      career(row->m_Basic_Combat, row->m_Levelup_Info, row->m_cidFellow_Basic_Class, row->m_nFellow_BaseLv_Limit);
  if (const auto* upgrade = kv_DataFactory::FellowUpgrade().Get(kv_FellowUpgradeInfoType::ROW)) {
    const kv_FellowReinforceBonusType& bonus = upgrade->m_FellowReinforceBonusInfo;
    // The bonuses are stored in ten-thousandths: 25000 is shown as 2.5, and the format drops
    // trailing zeros.
    text += fmt::format("\neach point of a bonus: HP {:g}, attack {:g} or defence {:g}", bonus.m_nHP / 10000.0,
                        bonus.m_nAttack / 10000.0, bonus.m_nDefense / 10000.0);
  }
  return text;
}

std::string describeMonster(int id) {
  const auto* row = kv_DataFactory::Monster().Get(id);
  if (!row) return "";
  const kv_BasicMonsterCombatExType& basic = row->m_Basic_Combat;
  const kv_MonsterLevelUpExType& gain = row->m_LevelUp_Info;
  // A grade constant of 0.5 makes the factor 1.5. It is the same for all three values and doesn't
  // depend on the level, since monsters have no class level here.
  const double factor = 1 + row->m_fGrade_Constant;
  const Strength strength{{double(basic.m_nBasic_HP), double(gain.m_nLevel_Up_HP), factor},
                          {double(basic.m_nBasic_Attack), double(gain.m_nLevel_Up_Attack), factor},
                          {double(basic.m_nBasic_Defence), double(gain.m_nLevel_Up_Defence), factor}};
  return fmt::format("{}; {}; {}", strength.at(1), strength.at(10), strength.at(50));
}

// Who comes for which element, a line a tier. Players without a dragon of their element become the one of Zero.
std::string describeDragons(int) {
  // The id plays no part: the text covers all tiers at once and is the same for any row.
  std::vector<std::string> lines;
  for (int tier = 1; tier <= kv_ConstVars::DRAGONFARM_DRAGON_MAX_TIER; ++tier) {
    std::vector<std::string> forms;
    // This counts through the elements, so their values have to be consecutive from Fire to Zero,
    // with Zero last. A form of 0 means there is none and becomes a dash.
    for (int element = ElementalType::Fire; element <= ElementalType::Zero; ++element) {
      const int form = D_FormSearchingTable::INST().Get(element, tier);
      forms.push_back(
          fmt::format("{} {}", ElementalType::names().name(element), form ? DragonFormCID::names().name(form) : "-"));
    }
    lines.push_back(fmt::format("tier {}: {}", tier, fmt::join(forms, ", ")));
  }
  return fmt::format("{}", fmt::join(lines, "\n"));
}
