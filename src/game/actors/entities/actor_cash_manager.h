#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "objects/ref.h"

class kv_CoreEntity;

// Loads ahead of time what a battle will need, so that nothing stalls on its first use. Effects and sounds go into the
// caches of their managers. Actors that may come in later are kept here: they are in no registry, so they neither show
// nor sound. What has no row or cannot be made is passed over.
class ActorCashManager final : public kv_IBase {
 public:
  static inline ActorCashManager* INST = nullptr;
  ActorCashManager();
  void dispose() override;

  void RegistFromLayer(std::uint32_t eDifficulty, std::uint32_t actorBitMask);  // a layer of the running place's map
  void RegistCaching_Class(int classCID, int genderType);  // its active skills, with the cut-ins of that gender
  void RegistCaching_Skill(int skillCID);
  void RegistCaching_Summon(int skillEffectCID);  // each monster once, each totem every time
  void keep(kv_Ref<kv_CoreEntity> actor);         // none is passed over
  void DestoryForce();                            // lets go of the actors
  const std::vector<kv_Ref<kv_CoreEntity>>& kept() const { return m_actors; }

 private:
  ~ActorCashManager() override;
  void cacheSkillEffect(int skillEffectCid);

  std::vector<kv_Ref<kv_CoreEntity>> m_actors;
  std::set<int> m_summonedMonsters;
};
