#pragma once

#include "vserver/actors/actor_entity.h"

struct kv_ClassInfoType;
struct kv_FellowNPCInfoType;

// A companion in a user's formation. It fights by its own brain, to which its user's orders come as reflexes.
class vs_Fellow final : public vs_ActorEntity {
 public:
  // The bonus holds the REINFORCE_BONUS slots of kv_EStatsFellow.
  vs_Fellow(vs_User& user, std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int level,
            int classLevel, int formationIndex, kv_Parameter bonus);
  bool Create() override;  // false without either row
  void OnNofity_EnterIn() override;

  vs_User* leader() const override;
  std::uint32_t FellowUID() const { return m_fellowUid; }  // in the player's storage
  const kv_FellowNPCInfoType* Info() const { return m_info; }
  const kv_ClassInfoType* ClassInfo() const { return m_classInfo; }
  int iFormation() const { return m_formationIndex; }

 private:
  const kv_Weak<vs_User> m_user;
  const std::uint32_t m_fellowUid;
  const kv_FellowNPCInfoType* const m_info;
  const kv_ClassInfoType* const m_classInfo;
  const int m_classLevel, m_formationIndex;
};
