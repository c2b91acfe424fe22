#pragma once

#include "data/enums/character_types.h"

// What an actor's state effects still allow it. Each Add is paired with a Release.
class kv_Restriction {
 public:
  // A SkillRestrictionType: Attack blocks skills and normal attacks, Action also moves. Other numbers block nothing.
  void AddOfSkill(int type) { count(type, 1); }
  void ReleaseOfSkill(int type) { count(type, -1); }

  bool IsMove() const { return m_moves == 0; }
  bool IsSkill() const { return m_skills == 0; }
  bool IsNormalAttack() const { return m_attacks == 0; }

  // While it dashes, the skills of its enemies pass it by.
  void AddPreventGathering() { ++m_gatherings; }
  void ReleasePreventGathering() { --m_gatherings; }
  bool isPreventingGathering() const { return m_gatherings > 0; }

 private:
  void count(int type, int change) {
    using Type = SkillRestrictionType;
    const bool isAction = type == Type::Action, isAttack = isAction || type == Type::Attack;
    if (isAction || type == Type::Move) m_moves += change;
    if (isAttack || type == Type::Skill) m_skills += change;
    if (isAttack || type == Type::NormalAttack) m_attacks += change;
  }

  int m_moves = 0, m_skills = 0, m_attacks = 0, m_gatherings = 0;
};
