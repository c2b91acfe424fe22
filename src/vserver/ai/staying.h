#pragma once

class vs_ActorEntity;
class vs_Aggro;

// What an actor does without any trigger. It lets go of a target that is dead or gone. A monster or fellow with nothing
// to do turns on its worst attacker, and a monster without one waits at its rally point, apart from others who wait.
class vs_Staying {
 public:
  explicit vs_Staying(const vs_Aggro& aggro) : m_aggro(aggro) {}

  void Process(vs_ActorEntity& owner) const;

 private:
  const vs_Aggro& m_aggro;
};
