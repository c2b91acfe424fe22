// What the server's status notices do to an actor.

#include <algorithm>

#include "data/enums/character_types.h"
#include "game/actors/blow_shares.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/skills/vskill_helper.h"
#include "game/actors/states/actor_state.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/status_reason.h"
#include "world/action_events/battle_event_helper.h"

using Event = kv_EventType_NetEntity;
using Stat = kv_EStatsBasic;

namespace {

// Where the amount of a change goes that shows with the blows of its action; NIL for any other.
int boardKindOf(int reason, int amount) {
  using Kind = kv_EActionData;
  // A positive amount is a loss and a negative one a heal, so 25 goes to an ADD kind and -25 to a
  // SUB kind; 0 counts as ADD. Attacks have one kind for both.
  switch (reason) {
    case StatusReason::ATTACK:
      return Kind::DMG_ATTACK;
    case StatusReason::SKILL:
      return amount >= 0 ? Kind::DMG_SKILL_NORMAL_ADD : Kind::DMG_SKILL_NORMAL_SUB;
    case StatusReason::SKILL_CONDITION:
      return amount >= 0 ? Kind::DMG_SKILL_CONDITION_ADD : Kind::DMG_SKILL_CONDITION_SUB;
    case StatusReason::STATE_EFFECT:
      return amount >= 0 ? Kind::DMG_STATE_NORMAL_ADD : Kind::DMG_STATE_NORMAL_SUB;
    case StatusReason::STATE_CONDITION:
      return amount >= 0 ? Kind::DMG_STATE_CONDITION_ADD : Kind::DMG_STATE_CONDITION_SUB;
    default:
      return Kind::NIL;
  }
}

bool comesWithBlows(int reason) { return boardKindOf(reason, 0) != kv_EActionData::NIL; }

}  // namespace

void Net_CoreEntity::Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice) {
  // A change can end in the actor's death and removal by way of its listeners, and the event at
  // the end still needs it.
  const kv_Ref held(this);
  switch (notice.m_usType) {
    case UpdateStatusType::HP:
      changeHP(notice);
      break;
    case UpdateStatusType::MAXHP:
      changeHP(notice);
      changeMaxHP(notice);
      break;
    case UpdateStatusType::LimitPoint:
      changeLimitPoints(notice);
      break;
    case UpdateStatusType::AttackRunTime:
      Stats().Set(Stat::NORMAL_ATTACK_RUNTIME, notice.m_nParam1);
      Stats().Set(Stat::CRITICAL_ATTACK_RUNTIME, notice.m_nParam2);
      break;
  }
  // Sent at once, also for a type without a case. With blows still to land, Stat::HP may not have
  // changed yet.
  dispatchEventWith(Event::UPDATE_STATUS, int(notice.m_usType));
}

void Net_CoreEntity::Recv_UPDATE_STATUS_EX(const CPacket_UPDATE_STATUS_EX& notice) {
  kv_Parameter& stats = Stats();
  if (stats.count() > kv_EStatsUser::MAX_LIMIT_POINT)
    stats.Set(kv_EStatsUser::MAX_LIMIT_POINT, notice.m_sMaxLimitPoint);
  stats.Set(Stat::MAXHP, notice.m_nMAXHP);
  stats.Set(Stat::ATTACK, notice.m_nAttack);
  stats.Set(Stat::DEFENCE, notice.m_nDefence);
  stats.Set(Stat::HIT_RATE, notice.m_sHitRate);
  stats.Set(Stat::EVADE_RATE, notice.m_sEvadeRate);
  stats.Set(Stat::CRITICAL_RATE, notice.m_sCriticalRate);
  stats.Set(Stat::CRITICAL_VALUE, notice.m_fCriticalValue);
  stats.Set(Stat::NORMAL_MOVE_SPEED, notice.m_sNormalMoveSpeed);
  stats.Set(Stat::COMBAT_MOVE_SPEED, notice.m_sCombatMoveSpeed);
  stats.Set(Stat::NORMAL_ATTACK_RUNTIME, notice.m_sNormalAttackRunTime);
  stats.Set(Stat::CRITICAL_ATTACK_RUNTIME, notice.m_sCriticalAttackRunTime);
  ResetHP(notice.m_nHP, StatusReason::NONE, true);
  dispatchEventWith(Event::UPDATE_STATUS_EX);
}

void Net_CoreEntity::Recv_ActorRecoverNotify(const CPacket_ACTOR_RECOVERY_NOTIFY& notice) {
  ResetHP(notice.m_nHp, StatusReason::NONE, true);
}

// --- Hit points ---

void Net_CoreEntity::ResetHP(int hp, int reason, bool dispatchEvent) {
  for (const int slot : {Stat::HP, Stat::HP_DONE, Stat::HP_SERVER}) Stats().Set(slot, hp);
  if (dispatchEvent) dispatchEventWith(Event::UPDATE_DAMAGE_HP, reason);
}

// The server reports a heal in full, also when the maximum has cut it short.
void Net_CoreEntity::ResetAddHP(int amount, int reason, bool dispatchEvent) {
  // Each slot is capped by itself. With blows on the way, HP 950 and HP_SERVER 600 of 1000 become
  // 1000 and 700 by a heal of 100.
  for (const int slot : {Stat::HP, Stat::HP_DONE, Stat::HP_SERVER})
    Stats().Set(slot, std::min(Stats().GetFloat(slot) + amount, Stats().GetFloat(Stat::MAXHP)));
  if (dispatchEvent) dispatchEventWith(Event::UPDATE_DAMAGE_HP, reason);
}

void Net_CoreEntity::takeHealing(int amount) {
  // HP_SERVER contains the healing already, so without pending blows it is the limit: 500 plus 150
  // stops at an announced 600. With blows pending it contains their damage too; at HP 900 and
  // HP_SERVER 400 that limit would take the damage before the blows land, so MAXHP serves instead.
  const double limit = Stats().GetFloat(m_pendingHits.isEmpty() ? Stat::HP_SERVER : Stat::MAXHP);
  for (const int slot : {Stat::HP, Stat::HP_DONE}) Stats().Set(slot, std::min(Stats().GetFloat(slot) + amount, limit));
  dispatchEventWith(Event::UPDATE_DAMAGE_HP, StatusReason::PICK_UP);
}

void Net_CoreEntity::changeHP(const CPacket_UPDATE_STATUS& notice) {
  const int reason = int(notice.m_usReason);
  if (comesWithBlows(reason)) {
    changeHPWithBlows(notice);
  } else if (reason == StatusReason::SET || reason == StatusReason::REFILL) {
    Stats().Set(Stat::MAXHP, notice.m_nParam2);
    ResetHP(notice.m_nParam1, reason, true);
  } else if (reason == StatusReason::PICK_UP) {
    // The server's value counts from now, while the shown HP wait for the item to arrive. If
    // nobody takes on the tracking, the healing is given here.
    Stats().Set(Stat::HP_SERVER, notice.m_nParam1);
    // Healing comes as a negative loss: -80 gives 80. Negating as a double avoids the overflow of
    // the lowest int.
    const int healing = kv_ToInt(-double(notice.m_nParam3));
    auto* const props = InstantEntityManager::running();
    if (!props || !props->RecvHPTracking(ID(), notice.m_nParam4, healing, UpdateStatusType::HP)) takeHealing(healing);
  }
}

void Net_CoreEntity::changeHPWithBlows(const CPacket_UPDATE_STATUS& notice) {
  const std::uint32_t causerId = notice.m_ReasonerUID;
  const int reason = int(notice.m_usReason), amount = notice.m_nParam3, key = notice.m_nParam4;
  const kv_Ref<kv_ActorEntity> causer = kv_ActorEntity::GetInRunning(causerId);

  kv_BattleEventHelper::WriteBlackboard(causer.get(), causerId, key, ID())
      .AddValue(boardKindOf(reason, amount), amount);
  kv_BattleEventHelper::RefreshInvokeProgress(causer.get(), key, kv_ActionPriority::DISPLAY);
  const bool isAttack = reason == StatusReason::ATTACK, isCondition = reason == StatusReason::SKILL_CONDITION;
  // Changes by states are left out because OnDamageFrom() shows those share by share.
  if (!causer && (isAttack || isCondition || reason == StatusReason::SKILL))  // else the causer shows it
    qd_VSkillHelper::ActivateDamageEffect(this, nullptr,
                                          {.amount = amount, .isNormalAttack = isAttack, .isCondition = isCondition});

  const HitPointQueue::Ticket ticket = m_pendingHits.RegistHPData(Stats(), notice.m_nParam1, key, reason, causerId);
  // The shares live in the lambda's own copy, hence mutable: a call goes on from the one before.
  // HP are taken first, so OnDamageFrom() sees whether the actor has survived.
  auto land = [=, this, shares = BlowShares()](const kv_ActionEvent& event) mutable {
    takeShare(ticket, event.fProgressrate);
    const int share = shares.next(amount, event.fProgressrate);
    // Listeners called by takeShare() may have removed the actor, which then does not react any
    // more.
    if (GetInRunning(ID()) == this) OnDamageFrom(share, causerId, reason);
    return kv_ActionEventReturn::PROGRESSED;
  };
  kv_BattleEventHelper::AddEvent(causer.get(), causerId, key, ID(), kv_ActionPriority::RESULT, false,
                                 {this, std::move(land)});
  endUnlessPlayed(causerId, key);
}

void Net_CoreEntity::takeShare(HitPointQueue::Ticket ticket, double progress) {
  const std::optional<int> reason = m_pendingHits.advance(Stats(), ticket, progress);
  if (!reason) return;
  dispatchEventWith(Event::UPDATE_DAMAGE_HP, StatusReason::NONE);
  const int announced = Stats().GetInt(Stat::HP_SERVER);
  // While other hits wait, a difference from HP_SERVER is normal. After the last one it is a
  // remainder: HP_DONE 430 against an announced 400 is set to 400, with a second event that has
  // the hit's reason.
  if (m_pendingHits.isEmpty() && announced != Stats().GetInt(Stat::HP_DONE)) ResetHP(announced, *reason, true);
}

void Net_CoreEntity::OnDamageFrom(int damage, std::uint32_t attackerId, int reason) {
  Actor_CoreEntity::OnDamageFrom(damage, attackerId, reason);
  Net_CoreEntity* attacker = GetInRunning(attackerId);
  if (attacker) attacker->dispatchEventWith(Event::UPDATE_DAMAGE_HP_TARGET);

  const bool isCondition = reason == StatusReason::STATE_CONDITION;
  // A blow that it survives goes to the states as HURT. Losses and heals by states do not disturb
  // them and show an effect instead; an amount of 0 shows nothing.
  if (reason != StatusReason::STATE_EFFECT && !isCondition) {
    if (damage > 0 && IsAlive()) tellStates(StateMessage::HURT);
  } else if (damage != 0) {
    qd_VSkillHelper::ActivateDamageEffect(this, attacker,
                                          {.amount = damage, .isCondition = isCondition, .isPeriodic = true});
  }
}

// Those who struck it stay behind, and are disposed of while it is in no scene.
void Net_CoreEntity::OnPortalStart() {
  Actor_CoreEntity::OnPortalStart();
  // The queue goes first, so that no old hit is taken again after HP has jumped to HP_SERVER, say
  // from 900 to 400.
  m_pendingHits.clear();
  ResetHP(Stats().GetInt(Stat::HP_SERVER), StatusReason::NONE, true);
  // A pending death would wait for blows that have just been thrown away, so it is carried out
  // now.
  if (isDeathPending()) ProcessDie(false);
  SetLockOnTarget(0);
}

void Net_CoreEntity::changeMaxHP(const CPacket_UPDATE_STATUS& notice) {
  const int reason = int(notice.m_usReason), key = notice.m_nParam4;
  if (reason == StatusReason::PICK_UP) {
    if (auto* props = InstantEntityManager::running()) props->RecvHPTracking(ID(), key, notice.m_nParam1, reason);
    return;
  }
  // The maximum is copied because the change may run with a later blow, when the notice is gone.
  const auto change = [this, reason, maximum = notice.m_nParam2] {
    Stats().Set(Stat::MAXHP, maximum);
    dispatchEventWith(Event::UPDATE_DAMAGE_HP, reason);
    return kv_ActionEventReturn::PROGRESSED;
  };
  if (!comesWithBlows(reason)) return void(change());
  const std::uint32_t causerId = notice.m_ReasonerUID;
  kv_BattleEventHelper::AddEvent(nullptr, causerId, key, causerId, kv_ActionPriority::RESULT, true, {this, change});
  endUnlessPlayed(causerId, key);
}

// --- Limit points ---

void Net_CoreEntity::changeLimitPoints(const CPacket_UPDATE_STATUS& notice) {
  auto* const props = InstantEntityManager::running();
  if (notice.m_usReason == StatusReason::PICK_UP) {
    // Two numbers share the parameter: 0x00050003 is 3 items of 5 points. The unsigned cast keeps
    // a set top bit from turning the upper half negative.
    const int pointsOfOne = int(std::uint32_t(notice.m_nParam4) >> 16), count = notice.m_nParam4 & 0xFFFF;
    const int missing =
        props ? props->RecvLPTracking(ID(), notice.m_nParam3, pointsOfOne, count, UpdateStatusType::LimitPoint) : count;
    // Items that are not tracked are credited at once: 5 points if 1 of 3 is missing, all 15
    // without a manager. 65535 times 65535 does not fit an int, hence the 64 bits.
    takeLimitPoints(std::int64_t(missing) * pointsOfOne);
  } else if (Stats().count() > kv_EStatsUser::LIMIT_POINT) {
    // Done before the total is set, so that whatever this credits is replaced by the server's
    // figure and not added to it.
    if (props) props->grantLimitPoints();
    Stats().Set(kv_EStatsUser::LIMIT_POINT, notice.m_nParam1);
    dispatchEventWith(Event::UPDATE_LP, notice.m_nParam1);
  }
}

void Net_CoreEntity::takeLimitPoints(std::int64_t points) {
  if (Stats().count() <= kv_EStatsUser::MAX_LIMIT_POINT) return;
  // std::clamp needs an upper bound that is not below the lower one, so a negative maximum counts
  // as 0.
  const int most = std::max(Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT), 0);
  // 90 plus 15 with a maximum of 100 gives 100; the sum is cut to the range before it becomes an
  // int again.
  const std::int64_t sum = Stats().GetInt(kv_EStatsUser::LIMIT_POINT) + points;
  Stats().Set(kv_EStatsUser::LIMIT_POINT, int(std::clamp<std::int64_t>(sum, 0, most)));
  dispatchEventWith(Event::UPDATE_LP, Stats().GetInt(kv_EStatsUser::LIMIT_POINT));
}
