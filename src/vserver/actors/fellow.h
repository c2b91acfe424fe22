#pragma once

#include "vserver/actors/party_member.h"

struct kv_FellowNPCInfoType;

// A companion in a user's formation. It fights by its own brain, to which its user's orders come as reflexes.
class vs_Fellow final : public vs_PartyMember {
 public:
  // The bonus holds the REINFORCE_BONUS slots of kv_EStatsFellow.
  vs_Fellow(vs_User& user, std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int level,
            int classLevel, int formationIndex, kv_Parameter bonus);
  bool Create() override;  // false without either row
  void OnNofity_EnterIn() override;

  vs_User* leader() const override;
  std::uint32_t FellowUID() const { return m_fellowUid; }  // in the player's storage
  const kv_FellowNPCInfoType* Info() const { return m_info; }
  int iFormation() const { return m_formationIndex; }

  int GetVisibleRadius() const override;
  int GetActiveSkill(int index, bool usableByAI) const override;  // 0 unless it has learnt one of that sort there
  int GetElemental(int element = 0) const override;
  int GetCurSpeed() const override { return Stats().GetInt(kv_EStatsBasic::NORMAL_MOVE_SPEED); }  // in combat too

 private:
  std::unique_ptr<kv_StatusBase> CreateStats() override;
  kv_Ref<vs_CoreAI> CreateBrainAI(int parentAI, int selfAI) override;

  const kv_Weak<vs_User> m_user;
  const std::uint32_t m_fellowUid;
  const kv_FellowNPCInfoType* const m_info;
  const int m_level, m_classLevel, m_formationIndex;
  const kv_Parameter m_bonus;
};
