#pragma once

#include <vector>

#include "protocol/records/battle_records.h"

// The cool-downs and state effects of one actor, for a client that has not seen them come.
struct vs_SkillStatusInfo {
  void Clear() { m_vecSkillCoolTime.clear(), m_vecStateEffect.clear(); }

  std::uint32_t m_uidUser = 0;
  int m_nPhysicsRestrictionRemainTime = 0;
  std::vector<CSkillCoolTimeInfo> m_vecSkillCoolTime;
  std::vector<CStateEffectInfo> m_vecStateEffect;
};
