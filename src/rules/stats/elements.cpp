/*
 * Works out which element a character and its dragon form have, and finds the form, its name and
 * its skills from that. The lookups by player or fellow only gather a class and the worn weapon's
 * id, and pass them to GetCharElementalType or GetCharDragonElementalType. Both ask weaponElement
 * first and fall back when it answers None. The element and a tier then select a form in
 * D_FormSearchingTable.
 */
#include "rules/stats/elements.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "world/actors/core_actor.h"

namespace qd_CharStatsHelper {
namespace {

// What IsValidElemental refuses becomes None, so a bad table value falls through to the next
// source just as a missing one does.
int validElement(int element) { return kv_ICoreActor::IsValidElemental(element) ? element : ElementalType::None; }

int weaponElement(int classCid, int weaponCid, ElementalType kv_ItemEquipmentEffectInfoType::*which) {
  const auto* effects = kv_DataFactory::ItemEquipmentEffectInfo().Get(weaponCid);
  const auto* item = kv_DataFactory::ItemBaseInfo().Get(weaponCid);
  // The pointers are tested before the fields are read. The class must match exactly, so a weapon
  // made for another class gives None however good its row.
  const bool counts =
      effects && item && item->m_eLink_EquipSlot == ItemEquipSlotType::Weapon && item->m_cidRequire_Class == classCid;
  return counts ? validElement(effects->*which) : ElementalType::None;
}

int weaponOf(std::uint32_t uid) {
  const auto* weapon = kv_UserDB::EquipModel().GetEquipItemFromSlotType(uid, ItemEquipSlotType::Weapon);
  return weapon ? weapon->itemCID() : 0;
}

}  // namespace

int GetCharElementalType(int classCid, int weaponCid) {
  // This test relies on ElementalType::None being 0.
  if (const int element = weaponElement(classCid, weaponCid, &kv_ItemEquipmentEffectInfoType::m_eElemental_Type))
    return element;
  const auto* row = kv_DataFactory::Class().Get(classCid);
  return row ? validElement(row->m_Class_Battle.m_eClass_Elemental_Type) : ElementalType::None;
}

int GetCharDragonElementalType(int classCid, int weaponCid) {
  const int element = weaponElement(classCid, weaponCid, &kv_ItemEquipmentEffectInfoType::m_eDP_Elemental_Type);
  // Three sources in turn: the weapon's dragon element, then its ordinary element, then the
  // class's.
  return element != ElementalType::None ? element : GetCharElementalType(classCid, weaponCid);
}

int GetPlayerElementalType() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return GetCharElementalType(player.ClassCID(), weaponOf(player.UID()));
}

int GetPlayerDragonElementalType() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return GetCharDragonElementalType(player.ClassCID(), weaponOf(player.UID()));
}

int GetFellowElementalInfoByUid(std::uint32_t uid) {
  const CFellowData* fellow = kv_UserDB::FellowModel().GetFellowData(uid);
  return GetCharElementalType(fellow ? int(fellow->m_ClassCID) : 0, weaponOf(uid));
}

int GetDragonCid(int element, int tier) { return D_FormSearchingTable::INST().Get(element, tier); }

int GetDragonSkillTID(int dragonCid, int skillIndex) {
  const auto* form = kv_DataFactory::DragonFormInfo().Get(dragonCid);
  // skillIndex counts from 0, so a form with two active skills takes 0 and 1, and 2 gives 0.
  if (!form || skillIndex < 0 || skillIndex >= int(form->m_vecDragonActiveSkillListInfo.size())) return 0;
  const auto* skill =
      kv_DataFactory::Skill().Get(form->m_vecDragonActiveSkillListInfo[std::size_t(skillIndex)].m_cidActive_Skill_ID);
  return skill ? skill->m_Text_Info.m_nName_TID : 0;
}

int GetDragonSkillTidByBaseInfo(int classCid, int weaponCid, int tier, int skillIndex) {
  return GetDragonSkillTID(GetDragonCid(GetCharDragonElementalType(classCid, weaponCid), tier), skillIndex);
}

// A weapon's separate dragon element changes the skill found by GetDragonSkillTidByBaseInfo but
// not this name.
int GetDragonNameTID(int classCid, int weaponCid, int tier) {
  const auto* form =
      kv_DataFactory::DragonFormInfo().Get(GetDragonCid(GetCharElementalType(classCid, weaponCid), tier));
  return form ? form->m_nName_TID : 0;
}

}  // namespace qd_CharStatsHelper
