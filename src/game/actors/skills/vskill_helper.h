#pragma once

class Net_CoreEntity;

// One share of a hit, as it lands.
struct DamageShow {
  int amount = 0;  // negative: a heal
  bool isHit = true, isCritical = false;
  bool isNormalAttack = false;
  bool isCondition = false;  // of a conditional effect
  bool isPeriodic = false;   // a tick of a state effect
  int element = 0;           // an ElementalType; without one it is the attacker's
};

// What blows and skills look and sound like.
namespace qd_VSkillHelper {

// The number; for a blow also sound, sparks and flash. Without a receiver nothing shows; the attacker may be gone.
void ActivateDamageEffect(Net_CoreEntity* receiver, Net_CoreEntity* attacker, const DamageShow& show);

}  // namespace qd_VSkillHelper
