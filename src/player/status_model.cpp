/*
 * Holds the player's own character record and keeps it in step with what the server sends. A full
 * record refills or replaces it, packets with a type and numbers run through update() and apply(),
 * and the remaining ones write their fields straight in. update() raises an event only when
 * apply() has found a field for the type, and listeners then read the new value from the model.
 */
#include "player/status_model.h"

#include "data/data_factory.h"
#include "data/tables/characters/player_tables.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/shop_messages.h"
#include "sound/sound_manager.h"
#include "world/actors/status_helper.h"

void kv_UserStatusModel::InitUserData(const CLoginUserData& userData) {
  changed();
  InitFlagOn();
  qd_StatusHelper::CopyLoiginUserData(userData, m_userData);
  if (kv_SoundManager::INST) kv_SoundManager::INST->SetListVolume();
}

void kv_UserStatusModel::UpdateLevelUp(const CLoginUserData& userData) {
  m_userData = userData;
  // Listeners hear this by a late call, so the equipment is told to refresh its skills first, with
  // the uid of the record just taken.
  DispatchEventWith(kv_EventType_UserStatus::LEVEL_UP);
  kv_UserDB::EquipModel().RefreshEquipItemSkill(UID());
}

void kv_UserStatusModel::UpdateStatusForPServer(const CPacket_UPDATE_STATUS& notice) {
  update(int(notice.m_usType), notice.m_nParam1, notice.m_nParam2);
}

// Takes the same path as a server notice, so listeners learn of cash through one event whatever
// brought it. The second number stays 0 and isn't used for this type.
void kv_UserStatusModel::UpdateCash(const CPacket_REFRESH_CASH_RES& answer) {
  update(UpdateStatusType::Cash, answer.m_nValue);
}

void kv_UserStatusModel::UpdateEquipLure(const CPacket_FISHING_CHANGE_LURE_RES& answer) {
  update(UpdateStatusType::FishingLureCid, answer.m_LureCID);
}

void kv_UserStatusModel::update(UpdateStatusType type, int first, int second) {
  // The event carries the type but not the value. A type that apply() doesn't know changes nothing
  // and raises nothing.
  if (apply(type, first, second)) DispatchEventWith(kv_EventType_UserStatus::STATUS_PSERVER, type);
}

// False for what only an actor keeps.
bool kv_UserStatusModel::apply(UpdateStatusType type, int first, int second) {
  CUserData& user = m_userData.m_UserBasicInfo;
  CUserStatusData& status = m_userData.m_StatusInfo;
  // Both helpers end in true, which is what lets update() raise the event. They take int fields by
  // reference, so a field of another type needs its own code.
  const auto set = [&](int& value) { return value = first, true; };
  const auto setBoth = [&](int& value, int& other) { return other = second, set(value); };
  switch (type) {
    // Either type brings both numbers: 80 and 100 set 80 health and a maximum of 100, under HP as
    // under MAXHP.
    case UpdateStatusType::HP:
    case UpdateStatusType::MAXHP:
      return setBoth(user.m_ActorBasicInfo.m_nHp, user.m_ActorBasicInfo.m_nMaxHp);
    case UpdateStatusType::Brem:
      return set(status.m_nBrem);
    case UpdateStatusType::Cash:
      return set(status.m_nCash);
    case UpdateStatusType::Energy:
      return setBoth(status.m_sEnergy, status.m_sMaxEnergy);
    case UpdateStatusType::PCBaseExp:
      return set(user.m_nExp);
    case UpdateStatusType::PCClassExp:
      return set(status.m_nClassExp);
    case UpdateStatusType::MaxItemSlot:
      // The item model is given the new count before the event goes out, but not the slot level,
      // which is stored here.
      kv_UserDB::ItemModel().UpdateMaxItemSlot(first);
      return setBoth(status.m_sMaxItemSlotCount, status.m_sItemSlotLevel);
    case UpdateStatusType::MaxFellowSlot:
      return setBoth(status.m_sMaxFellowSlotCount, status.m_sFellowSlotLevel);
    case UpdateStatusType::FriendPoint:
      return set(status.m_nFriendPoint);
    case UpdateStatusType::PCFishingExp:
      return set(user.m_nFishingExp);
    case UpdateStatusType::FishingLureCid:
      return set(user.m_nFishingLureCID.id);
    case UpdateStatusType::FellowPoint:
      return set(status.m_nFellowPoint);
    default:
      return false;
  }
}

// Current health comes with its maximum, while of energy only the maximum is replaced and the
// current value stays.
void kv_UserStatusModel::UpdateStatusEx(const CPacket_UPDATE_STATUS_EX& notice) {
  changed();
  m_userData.m_UserBasicInfo.m_ActorBasicInfo.m_nHp = notice.m_nHP;
  m_userData.m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp = notice.m_nMAXHP;
  m_userData.m_StatusInfo.m_sMaxEnergy = notice.m_sMaxEnergy;
  m_userData.m_StatusInfo.m_sMaxLimitPoint = notice.m_sMaxLimitPoint;
  m_userData.m_StatusInfo.m_sMaxCostLimit = notice.m_sMaxCostLimit;
}

void kv_UserStatusModel::UpdateDragonLevelUp(const CPacket_DRAGON_LEVEL_UP_RES& answer) {
  changed();
  m_userData.m_UserBasicInfo.m_sDragonLv = answer.m_sLevel;
  m_userData.m_UserBasicInfo.m_nDragonExp = answer.m_nExp;
  m_userData.m_UserBasicInfo.m_sDragonTier = answer.m_sTier;
}

void kv_UserStatusModel::UpdateDragonTierUp(const CPacket_DRAGON_TIER_UPGRADE_RES& answer) {
  changed();
  m_userData.m_UserBasicInfo.m_sDragonTier = answer.m_sTier;
}

void kv_UserStatusModel::UpdateComment(const CPacket_USER_COMMENT_UPDATE_RES& answer) {
  changed();
  m_userData.m_UserBasicInfo.m_wstrComment = answer.m_wstrComment;
}

void kv_UserStatusModel::CopyStatusTo(kv_Parameter& stats) const {
  qd_StatusHelper::CopyStatsFrom_LoginUserData(m_userData, stats);
}

int kv_UserStatusModel::race() const {
  const auto* character = kv_DataFactory::PC().Get(CID());
  return character ? int(character->m_eRace) : 0;
}
