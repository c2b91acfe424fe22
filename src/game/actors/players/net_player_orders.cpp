/*
 * Carries out orders to the local player and keeps its target. An order goes through acting() to
 * whoever has the turn, so callers can address the player throughout. Moves and chases wait in
 * that actor's commander until Reserve_Flush executes it, while stops and attacks are sent
 * directly and empty the commander. A target set on the actor without the turn is passed to the
 * other one, which moves the gauge.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/battle_controller.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/net_player.h"
#include "game/actors/players/player_commands.h"
#include "objects/result.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "ui/ui_mgr.h"

namespace {

constexpr int MANUAL_PAUSE_MS = 2000;

int resultOf(bool isAccepted) { return isAccepted ? kv_S_OK : kv_E_FAIL; }

bool isUser(const kv_ActorEntity* actor) { return actor && actor->EType() == EntityType::USER; }

}  // namespace

Net_Player& Net_Player::acting() {
  Net_Player* const other = IsMyTurn() ? nullptr : partner();
  // Only an actor that is a partner is ever returned in place of this one. A partner without the
  // turn therefore gets itself, and the forwarding in StopMove and Reserve_Attack ends after one
  // step.
  return other && other->isPartner() ? *other : *this;
}

const kv_Vector3D& Net_Player::DirVec() { return acting().Veloc(); }

// --- Through the commander ---

PlayerCmd_Core* Net_Player::ReservedTop() { return acting().m_commander.Current(); }

int Net_Player::Reserve_Move(kv_Vector3D& target, bool forLeader, bool manual) {
  Net_Player& actor = acting();
  if (manual) actor.m_battleController->PauseController(MANUAL_PAUSE_MS);
  // Written back through the reference, so the caller, the marker and the command all hold the
  // same trimmed point.
  target = qd_Vector3DHelper::TrimINT(target, target);
  MovingIndicatorHelper::Play(target, forLeader);
  return resultOf(actor.m_commander.Reserve(kv_Make<PlayerCmd_Net_Move>(target, forLeader)));
}

int Net_Player::Reserve_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance) {
  const auto chase = kv_Make<PlayerCmd_Net_ChaseAction>(targetId, std::move(action), distance);
  return resultOf(acting().m_commander.Reserve(chase));
}

void Net_Player::Reserve_Clear() {
  acting().m_commander.Clear();
  MovingIndicatorHelper::Stop();
}

void Net_Player::Reserve_Flush() { acting().m_commander.Execute(); }

// --- At once. A move that still waits would undo them, so it is dropped. ---

void Net_Player::StopMove() {
  // Told before the order is forwarded, so the player's own controller hears of the stop even
  // while the partner has the turn. The partner's is told by its own StopMove.
  m_battleController->onStopMove();
  if (Net_Player& actor = acting(); &actor != this) return actor.StopMove();
  m_commander.Clear();
  if (IsAlive()) SendStopMove(*this);
}

int Net_Player::Reserve_Attack(std::uint32_t targetId, bool forLeader, bool manual) {
  if (Net_Player& actor = acting(); &actor != this) return actor.Reserve_Attack(targetId, forLeader, manual);
  // Checked before anything changes: a refused attack leaves waiting moves and the controller's
  // target as they were.
  if (kv_NetSendLocker::INST().IsLock<CPacket_ATTACK_BEGIN_REQ>()) return kv_E_FAIL;
  m_battleController->ReserveLockOn(targetId);
  m_commander.Clear();
  if (forLeader) kv_NetworkUtil::CurrentSocket().Send(CPacket_ATTACK_FOR_READER_REQ{targetId});
  else kv_NetworkUtil::CurrentSocket().Send(CPacket_ATTACK_BEGIN_REQ{ID(), targetId});
  return kv_S_OK;
}

// --- Target and auto-battle ---

void Net_Player::SetLockOnTarget(std::uint32_t targetId) {
  // Say both lack the turn and the player is given target 7. It keeps 7 and calls its partner,
  // which keeps 7 and calls back; the flag ends the circle here.
  if (m_isPassingLockOn) return;  // neither of the two has the turn
  if (Net_User* const other = IsMyTurn() ? nullptr : GetPartnerAsNetUser()) {
    // Calls the base version directly, since the gauge belongs to the actor that has the turn.
    Net_User::SetLockOnTarget(targetId);
    m_isPassingLockOn = true;
    other->SetLockOnTarget(targetId);
    m_isPassingLockOn = false;
    return;
  }
  if (targetId == ID()) return;
  // Setting the same target again skips the gauge and the combat event but still reaches the base
  // class.
  if (targetId != GetLockOnTarget() && !moveTargetGauge(targetId)) return;
  Net_User::SetLockOnTarget(targetId);
}

// False when the old or the new target is a user.
bool Net_Player::moveTargetGauge(std::uint32_t targetId) {
  kv_ActorEntity* const before = GetLockOnTargetObject();
  kv_ActorEntity* const target = GetInRunning(targetId);
  // Decided before the gauge is touched, so a refused change leaves it as it was. A missing object
  // does not count as a user, so the change from or to no target passes.
  if (isUser(before) || isUser(target)) return false;
  if (auto* const gauge = kv_WakeScreen<TargetGaugeReceiver>(UIFileCID::MissionTargetingGuage)) {
    gauge->RemoveTarget(before);
    gauge->AttachTarget(target);
  }
  if (target) kv_UserDB::ActorEntityMonitor().DispatchEventWith(kv_EventType_ActorMonitor::START_COMBAT, targetId);
  return true;
}

void Net_Player::OnTargetLost(std::uint32_t targetId) { m_battleController->onTargetLost(targetId); }

// A failed attack is treated like the loss of the current target.
void Net_Player::OnFailedAttack() { OnTargetLost(GetLockOnTarget()); }

void Net_Player::ActivateBattleController(bool activate) {
  if (activate) m_battleController->Activate();
  else m_battleController->DeActivate();
}

void Net_Player::CopyFromBattleController(const Net_Player& partner) {
  m_battleController->CopyFrom(*partner.m_battleController);
}
