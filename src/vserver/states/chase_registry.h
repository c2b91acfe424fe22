#pragma once

class vs_ActorEntity;

// Spreads the users and fellows who chase one target over four places around it. The root has one for each mission.
class vs_ChaseRegistry {
 public:
  enum : int { TO_ATTACK = 1, TO_CAST };  // why one chases

  void Regist(vs_ActorEntity* /*actor*/, int /*chaseType*/, vs_ActorEntity* /*target*/, int /*skillCid*/) {}
  void Release(vs_ActorEntity* /*actor*/, vs_ActorEntity* /*target*/) {}
  int offsetY(const vs_ActorEntity& /*actor*/, const vs_ActorEntity& /*target*/) const { return 0; }
};
