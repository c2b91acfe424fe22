#pragma once

#include "base/maths/geometry.h"
#include "data/actor_records.h"
#include "data/record.h"

// What the notices of a fight are made of.

struct CMonsterData {
  CActorBasicData m_ActorBasicInfo;
  int m_sAlliance = 0;
  int m_sLevel = 0;
  int m_sGrade = 0;
};

struct CTotemData {
  CActorBasicData m_TotemBasicInfo;
};

struct CRewardBoxData {
  bool m_bNormalBox = false;
  kv_Point m_vPos;
};

// So many pick-ups of one group.
struct CInstanceItemExData {
  InstanceItemGroupCID m_ItemGroupCID;
  int m_sLevel = 0;
  int m_nCount = 0;
};

// The chain of skills, one for the whole mission.
struct CSkillConnectData {
  int m_nRemainTime = 0;  // until it breaks
  bool m_bIsPaused = false;
  int m_sCount = 0;
  int m_sStatus = 0;
};

struct CStateEffectInfo {
  std::uint32_t m_CasterUID = 0;
  StateEffectCID m_StateEffectCID;
  int m_nLevel = 0;
  int m_nStack = 0;
  int m_nDuration = 0;
  int m_nRemainTime = 0;  // when it is erased: -1 if time was left, else 0
  int m_nInterval = 0;    // between the ticks of a periodic effect
  int m_nActionKey = 0;   // of the action that applied it
  int m_nCallIndex = 0;   // how often it has been reported
  bool m_bIsFlush = false;
};

struct CSkillCoolTimeInfo {
  SkillCID m_SkillCID;
  int m_nRemainTime = 0;
};

struct CSkillTimeLineInfo {
  int m_nTime = 0;
};

// Somebody whom a skill has reached.
struct CNotifySkillAffectTarget {
  std::uint32_t m_TargetUID = 0;
  bool m_bIsHit = false;
  bool m_bIsCritical = false;
  bool m_bIsHitConditionEffect = false;
  VPhysicsCID m_PhysicsEffectCID;
  kv_Point m_vTargetPos;
};
