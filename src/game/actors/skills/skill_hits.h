#pragma once

#include <cstdint>
#include <span>

class Actor_CoreEntity;
struct CNotifySkillAffectTarget;

// What a launch does to those whom it reaches: it shows as its blows land.
struct SkillHits {
  Actor_CoreEntity& caster;
  int skillCid, actionKey;

  void add(std::span<const CNotifySkillAffectTarget> targets) const;

 private:
  void addTo(const CNotifySkillAffectTarget& record) const;
  void addNumbers(const CNotifySkillAffectTarget& record, bool isCondition) const;
  void addPush(const CNotifySkillAffectTarget& record) const;
  void once(std::uint32_t targetId, auto show) const;
};
