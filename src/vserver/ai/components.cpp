/*
 * Spreads the thinking of actors over time: a due tick first plans the next one, then lets the
 * actor think if the mission is in its Start state.
 */
#include "vserver/ai/components.h"

#include "base/time/time_helper.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

bool kv_BlackboardComponent::isThinkDue() const { return qd_TimeHelper::GetTickCount() >= m_nextThinkTick; }

void kv_BlackboardComponent::planNextThink() {
  constexpr std::int64_t STAGGER_MS = 37;  // between neighbouring ids; it shares no factor with the period
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // With id 3 at tick 1050, (1050 + 111) % 100 is 61, so the next think falls on 1089; id 4 gets
  // 1052.
  m_nextThinkTick = now + THINK_MS - (now + m_owner.ID() * STAGGER_MS) % THINK_MS;
}

void kv_BehaviorTreeComponent::TickComponent(double) {
  auto* const blackboard = m_owner.FindComponent<kv_BlackboardComponent>();
  if (!blackboard || !blackboard->isThinkDue()) return;
  blackboard->planNextThink();
  const vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  if (stage && stage->GetState() == MissionStateType::Start) m_owner.Think();
}
