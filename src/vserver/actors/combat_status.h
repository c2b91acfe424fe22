#pragma once

class vs_ActorEntity;

// Whether an actor is in a fight.
class vs_CombatStatus {
 public:
  explicit vs_CombatStatus(vs_ActorEntity&) {}
  virtual ~vs_CombatStatus() = default;

  bool IsInCombat() const { return m_isInCombat; }
  void BeginCombat(int /*reason*/ = 0, bool /*force*/ = false) { m_isInCombat = true; }
  void EndCombat() { m_isInCombat = false; }
  virtual void OnExpired(double /*elapsed*/) {}

 private:
  bool m_isInCombat = false;
};
