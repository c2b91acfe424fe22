/*
 * Adapts the brain to a fellow that follows a user. Think checks the distance to the user before
 * anything else and orders the fellow back when it is too great. lookAround adds the party to what
 * the base brain sees, and borrows the party's targets when no enemy is among them.
 */
#include "vserver/ai/fellow_ai.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "rules/relations.h"
#include "vserver/actors/user.h"

namespace {

double distanceSquared(const vs_ActorEntity& a, const vs_ActorEntity& b) {
  return qd_Vector3DHelper::DistSQ2D(a.CurPos(), b.CurPos());
}

}  // namespace

int vs_FellowAI::Think() {
  const vs_User* const leader = user();
  // user() answers null without an owner, so Owner() can be dereferenced once there is a leader.
  // Between two checks the fellow thinks as usual, however far away it is.
  if (leader && m_playerCheck.CanCycle() && distanceSquared(*leader, *Owner()) > kv_ConstVars::DISTSQ_FROM_PLAYER) {
    OnReflex(kv_Make<vs_Reflex_ReaderMove>(leader->ID(), leader->CurPos(), true));
    return kv_ReturnCodeType::S_OK_BREAK;
  }
  return vs_CoreAI::Think();
}

// The party is left out here because lookAround adds all of it; otherwise those nearby would be
// listed twice.
bool vs_FellowAI::IsAliveEnemy(const vs_ActorEntity& host, const vs_ActorEntity& candidate) const {
  return vs_CoreAI::IsAliveEnemy(host, candidate) && candidate.EType() != EntityType::USER &&
         candidate.EType() != EntityType::FELLOW;
}

void vs_FellowAI::lookAround(vs_ActorEntity& owner, vs_VisibleBuffer& visible) {
  vs_CoreAI::lookAround(owner, visible);
  vs_User* const leader = user();
  if (!leader) return;
  for (const auto& fellow : leader->fellows())
    if (!fellow->IsGone()) visible.emplace_back(fellow);
  visible.emplace_back(leader);
  if (std::ranges::none_of(visible, [&](const auto& actor) { return qd_IEntityHelper::IsEnemy(&owner, actor.get()); }))
    Get_FriendlyEnemy(visible);
}

int vs_FellowAI::Get_FriendlyEnemy(vs_VisibleBuffer& list) const {
  const vs_User* const leader = user();
  if (!leader) return 0;
  const std::size_t before = list.size();
  for (const auto& fellow : leader->fellows()) {
    vs_ActorEntity* const target = fellow->IsGone() ? nullptr : fellow->GetLockOnTargetObject();
    if (target && distanceSquared(*leader, *target) < kv_ConstVars::DISTSQ_FROM_PLAYER) list.emplace_back(target);
  }
  if (vs_ActorEntity* const target = leader->GetLockOnTargetObject()) list.emplace_back(target);
  return int(list.size() - before);
}
