/*
 * Works out what one actor's blow takes from another, and applies it. The dice and the formulas
 * are const and only read stats; the striker's object asks the enemy's for its defence and its
 * reduction. OnDamageTo hands a finished number to the target's own object, whose OnDamageFrom
 * takes the hit points, notes the harm, sends a reflection back through the same method, lets the
 * striker drain and only then lets its owner die.
 */
#include "vserver/actors/blows.h"

#include <algorithm>
#include <climits>

#include "base/stage_helper.h"
#include "data/tables/combat/relation_tables.h"
#include "platform/clock.h"
#include "rules/relations.h"
#include "vserver/actors/combat_status.h"
#include "vserver/actors/user.h"
#include "vserver/ai/core_ai.h"
#include "vserver/skills/effect_param.h"
#include "vserver/virtual_server.h"

using Stat = kv_EStatsBasic;

namespace {

constexpr double RATE = 0.0001, PERCENT = 0.01;

double roll() { return kv_Round(platform::random() * 10000); }

double atLeastZero(double value) { return value > 0 ? value : 0; }  // also for not-a-number
// Capped before the cast, since turning a double beyond the range of int into one is undefined.
// Fractions are cut: 0.9 of a point is none.
int wholePoints(double value) { return int(std::min(atLeastZero(value), double(INT_MAX))); }

// The rate works on the full value, before the constant goes off: 1000 with a constant of 50 and a
// rate of 2000 leaves 1000 - 200 - 50 = 750. The result may be negative, so callers clamp it.
double lessened(double value, double constant, double rate) { return value - value * rate * RATE - constant; }

// Reads four neighbouring slots as constant, rate, constant, rate, so the stat enum must keep them
// in that order. The second stage works on what the first has left: two rates of 1000 turn 1000
// into 900, then 810.
double lessenedByStages(const kv_Parameter& stats, int firstSlot, double value) {
  for (const int constant : {firstSlot, firstSlot + 2})
    value = lessened(value, stats.GetFloat(constant), stats.GetFloat(constant + 1));
  return value;
}

// What the defence takes of a blow: less of a clearly stronger attack, more of a clearly weaker one.
double defenceShare(double attack, double defence) {
  if (defence == 0) return 0;  // of no attack either: a skill may add its own damage
  // An attack of 200 against a defence of 100 is above 130, so the share is 100 / (100 + 300), a
  // quarter instead of a third.
  if (defence * 1.3 < attack) return defence / (defence + attack * 1.5);
  if (attack < defence * 0.7) return defence / (defence + attack * 0.5);
  return defence / (defence + attack);
}

double elementFactor(int element, int enemyElement) {
  if (!kv_ICoreActor::IsValidElemental(element) || !kv_ICoreActor::IsValidElemental(enemyElement)) return 1;
  return kv_ElementalTable::INST().Find(element, enemyElement) * PERCENT;
}

double synastryFactor(int attackType, int enemyRace) {
  return kv_ICoreActor::IsValidAttackType(attackType) ? kv_SynastryTable::INST().Find(attackType, enemyRace) * PERCENT
                                                      : 1;
}

}  // namespace

// --- The dice and the formulas ---

bool vs_Blows::DecideHit(const vs_ActorEntity& target, bool isEvadable) const {
  // A hit rate of 10000 against an evade rate of 500 leaves 9500 for the roll to stay within.
  return !isEvadable || roll() <= kv_ToInt(m_owner.Stats().Get(Stat::HIT_RATE) - target.Stats().Get(Stat::EVADE_RATE));
}

bool vs_Blows::DecideCritical() const { return roll() <= m_owner.Stats().Get(Stat::CRITICAL_RATE); }

int vs_Blows::CalcAttackDamage(const vs_ActorEntity* enemy, int attackType, int element, bool isHit, bool isCritical,
                               const vs_BlowTerms& terms) const {
  return isHit ? wholePoints(CalcFinalDamage_V3(enemy, attackType, element, isCritical, terms)) : 0;
}

double vs_Blows::CalcFinalDamage_V3(const vs_ActorEntity* enemy, int attackType, int element, bool isCritical,
                                    const vs_BlowTerms& terms) const {
  if (!enemy) return 0;
  const double attack = CalcBaseAttack();
  // An attack of 200 with a rate of 15000 and a constant of 30 gives 330. The share below is
  // judged by the bare 200, so what a skill adds does not make the defence look weaker.
  const double raw = attack * ((terms.damageRate == 0 ? 10000 : terms.damageRate) * RATE) + terms.damageConstant;
  const double share =
      defenceShare(attack, enemy->blows().GetFinalDefence(m_owner, terms.ignoreConstant, terms.ignoreRate));
  const double critical = isCritical ? m_owner.Stats().Get(Stat::CRITICAL_VALUE) * RATE : 1;
  // The target's reduction comes before the weight, the critical and the table factors, which
  // therefore multiply what it left: 200 after reduction with a critical value of 15000 becomes
  // 300.
  return enemy->blows().CalcReduceDamage(raw * (1 - share)) * terms.weight * critical *
         synastryFactor(attackType, enemy->Stats().GetInt(Stat::RACE)) * elementFactor(element, enemy->GetElemental());
}

double vs_Blows::CalcBaseAttack() const { return m_owner.Stats().Get(Stat::ATTACK); }
int vs_Blows::CalcTotalAttack() const { return m_owner.Stats().GetInt(Stat::ATTACK); }

double vs_Blows::GetFinalDefence(const vs_ActorEntity& attacker, double ignoreConstant, double ignoreRate) const {
  // First what the attacker's stats ignore, then what the skill ignores of the rest. The clamp
  // keeps a negative defence out of defenceShare.
  const double left =
      lessenedByStages(attacker.Stats(), Stat::DEFIGNORE_A_CONSTANT, m_owner.Stats().Get(Stat::DEFENCE));
  return atLeastZero(lessened(left, ignoreConstant, ignoreRate));
}

double vs_Blows::CalcReduceDamage(double damage) const {
  return atLeastZero(lessenedByStages(m_owner.Stats(), Stat::DMGREDUCE_A_CONSTANT, damage));
}

double vs_Blows::CalcReflectDamage(int damage) const {
  // Only what the stages add to the damage counts: if they make 230.6 of 200, 30 goes back. The
  // drain below is reckoned likewise.
  return std::floor(vs_Staged(m_owner.Stats(), Stat::DMGREFLECT_A_CONSTANT, damage)) - damage;
}

double vs_Blows::CalcBloodSucking(int damage) const {
  return std::floor(vs_Staged(m_owner.Stats(), Stat::DMGDRAIN_A_CONSTANT, damage)) - damage;
}

// Defence 150 at level 50 gives 150 / 300, halved to 25 percent.
double vs_Blows::CalcTotalDefenceRatio() const {
  const double defence = m_owner.Stats().GetFloat(Stat::DEFENCE);
  return defence / (defence + m_owner.Stats().Get(Stat::LEVEL) * 2 + 50) * 0.5 * 100;
}

// --- Giving and taking ---

void vs_Blows::OnDamageTo(int damage, vs_ActorEntity* target, int reason, int effectCid, const kv_EffectParam& param,
                          bool isReflected) {
  if (!qd_Helper::validateObject(target)) return;
  target->blows().OnDamageFrom(damage, &m_owner, reason, effectCid, param, isReflected);
}

void vs_Blows::OnDamageFrom(int damage, vs_ActorEntity* source, int reason, int effectCid, const kv_EffectParam& param,
                            bool isReflected) {
  damage = std::max(damage, 0);
  const int hp = m_owner.Stats().GetInt(Stat::HP), actionKey = param.GetActionKey();
  const std::uint32_t sourceUid = source ? source->ID() : 0;
  const auto tell = [&] { m_owner.SendUpdateStatus(UpdateStatusType::HP, reason, sourceUid, damage, actionKey); };
  // Below zero nothing happens at all; at exactly zero the clients still hear of the blow, but
  // nothing else follows.
  if (hp < 0) return;
  if (hp == 0) return tell();
  m_owner.CombatStatus().BeginCombat();
  if (source) noteHarmBy(*source, damage);
  // The undying enter combat and remember the striker, but lose nothing, and nothing is reflected
  // or drained.
  if (m_owner.IsUndying()) return tell();

  // With 100 hit points left, a damage of 250 takes 100 and passes an excess of 150 to onWounded.
  // The clients are told the full 250.
  const int loss = std::min(hp, damage);
  m_owner.Stats().Sub(Stat::HP, loss);
  ++m_attackedCounts[sourceUid];
  tell();
  if (m_owner.IsAlive() && loss > 0) m_owner.onWounded(source, param, isReflected, damage - loss);

  if (source && !isReflected) {
    if (const int back = wholePoints(CalcReflectDamage(damage)); back > 0 && !source->IsInvicible()) {
      // The reflection goes in with the striker as its own source, for which noteHarmBy does
      // nothing. So the harm is put down to this actor by hand, and first, because the next call
      // may kill the striker.
      source->blows().noteHarmBy(m_owner, back);
      source->blows().OnDamageFrom(back, source, reason, effectCid, param, true);
    }
    source->blows().drain(damage, reason, actionKey);
  }
  // Comes last, so that a killing blow is still reflected and drained.
  if (m_owner.Stats().Get(Stat::HP) < 1) m_owner.OnDie(sourceUid, actionKey, false, true);
}

void vs_Blows::noteHarmBy(vs_ActorEntity& source, double aggro) {
  // Harm done to oneself starts no fight, earns no aggro and moves no claim.
  if (&source == &m_owner) return;
  m_owner.CombatStatus().BeginCombat();
  source.CombatStatus().BeginCombat();
  // A source without a leader, or one that is no enemy, leaves an earlier claim standing.
  if (source.leader() && qd_IEntityHelper::IsEnemy(&source, &m_owner)) m_claimant = source.leader()->ID();
  if (vs_CoreAI* const brain = m_owner.BrainAI(); brain && m_owner.IsAlive()) brain->Aggro().add(source.ID(), aggro);
}

vs_User* vs_Blows::claimant() const { return vs_VirtualServer::INST().findUser(m_claimant); }

// Called on the striker's object, so the owner here is who gets healed. With 980 of 1000 hit
// points, a drain of 50 gives 20.
void vs_Blows::drain(int damage, int reason, int actionKey) {
  const int missing = m_owner.Stats().GetInt(Stat::MAXHP) - m_owner.Stats().GetInt(Stat::HP);
  m_owner.Heal(std::min(wholePoints(CalcBloodSucking(damage)), missing), reason, m_owner.ID(), actionKey);
}

int vs_Blows::GetAttackedCount(std::uint32_t attackerUid) const {
  const auto found = m_attackedCounts.find(attackerUid);
  return found == m_attackedCounts.end() ? 0 : found->second;
}
