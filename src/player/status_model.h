#pragma once

#include "data/enums/character_types.h"
#include "player/model_base.h"
#include "protocol/records/player_records.h"

class kv_Parameter;
struct CPacket_DRAGON_LEVEL_UP_RES;
struct CPacket_DRAGON_TIER_UPGRADE_RES;
struct CPacket_FISHING_CHANGE_LURE_RES;
struct CPacket_REFRESH_CASH_RES;
struct CPacket_UPDATE_STATUS;
struct CPacket_UPDATE_STATUS_EX;
struct CPacket_USER_COMMENT_UPDATE_RES;

// By a late call, but for the town's two.
struct kv_EventType_UserStatus {
  static inline const kv_EventType<> INITSTATUS{"login"};  // the login has brought the character
  static inline const kv_EventType<UpdateStatusType> STATUS_PSERVER{"statuspserver"};  // what has changed
  static inline const kv_EventType<> LEVEL_UP{"lvup"};
  static inline const kv_EventType<> HOMETOWN_EXP{"hometownxp"};
  static inline const kv_EventType<> HOMETOWN_LEVEL{"hometowlevel"};
  static inline const kv_EventType<> MAX_ITEM_SLOT{"maxitemslot"};
  // Nobody raises these.
  static inline const kv_EventType<> MAX_FELLOW_SLOT{"removeplayerentity"};
  static inline const kv_EventType<> CREATE_PLAYER_ENTITY{"createplayerentity"};
  static inline const kv_EventType<> REMOVE_PLAYER_ENTITY{"removeplayerentity2"};
};

// The player's character and counters as the server last told them; zeros and empty texts before the login.
class kv_UserStatusModel final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;

  // At the login and after a class change. It takes no guild name, and no level below 1.
  void InitUserData(const CLoginUserData& userData);
  void UpdateLevelUp(const CLoginUserData& userData);  // takes all as it is
  // These three raise STATUS_PSERVER. Whose status it is, is the caller's to check.
  void UpdateStatusForPServer(const CPacket_UPDATE_STATUS& notice);
  void UpdateCash(const CPacket_REFRESH_CASH_RES& answer);
  void UpdateEquipLure(const CPacket_FISHING_CHANGE_LURE_RES& answer);
  // These raise nothing.
  void UpdateStatusEx(const CPacket_UPDATE_STATUS_EX& notice);
  void UpdateDragonLevelUp(const CPacket_DRAGON_LEVEL_UP_RES& answer);
  void UpdateDragonTierUp(const CPacket_DRAGON_TIER_UPGRADE_RES& answer);
  void UpdateComment(const CPacket_USER_COMMENT_UPDATE_RES& answer);

  const CLoginUserData& userData() const { return m_userData; }
  CUserData CloneUserData() const { return user(); }
  void CopyStatusTo(kv_Parameter& stats) const;

  int CID() const { return actor().m_cid; }
  std::uint32_t UID() const { return actor().m_uid; }
  int RegionUID() const { return int(actor().m_RegionUID); }
  kv_Point& PosRef() { return m_userData.m_UserBasicInfo.m_ActorBasicInfo.m_vPos; }
  int Dir() const { return actor().m_rDir; }
  int ClassCID() const { return user().m_nClass; }
  int ClassLevel() const { return user().m_sClassLevel; }
  int ClassExp() const { return status().m_nClassExp; }
  int Gender() const { return user().m_sGender; }
  int race() const;  // a RaceType; 0 when the character has no row
  int Level() const { return user().m_sLevel; }
  int Exp() const { return user().m_nExp; }
  std::string UserName() const { return IsGone() ? "[null]" : user().m_wstrUserName; }

  int MaxCostLimit() const { return status().m_sMaxCostLimit; }
  int CostLimit() const { return status().m_sCostLimit; }
  int MaxEnergy() const { return status().m_sMaxEnergy; }
  int Energy() const { return status().m_sEnergy; }
  int MaxLimitPoint() const { return status().m_sMaxLimitPoint; }
  int VSRank() const { return status().m_sVSRank; }
  int Brem() const { return status().m_nBrem; }  // the game's money
  int Cash() const { return status().m_nCash; }  // the premium currency
  int FriendPoint() const { return status().m_nFriendPoint; }
  int FellowPoint() const { return status().m_nFellowPoint; }
  int MaxFellowSlot() const { return status().m_sMaxFellowSlotCount; }
  int FellowSlotLevel() const { return status().m_sFellowSlotLevel; }
  int MaxItemSlot() const { return status().m_sMaxItemSlotCount; }
  int ItemSlotLevel() const { return status().m_sItemSlotLevel; }

  int DragonLv() const { return user().m_sDragonLv; }
  int DragonTier() const { return user().m_sDragonTier; }
  int DragonExp() const { return user().m_nDragonExp; }
  int FishingLevel() const { return user().m_sFishingLevel; }
  int FishingLevelExp() const { return user().m_nFishingExp; }
  int FishingLureCID() const { return user().m_nFishingLureCID; }

  // The friend points that have come since the last login, and in how many gifts. They are shown once a run.
  int FriendPointGain() const { return user().m_nReceiveFriendPoint; }
  int FriendPointGainCount() const { return int(user().m_usFriendPointReceiveCount); }
  bool IsValidReceiveFP() const { return !m_hasShownFriendPoints && FriendPointGain() > 0; }
  void SetCheckReceiveFP() { m_hasShownFriendPoints = true; }

  // The classes that the character has had.
  const kv_List<CClassData>& formerClasses() const { return m_formerClasses; }
  void setFormerClasses(kv_List<CClassData> classes) {
    changed();
    m_formerClasses = std::move(classes);
  }

  void SetPlayType(int type) { m_playType = type; }
  int GetPlayType() const { return m_playType; }

 private:
  const CUserData& user() const { return m_userData.m_UserBasicInfo; }
  const CActorBasicData& actor() const { return user().m_ActorBasicInfo; }
  const CUserStatusData& status() const { return m_userData.m_StatusInfo; }

  void update(UpdateStatusType type, int first, int second = 0);
  bool apply(UpdateStatusType type, int first, int second);

  CLoginUserData m_userData;
  kv_List<CClassData> m_formerClasses;
  bool m_hasShownFriendPoints = false;
  int m_playType = 0;
};
