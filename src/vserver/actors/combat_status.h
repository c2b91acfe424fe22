#pragma once

class vs_ActorEntity;

// Whether an actor is in a fight: from a blow that it gives or takes until a while after the last. The clients hear of
// each change. Out of combat the living recover, as far as their kind does.
class vs_CombatStatus {
 public:
  explicit vs_CombatStatus(vs_ActorEntity& owner) : m_owner(owner) {}

  bool IsInCombat() const { return m_isInCombat; }
  void BeginCombat(int reason = 0, bool force = false);  // not for the dead; neither argument changes anything
  void EndCombat();
  void OnExpired(double elapsed);

 private:
  vs_ActorEntity& m_owner;
  bool m_isInCombat = false;
  double m_quietSeconds = 0;  // since the last blow, the end of combat or the last recovery
};
