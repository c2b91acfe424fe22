#pragma once

#include <cstdint>
#include <map>

#include "objects/blocks.h"

class kv_EffectParam;
class vs_ActorEntity;
class vs_User;

// What a skill adds to a blow, and how much it ignores of the target's defence. Rates are in 1/10000; a damage rate of
// 0 is that of a plain blow.
struct vs_BlowTerms {
  double damageConstant = 0, damageRate = 0, ignoreConstant = 0, ignoreRate = 0, weight = 1;
};

// What an actor's blows are worth, and what it takes from those of others.
class vs_Blows {
 public:
  explicit vs_Blows(vs_ActorEntity& owner) : m_owner(owner) {}

  bool DecideHit(const vs_ActorEntity& target, bool isEvadable) const;
  bool DecideCritical() const;
  int CalcAttackDamage(const vs_ActorEntity* enemy, int attackType, int element, bool isHit, bool isCritical,
                       const vs_BlowTerms& terms = {}) const;
  double CalcFinalDamage_V3(const vs_ActorEntity* enemy, int attackType, int element, bool isCritical,
                            const vs_BlowTerms& terms) const;
  double CalcBaseAttack() const;
  int CalcTotalAttack() const;
  double CalcBloodSucking(int damage) const;

  double GetFinalDefence(const vs_ActorEntity& attacker, double ignoreConstant, double ignoreRate) const;
  double CalcReduceDamage(double damage) const;
  double CalcReflectDamage(int damage) const;
  double CalcTotalDefenceRatio() const;  // in percent; the damage does without it

  // Reflected damage is neither reflected again nor drained, and knocks nothing out of a monster unless it kills.
  void OnDamageTo(int damage, vs_ActorEntity* target, int reason, int effectCid, const kv_EffectParam& param,
                  bool isReflected = false);
  void OnDamageFrom(int damage, vs_ActorEntity* source, int reason, int effectCid, const kv_EffectParam& param,
                    bool isReflected = false);
  int GetAttackedCount(std::uint32_t attackerUid) const;  // of the hits that took hit points; 0 is nobody's

  // The source has done it harm, with or without damage: both fight now, and its brain holds it against the source.
  void noteHarmBy(vs_ActorEntity& source, double aggro);
  // The user of the last enemy who has: the kill is its own, also when poison, a reflection or a summon ends the work
  // and the striker has left. Null for nobody's.
  vs_User* claimant() const;

  int GetPrevAttackComboDamageRate() const { return m_comboPercent; }
  void SetPrevAttackComboDamageRate(int percent) { m_comboPercent = percent; }

 private:
  using Counts = std::map<std::uint32_t, int, std::less<>, kv_Blocks::Allocator<std::pair<const std::uint32_t, int>>>;

  void drain(int damage, int reason, int actionKey);

  vs_ActorEntity& m_owner;
  Counts m_attackedCounts;
  int m_comboPercent = 100;
  std::uint32_t m_claimant = 0;
};
