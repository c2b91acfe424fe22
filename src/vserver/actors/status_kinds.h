#pragma once

#include "rules/stats/stat_dictionary.h"
#include "vserver/actors/status.h"

struct kv_ClassInfoType;
struct kv_FellowNPCInfoType;
struct kv_MonsterExInfoType;
struct kv_PCInfoType;
struct kv_TotemInfoType;
struct vs_Party;

// Where each kind of actor has its stats from. Users and fellows have the base that the screens show. InitialUpdate()
// may run again, and leaves the modifiers as they are.

class kv_UserStatus final : public kv_StatusBase {
 public:
  // What the party's user wears counts as constants of stage A. The party outlives it.
  kv_UserStatus(const vs_ActorEntity& user, const kv_PCInfoType& pc, const kv_ClassInfoType& classInfo,
                const vs_Party& party);
  void InitialUpdate(int level, int classLevel);

  bool IsDragonMode() const { return m_modelCategory == kv_EModelTimeCategory::E_DRAGON; }
  void SetDragonTransform(bool isOn, int dragonCid);  // keeps the share of hit points; a form needs its row

 private:
  void takeOwnBase();
  void takeDragonBase(int dragonCid);
  void setBuffCorrection(const kv_StatDictionary& correction);

  const kv_PCInfoType& m_pc;
  const kv_ClassInfoType& m_classInfo;
  const vs_Party& m_party;
  kv_StatDictionary m_ownBase;
  kv_StatDictionary m_buffCorrection;  // the buff keys; part of the constants of stage A
};

class kv_FellowStatus final : public kv_StatusBase {
 public:
  // The bonus holds the REINFORCE_BONUS slots.
  kv_FellowStatus(const vs_ActorEntity& fellow, const kv_FellowNPCInfoType& info, const kv_ClassInfoType& classInfo,
                  const kv_Parameter& bonus);
  void InitialUpdate(int level, int classLevel);

 private:
  const kv_FellowNPCInfoType& m_info;
  const kv_ClassInfoType& m_classInfo;
};

class kv_MonsterStatus final : public kv_StatusBase {
 public:
  kv_MonsterStatus(const vs_ActorEntity& monster, const kv_MonsterExInfoType& info)
      : kv_StatusBase(monster, kv_EStatsMonster::MAX), m_info(info) {}
  void InitialUpdate(int level);

 private:
  const kv_MonsterExInfoType& m_info;
};

class kv_TotemStatus final : public kv_StatusBase {
 public:
  kv_TotemStatus(const vs_ActorEntity& totem, const kv_TotemInfoType& info)
      : kv_StatusBase(totem, kv_EStatsUser::MAX), m_info(info) {}
  void InitialUpdate(int level);
  void inherit(const kv_Parameter& summoner);  // its present values become the base

 private:
  const kv_TotemInfoType& m_info;
};
