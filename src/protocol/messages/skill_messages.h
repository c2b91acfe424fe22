#pragma once

#include "base/maths/geometry.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/battle_records.h"

// Skills from their begin to their end, state effects, and revival between players.

struct CPacket_SKILL_BEGIN_REQ {
  static constexpr kv_MessageId ID = toServer(22);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_LockOnTargetUID = 0;
  SkillCID m_SkillCID;
};

// A refused cast. One that is accepted shows by its notice alone.
struct CPacket_SKILL_BEGIN_RES {
  static constexpr kv_MessageId ID = toClient(39);
  int m_sErrorCode = 0;
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  int m_nActionKey = 0;
};

// To the virtual server.
struct CPacket_FELLOW_SKILL_BEGIN_REQ {
  static constexpr kv_MessageId ID = toServer(vs_C2S::FELLOW_SKILL_BEGIN_REQ);
  std::uint32_t m_UserUID = 0;  // the fellow
  std::uint32_t m_TargetUID = 0;
  SkillCID m_SkillCID;
};

// From the virtual server: a fellow's cast is refused.
struct CPacket_FELLOW_SKILL_BEGIN_RES {
  static constexpr kv_MessageId ID = toClient(vs_S2C::FELLOW_SKILL_BEGIN_RES);
  int m_sErrorCode = 0;
  SkillCID m_SkillCID;
  std::uint32_t m_UserUID = 0;
  int m_nActionKey = 0;
};

// To the virtual server: the player calls the friend whom this describes.
struct CPacket_FRIEND_SKILL_BEGIN_REQ {
  static constexpr kv_MessageId ID = toServer(vs_C2S::FRIEND_SKILL_BEGIN_REQ);
  SkillCID m_SkillCID;
  PCCID m_PcCID;
  ClassCID m_ClassCID;
  int m_ClassLevel = 0;
  int m_BaseLevel = 0;
  int m_Gender = 0;
  std::string m_wstrUserName;
};

struct CPacket_FRIEND_SKILL_BEGIN_RES {
  static constexpr kv_MessageId ID = toClient(vs_S2C::FRIEND_SKILL_BEGIN_RES);
  int m_sErrorCode = 0;
  SkillCID m_SkillCID;
  int m_nActionKey = 0;
  std::uint32_t m_UserUID = 0;  // the actor that stands for the friend; this and the rest only with code 0
  PCCID m_PcCID;
  ClassCID m_ClassCID;
  int m_ClassLevel = 0;
  int m_BaseLevel = 0;
  int m_Gender = 0;
  std::string m_wstrUserName;
  kv_Point m_UserPos;
};

struct CPacket_SKILL_BEGIN_NOTIFY {
  static constexpr kv_MessageId ID = toClient(40);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  int m_nSkillCoolTime = 0;
  std::uint32_t m_LockOnTargetUID = 0;
  kv_Point m_vUserCurPos;
  kv_Point m_vAffectGuidePos;  // where it aims
  int m_nActionKey = 0;
  bool m_bIsTimeLine = false;
  kv_List<CSkillTimeLineInfo> m_TimeLineVec;  // filled only with the flag
};

struct CPacket_SKILL_LAUNCH_NOTIFY {
  static constexpr kv_MessageId ID = toClient(43);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  std::uint32_t m_LockOnTargetUID = 0;
  kv_Point m_vCasterCurrPos;
  kv_Point m_vCasterFinalPos;  // after the skill's own movement
  kv_List<CNotifySkillAffectTarget> m_AffectTargetListVec;
  int m_nActionKey = 0;
};

struct CPacket_SKILL_PUMP_NOTIFY {
  static constexpr kv_MessageId ID = toClient(44);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  std::uint32_t m_LockOnTargetUID = 0;
  kv_List<CNotifySkillAffectTarget> m_AffectTargetListVec;
  int m_nActionKey = 0;
};

struct CPacket_SKILL_END_NOTIFY {
  static constexpr kv_MessageId ID = toClient(41);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  int m_nActionKey = 0;
};

struct CPacket_SKILL_CANCEL_REQ {
  static constexpr kv_MessageId ID = toServer(23);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
};

struct CPacket_SKILL_CANCEL_NOTIFY {
  static constexpr kv_MessageId ID = toClient(42);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;
  int m_sErrorCode = 0;  // why, or 0
  int m_nActionKey = 0;
};

struct CPacket_SKILL_INACTIVATE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(45);
  std::uint32_t m_UserUID = 0;
  SkillCID m_SkillCID;  // 0: all passive skills of one kind of owner
  int m_nActionKey = 0;
};

struct CPacket_SKILL_CONNECT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(46);
  std::uint32_t m_ActorUID = 0;  // 0 when no actor changed the chain
  SkillCID m_SkillCID;
  CSkillConnectData m_ConnectData;
  int m_nActionKey = 0;
};

struct CPacket_SKILL_OVER_KILL_NOTIFY {
  static constexpr kv_MessageId ID = toClient(47);
  std::uint32_t m_ActorUID = 0;  // who was killed
  std::uint32_t m_ReasonerUID = 0;
  SkillCID m_SkillCID;
  int m_nActionKey = 0;
};

// The state effects on an actor that have started, ticked or ended.
struct CPacket_STATE_EFFECT {
  static constexpr kv_MessageId ID = toClient(50);
  std::uint32_t m_UserUID = 0;
  kv_List<CStateEffectInfo> m_StateEffectListVec;
};

struct CPacket_ACTOR_IMMUNE_NOTIFY {
  static constexpr kv_MessageId ID = toClient(110);
  std::uint32_t m_CasterUID = 0;
  std::uint32_t m_ActorUID = 0;
  int m_sElementalType = 0;
  int m_sRestrictionType = 0;
  StateEffectGroupCID m_StateGroupCID;
  int m_nActionKey = 0;
};

// A dead player asks the others for help.
struct CPacket_RESURRECTION_SIGN_REQ {
  static constexpr kv_MessageId ID = toServer(19);
};

struct CPacket_RESURRECTION_SIGN_RES {
  static constexpr kv_MessageId ID = toClient(29);
  int m_sErrorCode = 0;
};

// A dead user asks the others for help.
struct CPacket_RESURRECTION_SIGN_NOTIFY {
  static constexpr kv_MessageId ID = toClient(27);
  std::uint32_t m_UserUID = 0;
  int m_sStatus = 0;  // 1 asks
};

struct CPacket_RESURRECTION_CAST_REQ {
  static constexpr kv_MessageId ID = toServer(20);
  std::uint32_t m_TargetUID = 0;
  SkillCID m_SkillCID;  // of the dead actor's class, or 0
};

struct CPacket_RESURRECTION_CAST_RES {
  static constexpr kv_MessageId ID = toClient(30);
  int m_sErrorCode = 0;
};

struct CPacket_RESURRECTION_CAST_NOTIFY {
  static constexpr kv_MessageId ID = toClient(28);
  std::uint32_t m_UserUID = 0;  // who helps
  std::uint32_t m_TargetUID = 0;
  int m_sStatus = 0;  // 2 has begun, 3 succeeded, 4 failed
};
