/*
 * Holds the packets of the server against what a BattleView knew before them, and reports each
 * breach as a test failure. check() compares one packet with the view, so the view must not have
 * heard it yet. checkServer() compares the view with the server's own actors, so by then the view
 * must have heard everything. sent() notes when a locking request went out, release() strikes it
 * off, and checkServer() reports those that stay too long. All checks end in expect(), which
 * limits the output.
 */
#include "support/fights/battle_rules.h"

#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "data/enums/world_types.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/map_helper.h"
#include "vserver/results.h"
#include "vserver/virtual_server.h"

namespace {

constexpr int LOCK_MS = 5000, MOST_BREACHES = 5;

// A request opens the lock, and either its answer or its notice closes it.
struct Lock {
  kv_MessageId request, answer, notice;
};
constexpr Lock LOCKS[] = {
    {CPacket_MOVE_REQ::ID, CPacket_MOVE_RES::ID, CPacket_MOVE_NOTIFY::ID},
    {CPacket_ATTACK_BEGIN_REQ::ID, CPacket_ATTACK_BEGIN_RES::ID, CPacket_ATTACK_BEGIN_NOTIFY::ID},
    {CPacket_SKILL_BEGIN_REQ::ID, CPacket_SKILL_BEGIN_RES::ID, CPacket_SKILL_BEGIN_NOTIFY::ID},
    {CPacket_DRAGON_FORM_REQ::ID, CPacket_DRAGON_FORM_RES::ID, CPacket_DRAGON_FORM_NOTIFY::ID},
};

struct Names {
  std::vector<std::uint32_t> present;  // must be there
  std::vector<std::uint32_t> known;    // may be 0, or have left
};

// The caster and everyone affected must still be there, while the target locked on may have left
// since.
template <class Notice>
Names namesOfLaunch(const Notice& n) {
  Names names{{n.m_UserUID}, {n.m_LockOnTargetUID}};
  for (const CNotifySkillAffectTarget& target : n.m_AffectTargetListVec) names.present.push_back(target.m_TargetUID);
  return names;
}

// The inner braces decide how strict the rule is: {{a, b}} demands that both are present, {{a},
// {b}} lets b be 0 or gone. A packet type that is not listed gives no names and so passes
// checkNames().
Names namesIn(kv_MessageView p) {
  if (const auto* n = p.as<CPacket_MOVE_NOTIFY>()) return {{n->m_UserUID}, {n->m_LockonTargetUID}};
  if (const auto* n = p.as<CPacket_STOP_MOVE_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_ATTACK_BEGIN_NOTIFY>()) return {{n->m_UserUID, n->m_TargetUID}};
  if (const auto* n = p.as<CPacket_ATTACK_CANCEL_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_DIE_NOTIFY>()) return {{n->m_UserUID}, {n->m_Attacker}};
  if (const auto* n = p.as<CPacket_DELETE_OBJECT_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_ALLIANCE_CHANGE_NOTIFY>()) return {{n->m_ActorUID}};
  if (const auto* n = p.as<CPacket_UPDATE_STATUS>()) return {{n->m_UserUID}, {n->m_ReasonerUID}};
  if (const auto* n = p.as<CPacket_UPDATE_STATUS_EX>()) return {{n->m_ActorUID}};
  if (const auto* n = p.as<CPacket_ACTOR_INDICATE_NOTIFY>()) return {{n->m_ActorUID}, {n->m_TargetUID}};
  if (const auto* n = p.as<CPacket_ACTOR_RECOVERY_NOTIFY>()) return {{n->m_ActorUID}};
  if (const auto* n = p.as<CPacket_ACTOR_IMMUNE_NOTIFY>()) return {{n->m_ActorUID, n->m_CasterUID}};
  if (const auto* n = p.as<CPacket_INSTANCEITEMEX_NOTIFY>()) return {{n->m_ActorUID, n->m_AttackerUID}};
  if (const auto* n = p.as<CPacket_REWARDBOX_NOTIFY>()) return {{n->m_ActorUID}, {n->m_AttackerUID}};
  if (const auto* n = p.as<CPacket_SKILL_BEGIN_NOTIFY>()) return {{n->m_UserUID}, {n->m_LockOnTargetUID}};
  if (const auto* n = p.as<CPacket_SKILL_LAUNCH_NOTIFY>()) return namesOfLaunch(*n);
  if (const auto* n = p.as<CPacket_SKILL_PUMP_NOTIFY>()) return namesOfLaunch(*n);
  if (const auto* n = p.as<CPacket_SKILL_END_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_SKILL_INACTIVATE_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_SKILL_CONNECT_NOTIFY>()) return {{}, {n->m_ActorUID}};
  if (const auto* n = p.as<CPacket_SKILL_OVER_KILL_NOTIFY>()) return {{n->m_ActorUID}, {n->m_ReasonerUID}};
  if (const auto* n = p.as<CPacket_SKILL_STATUS_NOTIFY>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_STATE_EFFECT>()) return {{n->m_UserUID}};
  if (const auto* n = p.as<CPacket_DRAGON_FORM_NOTIFY>()) return {{n->m_UserUID}};
  return {};
}

}  // namespace

void BattleRules::expect(bool holds, std::string_view what, std::uint32_t uid, std::string_view packet) {
  // The operands run from left to right, so a breach counts only when the rules are on. The first
  // five are printed; the sixth and later are dropped, as the test has failed by then.
  if (holds || !isOn || ++m_breaches > MOST_BREACHES) return;
  ADD_FAILURE() << "at " << qd_TimeHelper::GetTickCount() << " ms, " << packet << " 0x" << std::hex << uid << ": "
                << what;
}

void BattleRules::sent(kv_MessageView request) {
  // emplace() keeps the first time, so repeated requests do not extend the wait: sent at 1000 and
  // again at 4000 without an answer, the lock is late at 6000.
  for (const Lock& lock : LOCKS)
    if (request.type().id == lock.request)
      m_lockedSince.emplace(lock.request.number, qd_TimeHelper::GetRealTickCount());
}

void BattleRules::check(kv_MessageView packet) {
  checkNames(packet);
  if (countsHitPoints) checkHitPoints(packet);
  checkEnds(packet);
  release(packet);
}

// A delete notice passes for an actor that is present, because the view drops him only after this
// check.
void BattleRules::checkNames(kv_MessageView packet) {
  const Names names = namesIn(packet);
  const std::string_view name = packet.type().name;
  for (const std::uint32_t uid : names.present)
    expect(m_view.find(uid), m_view.everSeen.contains(uid) ? "it has left" : "it has not appeared", uid, name);
  for (const std::uint32_t uid : names.known)
    expect(uid == 0 || m_view.everSeen.contains(uid), "it has not appeared", uid, name);
}

void BattleRules::checkHitPoints(kv_MessageView packet) {
  const auto* n = packet.as<CPacket_UPDATE_STATUS>();
  const BattleView::Actor* const before = n ? m_view.find(n->m_UserUID) : nullptr;
  // Other kinds of status, refills and actors who are unknown or already dead are passed over, so
  // a heal that revives is not counted here.
  if (!before || n->m_usType != UpdateStatusType::HP || n->m_usReason == vs_Reason::REFILL || before->isDead) return;
  const vs_ActorEntity* const actor = vs_FindActor(n->m_UserUID);
  // A blow may leave the hit points as they were if the server's actor is undying, or can no
  // longer be found to ask.
  const bool isSpared = n->m_nParam3 > 0 && n->m_nParam1 == before->hp && (!actor || actor->IsUndying());
  // m_nParam3 is the loss, and healing is a negative loss. With 100 as the maximum, 80 less 30
  // gives 50, 20 less 50 gives 0, and 90 less -30 gives 100.
  expect(
      isSpared || n->m_nParam1 == std::clamp<std::int64_t>(std::int64_t(before->hp) - n->m_nParam3, 0, n->m_nParam2),
      std::to_string(before->hp) + " less " + std::to_string(n->m_nParam3) + " is not " + std::to_string(n->m_nParam1),
      n->m_UserUID, "hit points of");
  // The view takes attackKey from the notice that begins a swing, so damage that arrives before
  // that notice still finds the key of the swing before.
  if (const auto* attacker = m_view.find(n->m_ReasonerUID); attacker && n->m_usReason == vs_Reason::ATTACK)
    expect(attacker->attackKey == n->m_nParam4, "they come before their swing", n->m_UserUID, "hit points of");
}

void BattleRules::checkEnds(kv_MessageView packet) {
  // An unknown actor is skipped, since checkNames() has reported him for these same packets.
  const auto expectOf = [&](std::uint32_t uid, auto holds, const char* what) {
    if (const BattleView::Actor* const actor = m_view.find(uid)) expect(holds(*actor), what, uid, packet.type().name);
  };
  if (const auto* n = packet.as<CPacket_DIE_NOTIFY>())
    expectOf(
        n->m_UserUID, [](auto& actor) { return !actor.isDead; }, "it dies twice");
  // Skills without a time line never set castKey, so they may begin while another runs.
  if (const auto* n = packet.as<CPacket_SKILL_BEGIN_NOTIFY>(); n && n->m_bIsTimeLine)
    expectOf(
        n->m_UserUID, [](auto& actor) { return actor.castKey == 0; }, "its last skill has not ended");
  // The view stores the key after PICK_MAIN, so the key of the packet has to go through it too
  // before they are compared.
  if (const auto* n = packet.as<CPacket_SKILL_END_NOTIFY>())
    expectOf(
        n->m_UserUID, [&](auto& actor) { return actor.castKey == kv_ActionKey::PICK_MAIN(n->m_nActionKey); },
        "that skill does not run");
}

void BattleRules::release(kv_MessageView packet) {
  for (const Lock& lock : LOCKS)
    if (packet.type().id == lock.answer || packet.type().id == lock.notice) m_lockedSince.erase(lock.request.number);
}

void BattleRules::checkServer() {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  if (!entities || m_view.state != MissionStateType::Start) m_lockedSince.clear();  // then requests may be ignored
  // A late lock is reported and then erased, or it would be a new breach at every step.
  std::erase_if(m_lockedSince, [&](const auto& lock) {
    const bool isLate = qd_TimeHelper::GetRealTickCount() - lock.second >= LOCK_MS;
    expect(!isLate, "its lock was not released", std::uint32_t(lock.first), "request");
    return isLate;
  });
  if (!entities) return;
  entities->forEachActor([&](vs_ActorEntity& actor) {
    const kv_Vector3D& at = actor.CurPos();
    // This comes before the returns below, so it holds for the dead and for those not yet
    // announced as well.
    expect(qdvs_Helper::IsCan_MovePosition(at.x, at.y), "it stands in a wall", actor.ID());
    const auto seen = m_view.actors.find(actor.ID());
    // From here on the server says that he lives, so a view that has him dead has missed a notice.
    if (seen == m_view.actors.end() || !actor.IsAlive()) return;
    expect(!seen->second.isDead, "it stands up without notice", actor.ID());
    // Users whom addUser() put into the view have no hit points there until a packet tells them,
    // so there is nothing to compare yet.
    const bool isTold = seen->second.maxHp > 0;
    expect(!countsHitPoints || !isTold || seen->second.hp == actor.Stats().GetInt(kv_EStatsBasic::HP),
           "its hit points have changed without notice", actor.ID());
  });
}
