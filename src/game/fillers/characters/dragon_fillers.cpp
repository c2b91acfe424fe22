/*
 * Shows the player's dragon: its form, level, experience, skills and stats. The form is not stored
 * but derived from the dragon's tier and the element of the equipped weapon, so changing the
 * weapon can change what the fillers show. Those that need the form look it up first and write
 * nothing without one. The progress functions turn the player's tier, level and experience into
 * values for a bar, either as they are now or as they would be after a gain.
 */
#include "game/fillers/characters/dragon_fillers.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/scenes/icon_defs.h"
#include "player/items/equip_model.h"
#include "player/items/item.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/dragon_growth.h"
#include "rules/stats/elements.h"
#include "rules/stats/total_stats.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"

namespace qd_UIDataSettingHelper {
namespace {

std::optional<kv_StatDictionary> presentStats(const kv_DragonFormInfoType& form) {
  return dragonStats(form, kv_UserDB::UserStatusModel().DragonLv());
}

void showPortrait(const Panel& panel, std::string_view id, const kv_DragonFormInfoType& form) {
  panel.icon(id, IconType::ELEMENTAL_DRAGON,
             kv_ElementalIconDef::dragonIcon(form.m_eDP_Elemental_Type, form.m_nDP_Tier_Level));
}

}  // namespace

const kv_DragonFormInfoType* GetDragonFormInfo() {
  return GetDragonFormTierInfo(kv_UserDB::UserStatusModel().DragonTier());
}

const kv_DragonFormInfoType* GetDragonFormTierInfo(int nTier) {
  // Tiers start at 1. A tier of 0 or less means that there is no form, and the fillers above all
  // rely on this null to leave the panel as it is.
  if (nTier <= 0) return nullptr;
  const kv_EquipItemBase* weapon = GetPlayerWeapon();
  // Without a weapon the element is asked for with null instead of an effect row, so the search
  // still goes on by tier.
  const int element = dragonElementOf(weapon ? weapon->itemEqupmentEffect() : nullptr);
  int form = qd_CharStatsHelper::GetDragonCid(element, nTier);
  // A cid of 0 says that this element has no form in the tier; the form of element Zero in the
  // same tier then takes its place.
  if (form == 0) form = qd_CharStatsHelper::GetDragonCid(ElementalType::Zero, nTier);
  return kv_DataFactory::DragonFormInfo().Get(form);
}

void SetDragonInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (!form) return;
  const ExpProgress progress = dragonProgress();
  panel.text("label_name", localText(form->m_nName_TID));
  showPortrait(panel, "icon_portrait", *form);
  // Only the index is set, so the icon keeps the category that it already has.
  if (auto* icon = panel.find<kv_Icon>("icon_element")) icon->index = form->m_eDP_Elemental_Type;
  showDragonModel(panel, "entity_model", *form);
  panel.text("label_base_level", dragonLevelText(progress.level));
  // A level without a row has no need to measure against, so the bar and the percentage stay
  // untouched.
  if (kv_DataFactory::DragonFormExpInfo().has(progress.level)) {
    panel.bar("img_exp", progress.ratio());
    panel.text("label_exp_percent", percentText(progress.ratio()));
  }
  if (const auto stats = presentStats(*form)) SetDragonStatInfo(panel, *stats);
}

void SetDragonInfoEx(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (!form) return;
  const kv_EquipItemBase* weapon = GetPlayerWeapon();
  if (weapon)
    panel.icon("icon_dragon_element_weapon", weapon->itemInfo()->m_eIconType, weapon->itemInfo()->m_nIconIndex);
  // Without a weapon the icon is hidden, so that one from an earlier call does not remain.
  panel.show<kv_Icon>("icon_dragon_element_weapon", weapon != nullptr);
  showPortrait(panel, "icon_dragon_element_portrait", *form);
}

void SetDragonFullStatInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  // A missing form and missing stats both end up as an empty optional, so one test covers the two.
  if (const auto stats = form ? presentStats(*form) : std::nullopt)
    SetFullStatInfo(panel, *stats, &ShownStat::dragonTotal);
}

void SetDragonSkillInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  const auto* itsClass = kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID());
  auto* list = panel.find<kv_ListControl>("list_skill");
  if (!form || !itsClass || !list) return;
  SkillRows rows;
  // Cids without a skill row are left out instead of making an empty row. Active skills are added
  // first and therefore stand above the passive ones.
  const auto add = [&](int cid, const char* type) {
    if (const auto* skill = kv_DataFactory::Skill().Get(cid))
      rows.push_back(kv_Make<db_SkillInfo>(skill, itsClass, type));
  };
  for (const auto& active : form->m_vecDragonActiveSkillListInfo) add(active.m_cidActive_Skill_ID, "active");
  for (const auto& passive : form->m_vecDragonPassiveSkillListInfo) add(passive.m_cidPassive_Skill_ID, "passive");
  list->DataProvider().Set(rows);
}

void SetDragonStatInfo(const Panel& panel, const kv_StatDictionary& stats) {
  SetStatInfo(panel, stats, &ShownStat::dragonTotal);
}

void showDragonModel(const Panel& panel, std::string_view id, const kv_DragonFormInfoType& form) {
  // The form is captured by reference, so it has to exist for as long as the renderer may call the
  // function; a row of the table fits, a temporary copy does not. The form's cid alone makes up
  // the look.
  if (auto* renderer = panel.find<kv_UIEntityRenderer>(id))
    renderer->show({form.m_cidKey}, [&form] { return qd_UIEntityFactory::CreateDragonEntity(form); });
}

DragonGrowth playerDragon() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return DragonGrowth::of(player.DragonTier(), player.DragonLv(), player.DragonExp());
}

ExpProgress dragonProgress() {
  const DragonGrowth dragon = playerDragon();
  // The order is the experience within the level, what the level needs, the level, and the highest
  // level of the tier.
  return {double(dragon.exp), double(dragonLevelNeed(dragon.level)), dragon.level, dragonMaxLevel(dragon.tier)};
}

ExpProgress dragonProgressAfter(int addExp) {
  const DragonGrowth dragon = playerDragon();
  const int level = CheckDragonLevel(dragon, addExp);
  // The gain may cross several levels, so the rest is found from totals: if the levels before the
  // new one take 300 together, a total of 250 with a gain of 80 leaves 30 in the new level.
  // Nothing is written back to the player.
  return {double(dragon.total() + addExp - dragonLevelTotal(level - 1)), double(dragonLevelNeed(level)), level,
          dragonMaxLevel(dragon.tier)};
}

std::string dragonLevelText(int level) {
  // The maximum is that of the player's present tier, whichever level is passed in, so a level can
  // lose its mark when the tier rises.
  return localText(kv_ConstTIDs::UIDATASETTINGHELPER_DRAGON) + levelText(level) +
         maxMark(level >= dragonMaxLevel(kv_UserDB::UserStatusModel().DragonTier()));
}

std::optional<kv_StatDictionary> dragonStats(const kv_DragonFormInfoType& form, int level) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The dragon's stats also build on the player's own level, class, class level and equipment, so
  // they have to be computed again when one of these changes, even if form and dragon level stay
  // the same.
  return qd_CharStatsHelper::GetDragonStat(form.m_cidKey, level, player.CID(), player.Level(), player.ClassCID(),
                                           player.ClassLevel(), kv_UserDB::EquipModel().GetEquipItemList(player.UID()));
}

}  // namespace qd_UIDataSettingHelper
