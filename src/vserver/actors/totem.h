#pragma once

#include "vserver/actors/actor_entity.h"

struct CTotemData;
struct kv_TotemInfoType;

// What a skill sets up on the map: on its summoner's side, with one skill of its own and no brain. Create() it,
// register it with notice, then LaunchSkill().
class vs_Totem final : public vs_ActorEntity {
 public:
  vs_Totem(std::uint32_t uid, int totemCid, std::uint32_t summonerUid, std::uint32_t lockOnUid, int level,
           const kv_Vector3D& summonPos, std::optional<kv_Vector3D> lockOnTargetPos);
  bool Create() override;  // false without a row or a summoner; it then stands where it was summoned
  void OnNofity_EnterIn() override;

  int LaunchSkill();  // whatever the range and the cool-down
  void GetTotemData(CTotemData& record) const;

  std::uint32_t GetSummonerUID() const { return m_summonerUid; }
  const kv_Vector3D& GetSummonPos() const { return m_summonPos; }
  const std::optional<kv_Vector3D>& GetLockOnTargetPos() const { return m_lockOnTargetPos; }
  int GetSkillCID() const;
  bool IsTotemVisible() const override;
  bool isTotemTargetable() const override;
  bool isTargetable() const override { return isTotemTargetable(); }

  int GetElemental(int element = 0) const override;
  int GetAttackType(int type = 0) const override;

 private:
  std::unique_ptr<kv_StatusBase> CreateStats() override;
  kv_Ref<vs_CoreAI> CreateBrainAI(int, int) override;

  const kv_TotemInfoType* const m_info;
  const std::uint32_t m_summonerUid, m_firstLockOn;
  const int m_level;
  const kv_Vector3D m_summonPos;
  const std::optional<kv_Vector3D> m_lockOnTargetPos;
};
