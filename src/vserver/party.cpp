/*
 * Gathers what a player takes into a mission from the player's database, and derives from it the
 * party of a partner. Equipment is copied item by item, so the fight cannot change what the player
 * owns.
 */
#include "vserver/party.h"

#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

namespace {

kv_Ref<kv_EquipItemBase> copyOf(const kv_EquipItemBase& item) {
  const auto copy = kv_Make<kv_EquipItemBase>(item.itemCID(), item.itemUID(), item.stack(), item.equipOwnerUID());
  copy->CopyFrom(item);
  return copy;
}

// No formation gives nullopt, while one whose fellows are all unknown gives an empty list.
std::optional<std::vector<CFellowData>> formationOf(kv_FellowModel& model) {
  const kv_FellowModel::Formation* const places = model.CurrentFormationInfo();
  if (!places) return std::nullopt;
  std::vector<CFellowData> fellows;
  for (const CFormationData& place : *places)
    if (const CFellowData* const fellow = model.GetFellowData(place.m_FellowUID)) fellows.push_back(*fellow);
  return fellows;
}

}  // namespace

vs_Party vs_Party::ofPlayer() {
  if (!kv_UserDB::exists()) return {};
  vs_Party party{.login = kv_UserDB::UserStatusModel().userData(),
                 .buffs = kv_UserDB::BuffModel().GetBuffListData(),
                 .formation = formationOf(kv_UserDB::FellowModel())};
  // Needs login to be filled already, as uid() reads from it.
  party.items = kv_UserDB::EquipModel().GetEquipItemList(party.uid());
  // Each pointer is swapped for one to a copy; empty slots stay empty.
  for (auto& item : party.items)
    if (item) item = copyOf(*item);
  if (const auto* lender = kv_UserDB::FriendModel().GetActiveFriendSkillData()) party.friendSkill = lender->skillcid;
  return party;
}

// Requires partner to be set. Starts from the player's login and buffs and overwrites id, class,
// levels and gender; without a table row the player's gender remains.
vs_Party vs_Party::ofPartner() const {
  vs_Party party{.login = login, .buffs = buffs, .fellow = partner->m_PartnerData};
  const auto* const row = kv_DataFactory::Fellow().Get(party.fellow->m_FellowCID);
  CUserData& user = party.login.m_UserBasicInfo;
  user.m_ActorBasicInfo.m_uid = partner->m_PartnerUID;
  user.m_nClass = party.fellow->m_ClassCID;
  user.m_sClassLevel = party.fellow->m_sClassLevel;
  user.m_sLevel = party.fellow->m_sLevel;
  if (row) user.m_sGender = row->m_eFellow_Gender;
  return party;
}

int vs_Party::weaponCid() const {
  const auto& weapon = items[ItemEquipSlotType::Weapon];
  return weapon ? weapon->itemCID() : 0;
}
