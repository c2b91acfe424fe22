/*
 * Fills panels with the player's dragon: portrait, model, level, experience, stats and skills.
 * Each public filler first asks GetDragonFormInfo() for the form, which follows from the dragon's
 * tier and the element of the worn weapon, and writes nothing when there is none. A change of
 * weapon can thus change everything shown here, and the panels have to be filled again after it.
 * Stats are computed from the form together with the player's own levels, class and worn items,
 * and go to the shared stat fillers under their dragon keys.
 */
#include "game/fillers/dragon_fillers.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/experience_fillers.h"
#include "game/fillers/icon_defs.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/skill_fillers.h"
#include "game/fillers/stat_fillers.h"
#include "game/scenes/ui_entity_factory.h"
#include "player/items/equip_model.h"
#include "player/items/item.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/elements.h"
#include "rules/stats/total_stats.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"

namespace qd_UIDataSettingHelper {
namespace {

// The weapon's dragon element goes before its ordinary one, which counts only when the first is
// None. Without a weapon, or for one without equipment effects, the result is None.
int weaponElement() {
  const kv_EquipItemBase* weapon = GetPlayerWeapon();
  const auto* effects = weapon ? weapon->itemEqupmentEffect() : nullptr;
  if (!effects) return ElementalType::None;
  return effects->m_eDP_Elemental_Type != ElementalType::None ? int(effects->m_eDP_Elemental_Type)
                                                              : int(effects->m_eElemental_Type);
}

// A level without a row counts as 0, so that the level below the first can be subtracted as well.
int expUpTo(int level) {
  const auto* row = kv_DataFactory::DragonFormExpInfo().Get(level);
  return row ? int(row->m_nDragon_Lv_Exp) : 0;
}

// The rows hold running totals, so the span of a level is its row less the row before: with 300
// for level 4 and 500 for level 5, level 5 spans 200. The limit grows with the tier; at 10 levels
// a tier, tier 3 would end at level 30.
ExpProgress progressOf(const kv_UserStatusModel& player) {
  const int level = player.DragonLv();
  return {double(player.DragonExp()), double(expUpTo(level)) - expUpTo(level - 1), level,
          player.DragonTier() * kv_ConstVars::DRAGONFARM_PROMOTE_MAX_LEVEL_PER_TIER};
}

// The worn items are looked up by the player's uid, so they count towards the dragon's stats just
// as the player's level and class do.
std::optional<kv_StatDictionary> statsOf(const kv_DragonFormInfoType& form) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return qd_CharStatsHelper::GetDragonStat(form.m_cidKey, player.DragonLv(), player.CID(), player.Level(),
                                           player.ClassCID(), player.ClassLevel(),
                                           kv_UserDB::EquipModel().GetEquipItemList(player.UID()));
}

void showPortrait(const Panel& panel, std::string_view id, const kv_DragonFormInfoType& form) {
  panel.icon(id, IconType::ELEMENTAL_DRAGON,
             kv_ElementalIconDef::ConvToDragonPortraitIcon(form.m_eDP_Elemental_Type, form.m_nDP_Tier_Level));
}

void showDragonModel(const Panel& panel, const kv_DragonFormInfoType& form) {
  auto* renderer = panel.find<kv_UIEntityRenderer>("entity_model");
  if (!renderer) return;
  renderer->SetTargetEntity(true, qd_UIEntityFactory::CreateDragonEntity(form));
  renderer->SetUpdateState(kv_UIEntityRenderer::E_STATE_PLAYING);
}

}  // namespace

const kv_DragonFormInfoType* GetDragonFormInfo() {
  return GetDragonFormTierInfo(kv_UserDB::UserStatusModel().DragonTier());
}

// Tiers start at 1, and 0 or less means no dragon. A cid of 0 means that the element has no form
// at this tier; the form of element Zero then takes its place. The result is still null when the
// table has no row for the cid found.
const kv_DragonFormInfoType* GetDragonFormTierInfo(int nTier) {
  if (nTier <= 0) return nullptr;
  int form = qd_CharStatsHelper::GetDragonCid(weaponElement(), nTier);
  if (form == 0) form = qd_CharStatsHelper::GetDragonCid(ElementalType::Zero, nTier);
  return kv_DataFactory::DragonFormInfo().Get(form);
}

void SetDragonInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (!form) return;
  const ExpProgress progress = progressOf(kv_UserDB::UserStatusModel());
  panel.text("label_name", localText(form->m_nName_TID));
  showPortrait(panel, "icon_portrait", *form);
  // Only the index changes here; the icon keeps the type that its panel gave it.
  if (auto* icon = panel.find<kv_Icon>("icon_element")) icon->index = form->m_eDP_Elemental_Type;
  showDragonModel(panel, *form);
  panel.text("label_base_level", localText(kv_ConstTIDs::UIDATASETTINGHELPER_DRAGON) + levelText(progress.level) +
                                     maxMark(progress.isAtLimit()));
  // Without a row for the level its span would come out as 0 or less, and the ratio would mean
  // nothing. Bar and percentage then stay as they were.
  if (kv_DataFactory::DragonFormExpInfo().has(progress.level)) {
    panel.bar("img_exp", progress.ratio());
    panel.text("label_exp_percent", percentText(progress.ratio()));
  }
  if (const auto stats = statsOf(*form)) SetDragonStatInfo(panel, *stats);
}

void SetDragonInfoEx(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (!form) return;
  const kv_EquipItemBase* weapon = GetPlayerWeapon();
  if (weapon)
    panel.icon("icon_dragon_element_weapon", weapon->itemInfo()->m_eIconType, weapon->itemInfo()->m_nIconIndex);
  // Shown or hidden on every call, so that an icon from an earlier weapon does not stay once the
  // weapon is off.
  panel.show<kv_Icon>("icon_dragon_element_weapon", weapon != nullptr);
  showPortrait(panel, "icon_dragon_element_portrait", *form);
}

void SetDragonFullStatInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (const auto stats = form ? statsOf(*form) : std::nullopt) SetFullStatInfo(panel, *stats, &ShownStat::dragonTotal);
}

// Actives come before passives, each in the order of the form's own lists, and a skill without a
// row is left out. The player's class goes into every row, which is why nothing is listed without
// one.
void SetDragonSkillInfo(const Panel& panel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  const auto* itsClass = kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID());
  auto* list = panel.find<kv_ListControl>("list_skill");
  if (!form || !itsClass || !list) return;
  SkillRows rows;
  const auto add = [&](int cid, const char* type) {
    if (const auto* skill = kv_DataFactory::Skill().Get(cid))
      rows.push_back(kv_Make<db_SkillInfo>(skill, itsClass, type));
  };
  for (const auto& active : form->m_vecDragonActiveSkillListInfo) add(active.m_cidActive_Skill_ID, "active");
  for (const auto& passive : form->m_vecDragonPassiveSkillListInfo) add(passive.m_cidPassive_Skill_ID, "passive");
  // Set even when no skill was found, so the list does not go on showing the rows of another form.
  list->DataProvider().Set(rows);
}

void SetDragonStatInfo(const Panel& panel, const kv_StatDictionary& stats) {
  SetStatInfo(panel, stats, &ShownStat::dragonTotal);
}

}  // namespace qd_UIDataSettingHelper
