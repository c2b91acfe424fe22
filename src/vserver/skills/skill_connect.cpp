/*
 * Keeps the count of skills that follow each other in time, and launches the table's skill for the
 * count reached. Connecting, pausing, resuming and ticking each settle the elapsed time through
 * passTime() before they change anything, so count and pausers are judged at the current moment.
 * Changes are then sent with the snapshot from describe().
 */
#include "vserver/skills/skill_connect.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "protocol/records/battle_records.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_manager.h"

void vs_MissionSkillConnect::Init(vs_MissionStage&, int maxCount, int chainTimeMs) {
  *this = {};
  m_maxCount = maxCount;
  m_chainTimeMs = chainTimeMs;
}

void vs_MissionSkillConnect::OnTick(std::int64_t now) {
  passTime(now);
  const auto isLost = [](std::uint32_t uid) {
    const vs_ActorEntity* const pauser = vs_FindActor(uid);
    return !pauser || !pauser->IsAlive();
  };
  if (std::erase_if(m_pausers, isLost) > 0) SendConnectNotify(nullptr);
}

void vs_MissionSkillConnect::passTime(std::int64_t now) {
  // The tick is stored even while the chain is idle or paused, so that time is dropped and not
  // charged later. With 3000 ms left, a tick 1000 ms on leaves 2000.
  const std::int64_t elapsed = now - std::exchange(m_lastTick, now);
  if (!IsConnected() || IsPaused()) return;
  m_remainingMs -= elapsed;
  if (m_remainingMs > 0) return;
  m_count = 0;
  m_remainingMs = 0;
  // Sent directly, because SendConnectNotify() is silent once the count is 0.
  qdvs_NetworkHelper::BroadCastSkillConnectSystemNotify(describe());
}

void vs_MissionSkillConnect::DoConnect(vs_ActorEntity* actor, int skillCid, int actionKey) {
  vs_User* const user = actor ? actor->leader() : nullptr;
  if (!user || m_maxCount <= 0) return;
  passTime(qd_TimeHelper::GetTickCount());
  // At the maximum only the time is renewed: with a maximum of 10, an eleventh use counts as 10
  // again and launches that reward again.
  if (m_count < m_maxCount) ++m_count;
  m_remainingMs = m_chainTimeMs;
  qdvs_NetworkHelper::BroadCastSkillConnectNotify(actor, skillCid, describe(), actionKey);
  const auto* reward = kv_DataFactory::SkillConnectEffect().Get(m_count);
  vs_User* const rewarded = user->partner() && !vs_FindActor(user->ID()) ? user->partner() : user;
  if (reward && rewarded->IsAlive()) rewarded->SkillManager().LaunchSkill(reward->m_Skill_CID);
}

void vs_MissionSkillConnect::DoPause(vs_ActorEntity* actor) {
  if (!actor || std::ranges::count(m_pausers, actor->ID()) > 0) return;
  // Before the actor joins the pausers, or the running time since the last tick would be lost as
  // paused.
  passTime(qd_TimeHelper::GetTickCount());
  m_pausers.push_back(actor->ID());
  SendConnectNotify(actor);
}

void vs_MissionSkillConnect::DoResume(vs_ActorEntity* actor, bool force) {
  // Before the pausers go, or the pause itself would be charged to the chain.
  passTime(qd_TimeHelper::GetTickCount());
  if (std::erase_if(m_pausers, [&](std::uint32_t uid) { return force || (actor && uid == actor->ID()); }) > 0)
    SendConnectNotify(actor);
}

void vs_MissionSkillConnect::SendConnectNotify(vs_ActorEntity* actor) const {
  if (IsConnected()) qdvs_NetworkHelper::Send_S2C_SKILL_CONNECT_NOTIFY(actor ? actor->ID() : 0, 0, describe(), 0);
}

CSkillConnectData vs_MissionSkillConnect::describe() const {
  return {int(m_remainingMs), IsPaused(), m_count, IsConnected() ? STATUS_RUNNING : STATUS_ENDED};
}
