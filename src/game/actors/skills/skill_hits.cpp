/*
 * Turns the server's hit records for one cast into events on the caster, filed under the action
 * key and the target, so that effects, numbers and pushes appear with the blows and not on
 * arrival. One-time shows go through once; the amounts have an event of their own that waits until
 * the blackboard holds them. Targets are kept by id and looked up when an event runs, as they may
 * have left by then.
 */
#include "game/actors/skills/skill_hits.h"

#include <array>

#include "data/data_factory.h"
#include "data/tables/combat/state_effect_tables.h"
#include "game/actors/blow_shares.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/skills/skill_show.h"
#include "game/actors/skills/vskill_helper.h"
#include "game/actors/states/physical_state.h"
#include "protocol/records/battle_records.h"
#include "world/action_events/battle_event_helper.h"

namespace {

int elementOf(int skillCid) {
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  // A skill without a table row counts as element 0.
  return skill ? int(skill->m_eElemental_Type) : 0;
}

}  // namespace

void SkillHits::add(std::span<const CNotifySkillAffectTarget> targets) const {
  // The caster stands in as the target here, so the screen effect is filed once per call, however
  // many targets were hit, even none.
  once(caster.ID(), [&actor = caster, cid = skillCid](Net_CoreEntity&) {
    SkillShow::playOnScreen(actor, cid, SkillDisplayEffectTimeType::Hit);
  });
  for (const CNotifySkillAffectTarget& record : targets) addTo(record);
}

// With the first blow.
void SkillHits::once(std::uint32_t targetId, auto show) const {
  kv_BattleEventHelper::AddEvent(&caster, caster.ID(), actionKey, targetId, kv_ActionPriority::DISPLAY, true,
                                 {&caster, [=] {
                                    if (Net_CoreEntity* target = Net_CoreEntity::GetInRunning(targetId)) show(*target);
                                    // The event counts as done even if the target is gone, and its
                                    // show is then skipped.
                                    return kv_ActionEventReturn::PROGRESSED;
                                  }});
}

void SkillHits::addTo(const CNotifySkillAffectTarget& record) const {
  // A miss shows only itself: no push, no effect on the target and no numbers.
  if (!record.m_bIsHit)
    return once(record.m_TargetUID, [](Net_CoreEntity& target) {
      qd_VSkillHelper::ActivateDamageEffect(&target, nullptr, {.isHit = false});
    });
  addPush(record);
  once(record.m_TargetUID, [cid = skillCid, isCondition = record.m_bIsHitConditionEffect](Net_CoreEntity& target) {
    SkillShow::playOnTarget(target, cid, isCondition);
  });
  addNumbers(record, false);
  // A condition's amounts are separate from the normal ones, so such a hit files two number
  // events, each with its own shares.
  if (record.m_bIsHitConditionEffect) addNumbers(record, true);
}

// The amounts come with the target's own notices, before or after this. Damage and healing are counted apart.
void SkillHits::addNumbers(const CNotifySkillAffectTarget& record, bool isCondition) const {
  using Kind = kv_EActionData;
  // The loop below reads this kind and the one right after it, so each pair must stay adjacent in
  // kv_EActionData.
  const int first = isCondition ? Kind::DMG_SKILL_CONDITION_ADD : Kind::DMG_SKILL_NORMAL_ADD;
  // The lambda is mutable because shares has to remember, from one call to the next, what has been
  // shown. What it needs from the record is copied, since the record may be gone when it runs.
  auto land = [&actor = caster, key = actionKey, targetId = record.m_TargetUID, first,
               shares = std::array<BlowShares, 2>(),
               show = DamageShow{.isCritical = record.m_bIsCritical,
                                 .isCondition = isCondition,
                                 .element = elementOf(skillCid)}](const kv_ActionEvent& event) mutable {
    // Fetched anew on each call, because the amounts may arrive later. Until one of the two is
    // there, the answer stays STAYED.
    const kv_ActionBlackboard* board = kv_BattleEventHelper::GetBlackboard(&actor, actor.ID(), key, targetId);
    auto answer = kv_ActionEventReturn::STAYED;
    for (int i = 0; i < 2; ++i) {
      if (!board || !board->HasData(first + i)) continue;
      answer = kv_ActionEventReturn::PROGRESSED;
      show.amount = shares[std::size_t(i)].next(board->ReadData(first + i), event.fProgressrate);
      qd_VSkillHelper::ActivateDamageEffect(Net_CoreEntity::GetInRunning(targetId),
                                            dynamic_cast<Net_CoreEntity*>(&actor), show);
    }
    return answer;
  };
  kv_BattleEventHelper::AddEvent(&caster, caster.ID(), actionKey, record.m_TargetUID, kv_ActionPriority::DISPLAY, false,
                                 {&caster, std::move(land)});
}

// The server names the state effect that throws the target about.
void SkillHits::addPush(const CNotifySkillAffectTarget& record) const {
  constexpr int USUAL_MS = 300;
  Net_CoreEntity* const pushed =
      record.m_PhysicsEffectCID != 0 ? Net_CoreEntity::GetInRunning(record.m_TargetUID) : nullptr;
  // A position of (0, 0) means that there is no push.
  if (!pushed || record.m_vTargetPos == kv_Point()) return;
  // The end position is remembered at once, while the visible slide waits for the blow.
  pushed->rememberRemotePos(record.m_vTargetPos);
  const auto* const state = kv_DataFactory::StateEffect().Get(record.m_PhysicsEffectCID);
  const int ms = state ? int(state->m_AffectPhysics.m_nAffectPhysicsDuration) : 0;
  once(record.m_TargetUID,
       [to = record.m_vTargetPos, seconds = (ms > 0 ? ms : USUAL_MS) / 1000.0](Net_CoreEntity& target) {
         // The state is looked up when the blow lands; a target that does not have this one then
         // does not slide.
         if (auto* const state = State_Actor::of<State_Physical_StateEffect>(target))
           state->slide(target, {to.x, to.y}, seconds);
       });
}
