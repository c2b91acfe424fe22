/*
 * Turns the orders of a server-driven player into move requests. A plain move sends one request
 * and is done. A chase runs again each frame: it compares positions, asks for a walk when it needs
 * one, and ends by arriving, losing its target or standing still too long. Both wait while the
 * send lock for CPacket_MOVE_REQ is on.
 */
#include "game/actors/players/player_commands.h"

#include "base/time/time_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"
#include "world/paths/world_helper.h"

using qd_Vector3DHelper::Dist2D;

namespace {

constexpr double CLOSE_ENOUGH = 4;      // servers round positions
constexpr double TARGET_HAS_LEFT = 64;  // so far from where it stood, the way is asked for anew
constexpr double FREE_POINT_STEP = 16;
constexpr int STANDING_LIMIT_MS = kv_NetSendLocker::LIMIT_LOCK_TIME;

kv_Point wholePoint(const kv_Vector3D& position) { return {std::trunc(position.x), std::trunc(position.y)}; }

bool isMoveLocked() { return kv_NetSendLocker::INST().IsLock<CPacket_MOVE_REQ>(); }

void sendMove(const kv_ActorEntity& player, const kv_Vector3D& destination) {
  auto& request = kv_DefClientPacket::INST().Cached<CPacket_MOVE_REQ>();
  request.m_UserUID = player.ID();
  request.m_vCurPos = wholePoint(player.CurPos());
  request.m_vDestPos = {destination.x, destination.y};
  kv_NetworkUtil::CurrentSocket().Send(request);
}

// On the line from the target to the player: the first free point that is at least that far from the target.
kv_Vector3D placeBefore(const kv_Vector3D& target, const kv_Vector3D& player, double reach) {
  const kv_IMap* const world = kv_RunningWorld();
  const double length = Dist2D(target, player);
  // With the target at 0, the player at 100 and a reach of 30, it tries 30, 46, 62, 78 and 94. If
  // all are blocked the player's own position is the answer. Without a map the first place is
  // taken.
  for (double away = reach; away < length; away += FREE_POINT_STEP) {
    const kv_Vector3D place = qd_Vector3DHelper::TrimINT(target + (player - target) * (away / length));
    if (!world || !qd_WorldHelper::IsIn_Collision(world->Grid(), place.x, place.y)) return place;
  }
  return player;
}

}  // namespace

void SendStopMove(const kv_ActorEntity& player) { sendMove(player, player.CurPos()); }

bool PlayerCmd_Net_Move::Execute(kv_ActorEntity& player) {
  // True keeps the order for the next frame instead of losing it to the lock.
  if (isMoveLocked()) return true;
  kv_CoreSocketManager& socket = kv_NetworkUtil::CurrentSocket();
  if (m_isForLeader &&
      &socket != &kv_NetworkUtil::PhysicalSocket())  // only the virtual server knows orders to the party
    socket.Send(CPacket_MOVE_FOR_READER_REQ{.m_vCurPos = wholePoint(player.CurPos()),
                                            .m_vDestPos = {m_destination.x, m_destination.y}});
  else sendMove(player, m_destination);
  return false;
}

PlayerCmd_Net_ChaseAction::PlayerCmd_Net_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance)
    : PlayerCmd_Core(PlayerCmdType::ChaseAction),
      m_targetId(targetId),
      m_action(std::move(action)),
      m_distance(distance) {}

bool PlayerCmd_Net_ChaseAction::Execute(kv_ActorEntity& player) {
  const kv_CoreEntity* const target = kv_EntityFactory::GetInRunning(m_targetId);
  if (!target) return false;
  // Measured between centres: a distance of 1 with radii of 20 and 15 gives 36, and up to 40
  // counts as arrived.
  const double reach = m_distance + player.CollisionRadius() + target->CollisionRadius();
  if (Dist2D(player.CurPos(), target->CurPos()) <= reach + CLOSE_ENOUGH) return arrive(player);

  const std::int64_t now = qd_TimeHelper::GetTickCount();
  const double drift = m_walk ? Dist2D(m_walk->targetPos, target->CurPos()) : 0;
  const bool hasWalked = m_walk && Dist2D(player.CurPos(), m_walk->destination) <= CLOSE_ENOUGH;
  // The free point may lie farther out than the reach. Having got there is enough, provided the
  // target has not moved since.
  if (hasWalked && drift <= CLOSE_ENOUGH) return arrive(player);
  // Asks at first, again when a walk has ended but the target moved on, and midway once it has
  // strayed too far.
  if (!m_walk || hasWalked || drift > TARGET_HAS_LEFT) {
    if (isMoveLocked()) return true;
    m_walk = {target->CurPos(), placeBefore(target->CurPos(), player.CurPos(), reach), now};
    sendMove(player, m_walk->destination);
  }
  if (player.IsMoving()) m_walk->lastProgressTick = now;
  // Moving renews the tick, and so does a new request. Whoever stands for the whole limit gives
  // up, and the action is dropped.
  return now - m_walk->lastProgressTick < STANDING_LIMIT_MS;
}

bool PlayerCmd_Net_ChaseAction::arrive(kv_ActorEntity& player) const {
  // A walk about to end within 8 units may run out by itself. Without a walk of its own the chase
  // has interrupted some earlier movement, which must be stopped.
  if (player.IsMoving() && (!m_walk || Dist2D(player.CurPos(), player.TargetPos()) > 2 * CLOSE_ENOUGH))
    SendStopMove(player);
  m_action();
  return false;
}
