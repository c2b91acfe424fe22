/*
 * Fills the pages that describe one fellow from its record, its table row and its class row. The
 * page functions are made of smaller blocks for portrait, roles and attack relation, which can
 * also be called alone. Missing rows mostly become empty texts or a 0, so that a panel used again
 * doesn't keep the words of the fellow before. Stats are computed first and written only where the
 * computation succeeds. Marks and the slayer text are reached through the bare panel, whatever
 * postfix the caller's panel adds to its ids.
 */
#include "game/fillers/characters/info_tab_fillers.h"

#include <algorithm>

#include "data/actor_records.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/player_lookups.h"
#include "rules/fellow_growth.h"
#include "ui/text/text_label.h"
#include "world/actors/actor_entity.h"
#include "world/actors/equip_item_status.h"

namespace qd_UIDataSettingHelper_Tab {
namespace {

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

// Class levels count from 1 and reinforcement from 0, hence the subtraction: level 4 with a limit
// of 11 gives the values for 3 and 10. Without a class the present level also serves as the
// highest.
std::string rankText(const CFellowData* fellow, const kv_ClassInfoType* itsClass) {
  if (!fellow) return "";
  const int highest = itsClass ? itsClass->m_nMaxLevelLimit : fellow->m_sClassLevel;
  return GetReinforceValue(fellow->m_sClassLevel - 1) + '/' + GetReinforceValue(highest - 1);
}

// Negative counts are shown as 0.
std::string promotionText(const CFellowData* fellow) {
  const auto stage = [](int count) { return std::to_string(std::max(count, 0)); };
  return stage(GetFellowCurPromotion(fellow)) + '/' + stage(GetFellowMaxPromotion(fellow));
}

void hideMarks(const Panel& panel) {
  for (const char* id : {"group_status", "group_status_partner", "group_status_both", "label_status"})
    if (auto* mark = panel.find(id)) mark->SetVisible_NoAnim(false);
}

void writeRole(const Panel& content, std::string_view id, int roleCid) {
  const auto* role = kv_DataFactory::ClassRoleInfo().Get(roleCid);
  content.text(id, role ? localText(role->m_RoleDesc_TID) : "");
}

// The three labels are written together or not at all; the check runs before the first write, so a
// skin with only some of them stays untouched.
void writeRoles(const Panel& content, const kv_ClassInfoType& itsClass) {
  constexpr const char *GENERAL = "label_classrole", *OFFENSIVE = "label_atkrole", *DEFENSIVE = "label_defrole";
  for (const char* id : {GENERAL, OFFENSIVE, DEFENSIVE})
    if (!content.find<kv_TextLabel>(id)) return;
  writeRole(content, GENERAL, itsClass.m_Class_Info.m_cidClassRole);
  writeRole(content, OFFENSIVE, itsClass.m_Class_Info.m_cidOffensiveRole);
  writeRole(content, DEFENSIVE, itsClass.m_Class_Info.m_cidDefensiveRole);
}

// The weapon's effect row decides whenever there is one, even if its attack type is 0. An empty
// slot, an item without a row or no equipment at all falls back to the class, and an unknown class
// gives 0, which the caller shows as no attack type.
int attackTypeOf(int classCid, const kv_EquipItemStatus* worn) {
  const kv_WornItem* weapon = worn ? worn->GetEquipSlotItem(ItemEquipSlotType::Weapon) : nullptr;
  const auto* effects =
      weapon && weapon->row ? kv_DataFactory::ItemEquipmentEffectInfo().Get(weapon->row->m_cidKey) : nullptr;
  if (effects) return effects->m_eAttack_Type;
  const auto* itsClass = kv_DataFactory::Class().Get(classCid);
  return itsClass ? int(itsClass->m_Class_Battle.m_eClass_Atk_Type) : 0;
}

void showSlayer(const Panel& panel, const CFellowData* fellow, const kv_ActorEntity* actor) {
  SetStat_SlayerInfo(panel, fellow ? int(fellow->m_ClassCID) : 0, actor ? actor->EquipItemStatus() : nullptr);
}

}  // namespace

void SetTabRoleBase(const Panel& panel, const CFellowData* fellow) {
  const kv_FellowNPCInfoType* row = fellowRow(fellow);
  const kv_ClassInfoType* itsClass = fellowClass(fellow);
  panel.text("label_name", row ? localText(row->m_Text_Info.m_nName_TID) : "");
  panel.text("label_class", itsClass ? localText(itsClass->m_Text_Info.m_nName_TID) : "");
  panel.text("label_rank", rankText(fellow, itsClass));
  panel.text("label_upgrade", promotionText(fellow));
  SetStat_Portrait(panel.on(panel.bare().skin("skin_portrait")), fellow);
  SetStat_RoleIcons(panel, itsClass);
  SetStat_RoleDesc(panel, itsClass);
}

void SetTabStatBase(const Panel& panel, const CFellowData* fellow, const CFellowData* compared,
                    const kv_ActorEntity* actor) {
  // Without another fellow the stats are compared with themselves. All differences are then zero,
  // which hides the arrows that an earlier comparison left on the panel.
  const auto stats = fellowStats(fellow), others = compared ? fellowStats(compared) : stats;
  if (stats && others) {
    SetStatInfo(panel, *stats);
    // The other fellow counts as before and this one as after, so an arrow up means that this one
    // is better: 1200 against 1000 points up with 200.
    showStatDifferences(panel, *others, *stats, SignTest::ROUNDED);
  }
  showSlayer(panel, fellow, actor);
}

void SetTabStatImpv(const Panel& panel, const CFellowData* fellow, int curPromotion, const kv_ActorEntity* actor) {
  // An empty record stands in for no fellow, so the lookups below always get a valid address and
  // the row test decides.
  const CFellowData lowest = fellow ? GetFellowNewAfter(*fellow, curPromotion) : CFellowData();
  const auto* row = fellowRow(&lowest);
  const auto* itsClass = fellowClass(&lowest);
  if (row && itsClass) {
    // The highest is a copy of the fresh record, so the two differ in nothing but level and class
    // level. Both limits are narrowed to short, the type asked for here, and have to fit it.
    CFellowData highest = lowest;
    highest.m_sLevel = short(row->m_nFellow_BaseLv_Limit);
    highest.m_sClassLevel = short(itsClass->m_nMaxLevelLimit);
    if (const auto stats = fellowStats(&lowest)) SetStatInfo(panel.withPostfix("_min"), *stats);
    if (const auto stats = fellowStats(&highest)) SetStatInfo(panel.withPostfix("_max"), *stats);
  }
  // This takes the fellow as it is now, not the form after the breakthroughs, so the class is the
  // present one.
  showSlayer(panel, fellow, actor);
}

void SetStat_Portrait(const Panel& panel, const CFellowData* fellow) {
  const kv_FellowNPCInfoType* row = fellowRow(fellow);
  const kv_ClassInfoType* itsClass = fellowClass(fellow);
  panel.text("label_base_level", fellow ? levelText(fellow->m_sLevel) : "");
  // The first class level means no reinforcement, so it looks the same as having no fellow.
  showReinforcement(panel, fellow ? fellow->m_sClassLevel - 1 : 0);
  panel.text("label_range", itsClass ? rangeText(*itsClass) : "");
  showFellowElement(panel, itsClass ? int(itsClass->m_Class_Battle.m_eClass_Elemental_Type) : 0);
  panel.icon("icon_class", IconType::WEAPON_TYPE_FELLOW, itsClass ? int(itsClass->m_Class_Info.m_eClass_Weapon) : 0);
  showFellowModel(panel, fellow);
  panel.icon("icon_portrait", IconType::FELLOW, fellow ? int(fellow->m_FellowCID) : 0);
  if (auto* slot = panel.find<kv_ItemIcon>("icon_portrait2")) slot->Set_FellowData(fellow);
  panel.stars("group_grade", row ? int(row->m_eFellow_Rarity) : 0);
  // The marks have ids without a postfix, so the bare panel is searched.
  hideMarks(panel.bare());
  if (!fellow) return;
  const auto progress = fellowExpProgress(fellow);
  // A fellow without a table row has no progress and gets an empty bar with 0 percent.
  const double ratio = progress ? progress->ratio() : 0;
  panel.bar("img_exp", ratio);
  panel.text("label_exp_percent", percentText(ratio));
}

void SetStat_RoleDesc(const Panel& panel, const kv_ClassInfoType* itsClass, bool isRenderBG) {
  const Panel content = panel.skin("skin_rolelabel");
  // The icons are handed even a null class, while the texts are written only for a real one.
  SetSkinRoleIcon(content, itsClass, isRenderBG);
  if (itsClass) writeRoles(content, *itsClass);
}

void SetStat_SlayerInfo(const Panel& panel, int classCid, const kv_EquipItemStatus* worn) {
  const int attack = attackTypeOf(classCid, worn);
  if (attack == 0) return panel.bare().text("label_slayer_desc", localText(TID::ATTACK_TYPE_NONE));
  // An attack type for which no relation is found leaves the label as it was.
  if (const kv_SynastryInfoType* good = kv_SynastryTable::INST().FindSynastryType(attack))
    panel.bare().text("label_slayer_desc",
                      kv_TextL10N::INST().GetFormat(std::uint32_t(good->m_nDescriptTID), good->m_nValue));
}

}  // namespace qd_UIDataSettingHelper_Tab
