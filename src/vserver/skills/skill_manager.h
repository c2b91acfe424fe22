#pragma once

#include "objects/object.h"
#include "vserver/skills/restriction.h"
#include "vserver/skills/skill_owner.h"

class vs_ActorEntity;
struct vs_SkillStatusInfo;

// An actor's skill book with its cool-downs and auras, and the state effects that lie on it.
class vs_SkillManager final : public kv_IBase {
 public:
  enum : int { SKILL_ACTIVE = 1, SKILL_PASSIVE_SELF = 2, SKILL_PASSIVE_AURA = 4 };  // the bits that enable

  explicit vs_SkillManager(vs_ActorEntity& /*owner*/) {}
  void OnHeartBeat() {}

  int ActivateSkill(int /*classCid*/, int /*classLevel*/, int /*enableBits*/) { return 0; }
  int ActivateDragonSkill(int /*dragonCid*/, int /*auraStep*/, int /*enableBits*/) { return 0; }
  void InactivatePassiveSkill(int /*ownerType*/) {}
  void EnableAuraPump(bool /*isOn*/ = true) {}
  int LaunchSkill(int /*skillCid*/, bool /*isPump*/ = true) { return -1; }

  bool IsEnableUseSkill(int /*skillCid*/) const { return true; }
  bool IsPreemptiveDash(int /*skillCid*/) const { return false; }
  void GetSkillStatusData(std::int64_t /*now*/, vs_SkillStatusInfo&) const {}

  void ClearStateEffect_A(std::uint32_t /*uidCaster*/, int /*actionKey*/) {}
  unsigned GetStateEffectStack(int /*groupCid*/) const { return 0; }
  bool IsExistStateEffect(int /*effectCid*/) const { return false; }
  bool IsExistStateEffectGroup(int /*groupCid*/) const { return false; }

  kv_Restriction& Restriction() { return m_restriction; }
  vs_PhysicalRestriction& PhysicalRestriction() { return m_physicalRestriction; }

 private:
  kv_Restriction m_restriction;
  vs_PhysicalRestriction m_physicalRestriction;
};
