#pragma once

#include "base/maths/geometry.h"
#include "data/actor_records.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/battle_records.h"
#include "protocol/records/item_records.h"
#include "protocol/records/player_records.h"

// The actors of a place: they appear, move, attack, change and go. A notice names its actor by uid, the player's own
// too. An action key ties the notices of one attack or skill together; 0 is none.

struct CPacket_USER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(31);
  CUserData m_UserData;
  kv_List<CEquipItemData> m_EquipItemListVec;
};

struct CPacket_MONSTER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(34);
  CMonsterData m_MonsterData;
};

// From the virtual server: a fellow enters the mission, described as a user.
struct CPacket_FELLOW_NOTIFY {
  static constexpr kv_MessageId ID = toClient(vs_S2C::FELLOW_NOTIFY);
  CUserData m_UserData;
  std::uint32_t m_FellowUID = 0;  // in the player's storage
};

// The fellow that a user brings to a mission of several users. Without a partner id there is none.
struct CPacket_PARTNER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(35);
  CPartnerData m_PartnerData;
};

struct CPacket_TOTEM_NOTIFY {
  static constexpr kv_MessageId ID = toClient(36);
  CTotemData m_TotemData;
};

struct CPacket_DELETE_OBJECT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(25);
  std::uint32_t m_UserUID = 0;
  bool m_bIsOutOfSight = false;
  bool m_bIsWorldLeave = false;
};

struct CPacket_REGION_ACTOR_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(142);
  std::uint32_t m_RegionUID = 0;
};

struct CPacket_REGION_ACTOR_LIST_RES {
  static constexpr kv_MessageId ID = toClient(224);
  int m_sErrorCode = 0;
};

// A move to where the actor stands is a stop.
struct CPacket_MOVE_REQ {
  static constexpr kv_MessageId ID = toServer(15);
  std::uint32_t m_UserUID = 0;
  kv_Point m_vCurPos;
  int m_rCurDir = 0;
  kv_Point m_vDestPos;
};

// To the virtual server: the player leads the party to a point.
struct CPacket_MOVE_FOR_READER_REQ {
  static constexpr kv_MessageId ID = toServer(vs_C2S::MOVE_FOR_READER_REQ);
  kv_Point m_vCurPos;
  int m_rCurDir = 0;
  kv_Point m_vDestPos;
};

// A refused move. Its code is not the first member.
struct CPacket_MOVE_RES {
  static constexpr kv_MessageId ID = toClient(16);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_LockonTargetUID = 0;
  int m_sErrorCode = 0;
  kv_Point m_vDestPos;
  int m_rDestDir = 0;
  int m_nMoveSpeed = 0;
};

struct CPacket_MOVE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(17);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_LockonTargetUID = 0;
  kv_Point m_vCurPos;
  kv_Point m_vDestPos;
  int m_rDestDir = 0;
  int m_nMoveSpeed = 0;
};

struct CPacket_STOP_MOVE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(19);
  int m_sErrorCode = 0;  // why; 0 for an ordinary stop
  std::uint32_t m_UserUID = 0;
  kv_Point m_vCurPos;
  int m_rCurDir = 0;
};

struct CPacket_ATTACK_BEGIN_REQ {
  static constexpr kv_MessageId ID = toServer(17);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_TargetUID = 0;
};

// To the virtual server: the player leads the party against a target.
struct CPacket_ATTACK_FOR_READER_REQ {
  static constexpr kv_MessageId ID = toServer(vs_C2S::ATTACK_FOR_READER_REQ);
  std::uint32_t m_TargetUID = 0;
};

struct CPacket_ATTACK_BEGIN_RES {
  static constexpr kv_MessageId ID = toClient(20);
  int m_sErrorCode = 0;
};

struct CPacket_ATTACK_BEGIN_NOTIFY {
  static constexpr kv_MessageId ID = toClient(21);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_TargetUID = 0;
  int m_nDamage = 0;
  bool m_bIsHit = false;
  bool m_bIsCritical = false;
  int m_nActionKey = 0;
  kv_Point m_vUserCurPos;
};

struct CPacket_ATTACK_END_NOTIFY {
  static constexpr kv_MessageId ID = toClient(22);
  std::uint32_t m_UserUID = 0;
  int m_nActionKey = 0;
};

struct CPacket_ATTACK_CANCEL_NOTIFY {
  static constexpr kv_MessageId ID = toClient(23);
  std::uint32_t m_UserUID = 0;
  int m_nActionKey = 0;
};

// Whether an actor fights, and whom it has locked on to.
struct CPacket_ACTOR_INDICATE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(82);
  std::uint32_t m_ActorUID = 0;
  std::uint32_t m_TargetUID = 0;
  bool m_bInCombat = false;
  std::uint32_t m_usReason = 0;
};

struct CPacket_ACTOR_RECOVERY_NOTIFY {
  static constexpr kv_MessageId ID = toClient(83);
  std::uint32_t m_ActorUID = 0;
  int m_nHp = 0;
};

struct CPacket_ALLIANCE_CHANGE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(107);
  std::uint32_t m_ActorUID = 0;
  int m_sAllianceType = 0;
};

struct CPacket_DIE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(24);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_Attacker = 0;
  int m_nActionKey = 0;
  int m_nRemainTime = 0;
  kv_Point m_vCurPos;
};

struct CPacket_RESURRECTION_REQ {
  static constexpr kv_MessageId ID = toServer(18);
};

// A user lives again.
struct CPacket_RESURRECTION_NOTIFY {
  static constexpr kv_MessageId ID = toClient(26);
  std::uint32_t m_UserUID = 0;
  int m_nHp = 0;
};

struct CPacket_REWARDBOX_NOTIFY {
  static constexpr kv_MessageId ID = toClient(37);
  std::uint32_t m_ActorUID = 0;
  std::uint32_t m_AttackerUID = 0;
  CRewardBoxData m_RewardBoxData;
};

// What an actor has dropped.
struct CPacket_INSTANCEITEMEX_NOTIFY {
  static constexpr kv_MessageId ID = toClient(38);
  int m_sDropType = 0;
  std::uint32_t m_ActorUID = 0;
  std::uint32_t m_AttackerUID = 0;
  int m_nActionKey = 0;
  kv_List<CInstanceItemExData> m_InstanceItemListVec;
};

// What the player has picked up.
struct CPacket_INSTANCE_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(41);
  int m_nActionKey = 0;
  kv_List<CInstanceItemExData> m_InstanceItemListVec;
};

struct CPacket_INSTANCE_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(109);
  int m_sErrorCode = 0;
};

// One value of an actor has changed. The parameters, by the type; what has no line carries its new total in the first:
//   HP              hit points, their maximum, the damage (healing is negative), action key
//   MAXHP           hit points, their maximum, 0, action key
//   Energy          energy, its maximum
//   LimitPoint      points, content id of the cause, group of the pick-up, points of one << 16 | number of pick-ups
//   MaxItemSlot     slots, level; likewise MaxFellowSlot
//   MoveSpeed       speed, 0, 0, action key
//   AttackRunTime   normal, critical, 0, action key
// Reasons: 1 attack, 3 skill, 4 state effect, 35 and 36 their conditional effects, which all show with the hit of their
// action key; 21 pick-up; 6 and 10 set at once.
struct CPacket_UPDATE_STATUS {
  static constexpr kv_MessageId ID = toClient(48);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_ReasonerUID = 0;  // who caused it, or 0
  std::uint32_t m_usType = 0;       // UpdateStatusType
  std::uint32_t m_usReason = 0;
  int m_nParam1 = 0;
  int m_nParam2 = 0;
  int m_nParam3 = 0;
  int m_nParam4 = 0;
};

struct CPacket_UPDATE_STATUS_EX {
  static constexpr kv_MessageId ID = toClient(49);
  std::uint32_t m_ActorUID = 0;
  int m_nMAXHP = 0;
  int m_nHP = 0;
  int m_nAttack = 0;
  int m_nDefence = 0;
  int m_sMaxCostLimit = 0;
  int m_sMaxEnergy = 0;
  int m_sMaxLimitPoint = 0;
  int m_sHitRate = 0;
  int m_sEvadeRate = 0;
  int m_sCriticalRate = 0;
  double m_fCriticalValue = 0;  // the stat divided by 10000
  int m_sNormalMoveSpeed = 0;
  int m_sCombatMoveSpeed = 0;
  int m_sNormalAttackRunTime = 0;
  int m_sCriticalAttackRunTime = 0;
};

// The cool-downs and state effects that an actor has now.
struct CPacket_SKILL_STATUS_NOTIFY {
  static constexpr kv_MessageId ID = toClient(51);
  std::uint32_t m_UserUID = 0;
  int m_nPhysicsRestrictionRemainTime = 0;
  kv_List<CSkillCoolTimeInfo> m_SkillCoolTimeListVec;
  kv_List<CStateEffectInfo> m_StateEffectListVec;
};

struct CPacket_LEVEL_UP {
  static constexpr kv_MessageId ID = toClient(52);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_usType = 0;
  CLoginUserData m_LoginUserData;
};

struct CPacket_PC_CLASS_CHANGE_REQ {
  static constexpr kv_MessageId ID = toServer(35);
  ClassCID m_ClassCID;
};

struct CPacket_PC_CLASS_CHANGE_RES {
  static constexpr kv_MessageId ID = toClient(69);
  int m_sErrorCode = 0;
  CLoginUserData m_LoginUserData;
};
