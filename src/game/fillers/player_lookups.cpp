/*
 * Answers common questions about the player's weapon, items, class levels and stats by reading the
 * user database anew on each call, with nothing cached here. Lookups that find nothing give null,
 * 0, false or an empty optional. Only playerStandingIn and dragonElementOf fall back on a usable
 * default.
 */
#include "game/fillers/player_lookups.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_ui_helper.h"
#include "player/items/equip_helper.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/total_stats.h"

namespace qd_UIDataSettingHelper {

const kv_EquipItemBase* GetPlayerWeapon() {
  return kv_UserDB::EquipModel().GetEquipItemFromSlotType(kv_UserDB::UserStatusModel().UID(),
                                                          ItemEquipSlotType::Weapon);
}

int playerWeaponCid() {
  const kv_EquipItemBase* const weapon = GetPlayerWeapon();
  return weapon ? weapon->itemCID() : 0;
}

// The true widens the search to worn items that cannot be used now, which GetPlayerWeapon leaves
// out.
bool IsEquipedItem(std::uint32_t uid) { return kv_UserDB::EquipModel().GetEquipItem(uid, true) != nullptr; }

// Ownership comes first: an unknown uid gives null and ends the test before the item's row is
// read.
bool IsCanEquipItem(std::uint32_t uid) {
  const kv_ItemBase* item = ownedItem(uid);
  return item && qd_EquipHelper::IsEquipableOnPC(item->itemInfo());
}

// A weapon whose dragon element is None but whose own is set gives its own. With both None, or
// with no weapon, the result is Zero and not None.
int dragonElementOf(const kv_ItemEquipmentEffectInfoType* weapon) {
  if (weapon && weapon->m_eDP_Elemental_Type != ElementalType::None) return weapon->m_eDP_Elemental_Type;
  if (weapon && weapon->m_eElemental_Type != ElementalType::None) return weapon->m_eElemental_Type;
  return ElementalType::Zero;
}

// A class that the tables no longer list is refused before the search, even if the history still
// has it.
const CClassData* GetPlayerClassData(int classCid) {
  if (!kv_DataFactory::Class().Get(classCid)) return nullptr;
  for (const CClassData& former : kv_UserDB::UserStatusModel().formerClasses())
    if (former.m_ClassCID == classCid) return &former;
  return nullptr;
}

// The present class is answered from the live status, before the history is asked. A class in
// neither place starts at level 1 with no experience; that also holds for an id without a row, so
// the result does not prove that the class exists.
CClassData playerStandingIn(int classCid) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  if (classCid == player.ClassCID()) return {classCid, player.ClassLevel(), player.ClassExp()};
  const CClassData* former = GetPlayerClassData(classCid);
  return former ? *former : CClassData{classCid, 1, 0};
}

// The worn items are fetched by the same UID as in GetPlayerWeapon, so the stats belong to what
// the player wears at the time of the call.
std::optional<kv_StatDictionary> playerStats() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  return qd_CharStatsHelper::GetPlayerStat(player.CID(), player.Level(), player.ClassCID(), player.ClassLevel(),
                                           player.Gender(), kv_UserDB::EquipModel().GetEquipItemList(player.UID()));
}

// The fellow goes along whole besides its id and levels, as the header's reinforcement is not
// among the single values.
std::optional<kv_StatDictionary> fellowStats(const CFellowData* fellow) {
  if (!fellow) return std::nullopt;
  return qd_CharStatsHelper::GetFellowStat(fellow->m_FellowCID, fellow->m_sLevel, fellow->m_ClassCID,
                                           fellow->m_sClassLevel, fellow);
}

}  // namespace qd_UIDataSettingHelper
