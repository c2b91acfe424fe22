/*
 * Puts one row of a table into words. describe looks for the table's name in a constant list and
 * calls the function that stands beside it with the row's number; a table outside the list gives
 * an empty text. The functions for skills, their effects, speech and dialogs are written here and
 * build on small helpers: a skill joins its area, its timing and the texts of its effects, and an
 * effect joins its group's name with its values. In the functions here a row that cannot be found
 * gives an empty text, not an error.
 */
#include "tables/descriptions.h"

#include <fmt/format.h>

#include <vector>

#include "data/data_factory.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/world/story_tables.h"
#include "data/text_l10n.h"

namespace {

// Dividing by 1000.0 keeps the fraction and {:g} drops zeros at the end: 1500 gives "1.5 s", 2000
// gives "2 s".
std::string seconds(int ms) { return fmt::format("{:g} s", ms / 1000.0); }

// The group holds the kind of each parameter and the effect holds its value, so the two lists are
// matched by position. values needs an entry wherever types has a kind above 0. A slot without a
// kind or with an empty value is left out.
std::string valuesOf(const auto& types, const auto& values) {
  std::vector<std::string> texts;
  for (std::size_t i = 0; i < types.size(); ++i)
    if (const SkillFunctionType type = types[i].m_eParam_Type; type > 0 && !values[i].m_Param_Value.empty())
      texts.push_back(fmt::format("{} {}", type.names().name(type), values[i].m_Param_Value));
  // With nothing to join this is an empty string, which the callers test to leave out the
  // brackets.
  return fmt::format("{}", fmt::join(texts, ", "));
}

// The name and the kinds of the values come from the group, so an effect whose group is missing
// gives an empty text just like a missing effect.
std::string skillEffect(int id) {
  const auto* effect = kv_DataFactory::SkillEffect().Get(id);
  const auto* group = effect ? kv_DataFactory::SkillEffectGroup().Get(effect->m_cidGroup) : nullptr;
  if (!group) return "";
  const std::string values = valuesOf(group->m_vecParam_Type, effect->m_vecParam_Value);
  const std::string_view name = SkillEffectGroupCID::names().name(group->m_cidKey);
  return values.empty() ? std::string(name) : fmt::format("{} ({})", name, values);
}

// A level of 3, a duration of 10 and an interval of 2 give the group's name and then "3 for 10 s,
// each 2 s", with the values in brackets behind. Unlike a skill's cooldown, duration and interval
// are printed as they stand, without a division.
std::string stateEffect(int id) {
  const auto* effect = kv_DataFactory::StateEffect().Get(id);
  const auto* group = effect ? kv_DataFactory::StateEffectGroup().Get(effect->m_cidGroup) : nullptr;
  if (!group) return "";
  std::string text = fmt::format("{} {}", StateEffectGroupCID::names().name(group->m_cidKey), effect->m_nLevel);
  if (effect->m_nDuration > 0) text += fmt::format(" for {} s", effect->m_nDuration);
  if (effect->m_nInterval > 0) text += fmt::format(", each {} s", effect->m_nInterval);
  const std::string values = valuesOf(group->m_vecParam_Type, effect->m_vecParam_Value);
  return values.empty() ? text : fmt::format("{} ({})", text, values);
}

// The centre matters for the circle and for the last case, where the skill has no area and the
// text is just who it meets. Beam and cone are worded towards the target whatever the centre is.
std::string areaOf(const kv_SkillInfoType& skill) {
  const bool fromCaster = skill.m_eAffect_Center == SkillAffectCenterType::Caster;
  const char* const center = fromCaster ? "the caster" : "the target";
  switch (skill.m_eAffect_Range) {
    case SkillAffectRangeType::Entire:
      return "everyone";
    case SkillAffectRangeType::Circle:
      return fmt::format("circle of {} around {}", skill.m_nAffect_Distance, center);
    case SkillAffectRangeType::Beam:
      return fmt::format("beam of {} by {} to the target", skill.m_nAffect_Distance, skill.m_nAffect_Beam_Height);
    case SkillAffectRangeType::Cone:
      return fmt::format("cone of {} with {}° to the target", skill.m_nAffect_Distance, skill.m_nAffect_Cone_Angle);
    default:
      return center;
  }
}

std::string skill(int id) {
  const auto* skill = kv_DataFactory::Skill().Get(id);
  if (!skill) return "";
  std::vector<std::string> parts{areaOf(*skill)};
  // A passive skill is "always" there, so its cooldown is not mentioned even if the row has one.
  // For the others a cooldown of 0 adds nothing.
  if (skill->m_eCategory == SkillCategoryType::Passive) parts.emplace_back("always");
  else if (skill->m_nCoolDown_Time > 0) parts.push_back("every " + seconds(skill->m_nCoolDown_Time));
  // An id of 0 marks an unused slot; without this test each of them would add an empty part and a
  // stray comma.
  for (const auto& slot : skill->m_vecSkillEffect)
    if (slot.m_cidSkillEffectCID > 0) parts.push_back(skillEffect(slot.m_cidSkillEffectCID));
  for (const auto& slot : skill->m_vecStateEffect)
    if (slot.m_cidStateEffectCID > 0) parts.push_back(stateEffect(slot.m_cidStateEffectCID));
  return fmt::format("{}", fmt::join(parts, ", "));
}

const std::string& textOf(int id) { return kv_TextL10N::INST().Get(std::uint32_t(id)); }

// What a character says in each situation, whether it depends on something or not.
std::string speech(int act) {
  std::vector<std::string> lines;
  // The result may be null for a character without situations; the loop tests it before it asks
  // for the size, and the text stays empty.
  const auto* rows = ActCidToSituationActCidTable::INST().FindInfoList(act);
  for (std::size_t i = 0; rows && i < rows->size(); ++i) {
    const kv_ActSituationType& situation = (*rows)[i]->m_ActSituation;
    std::vector<std::string> texts;
    // Collects bubbles first and sounds after them, for both shapes of act below. Resources of
    // other kinds are passed over.
    const auto add = [&](const auto& bubbles, const auto& resources) {
      for (const kv_ActBubbleResInfoType& bubble : bubbles)
        if (bubble.m_nTextID > 0) texts.push_back(fmt::format("\"{}\"", textOf(bubble.m_nTextID)));
      for (const kv_ActResourceInfoType& resource : resources)
        if (resource.m_eResType == ActResourceType::Sound) texts.push_back("sound " + resource.m_Value);
    };
    // The part without a condition comes first, then each act that has one. All go into the same
    // list, so the text does not show which of them depend on something.
    add(situation.m_ActNoneCondition.m_vecActBubbleResource_nc, situation.m_ActNoneCondition.m_vecActResource_nc);
    for (const kv_ActType& one : situation.m_ActCondition.m_vecAct)
      add(one.m_vecActBubbleResource, one.m_vecActResource);
    // A situation without bubbles and sounds still gets its line, with nothing after the colon.
    lines.push_back(
        fmt::format("{}: {}", ActSituationCID::names().name(situation.m_cidActSituationCID), fmt::join(texts, ", ")));
  }
  return fmt::format("{}", fmt::join(lines, "\n"));
}

// "Mayor Maud: …", a line each.
std::string script(const auto* row) {
  // Serves scenes and interactions alike, as it needs no more of a row than its m_vecSequence. A
  // null row gives an empty text.
  std::vector<std::string> lines;
  for (std::size_t i = 0; row && i < row->m_vecSequence.size(); ++i)
    if (const auto* line = kv_DataFactory::NpcDialogInfo().Get(row->m_vecSequence[i].m_nNPC_Dialog_TID)) {
      const auto* speaker = kv_DataFactory::NPC().Get(line->m_cidNPC);
      // A line whose speaker has no row keeps its text and only loses the name before it.
      lines.push_back((speaker ? textOf(speaker->m_Text_Info.m_nName_TID) + ": " : "") + textOf(line->m_nText_TID));
    }
  return fmt::format("{}", fmt::join(lines, "\n"));
}
std::string scene(int id) { return script(kv_DataFactory::StorySceneInfo().Get(id)); }
std::string interaction(int id) { return script(kv_DataFactory::NpcInterractiveInfo().Get(id)); }

// Each function takes the row's number and returns a string, so plain function pointers are
// enough. A table listed twice would use its first entry.
constexpr struct {
  std::string_view table;
  std::string (*text)(int row);
} DESCRIPTIONS[] = {
    {"SkillInfo", skill},
    {"SkillEffectInfo", skillEffect},
    {"StateEffectInfo", stateEffect},
    {"ClassInfo", describeClass},
    {"PCInfo", describePlayer},
    {"FellowNPCInfo", describeFellow},
    {"MonsterExInfo", describeMonster},
    {"DragonFormInfo", describeDragons},
    {"CharacterActInfo", speech},
    {"StorySceneInfo", scene},
    {"NPCInteractionInfo", interaction},
    {"MissionExInfo", describeMission},
    {"BuildingInfo", describeBuilding},
    {"FishingPlaceInfo", describeFishing},
    {"ItemBaseInfo", describeItem},
    {"StoreInfo", describeStore},
    {"CraftInfo", describeRecipe},
    {"GachaInfo", describeLottery},
    {"NaviInfo", describeMenu},
    {"InformationGroupInfo", describeGuide},
};

}  // namespace

std::string describe(std::string_view table, int row) {
  for (const auto& description : DESCRIPTIONS)
    if (description.table == table) return description.text(row);
  return "";
}
