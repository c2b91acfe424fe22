/*
 * Carries an entity along with a mover taken from the helper, from StartPhysMover() until
 * EndPhysMover() hands it back. Contacts reach the time line as trigger signals, and completion
 * moves the animation on. The queries and changes in between do nothing, or answer false, when
 * there is no mover.
 */
#include "model/action_records.h"
#include "model/animation_clock.h"
#include "world/actors/actor_entity.h"
#include "world/movers/mover_kinds.h"

// A kind that is not known returns before m_mover is touched. The pointer given back is borrowed:
// m_mover holds the reference, so it must not be kept beyond the mover's end.
kv_PhysMoverBase* kv_FsmEntity::StartPhysMover(kv_AniTimeController* clock, const kv_Vector3D& start,
                                               const kv_Vector3D& destination, const MoverDataBase& data,
                                               kv_Call<> completed) {
  const auto mover = qd_PhysMoverHelper::AllocateMover(data.modelPhysicsType());
  if (!mover) return nullptr;
  mover->Initialize(clock, data, start, destination);
  mover->AddCompleteEvt({this, [this] { onCompdateUpdateMover(); }});
  if (completed) mover->AddCompleteEvt(std::move(completed));
  mover->OnStartMover(m_viewBox);
  mover->addEventListener<&kv_FsmEntity::onPhysMoverCollide>(kv_EventType_PhysCollider::PHYS_COLLIDER_BEGIN, this);
  m_mover = mover;
  return mover.get();
}

// The listener comes off first, so that a mover which lives on in the helper no longer calls this
// entity. May be called without a mover.
void kv_FsmEntity::EndPhysMover() {
  if (!m_mover) return;
  m_mover->removeEventListener<&kv_FsmEntity::onPhysMoverCollide>(kv_EventType_PhysCollider::PHYS_COLLIDER_BEGIN, this);
  qd_PhysMoverHelper::RestoreMover(std::exchange(m_mover, nullptr));
}

bool kv_FsmEntity::hasUnfinishedMover() const { return m_mover && !m_mover->IsCompleted(); }

void kv_FsmEntity::RegistMoverCollider(std::uint32_t targetId, int actionKey) {
  if (m_mover) m_mover->AddCollider(ID(), targetId, actionKey);
}

bool kv_FsmEntity::isAwaitingContacts() const { return m_mover && m_mover->hasColliders(); }

void kv_FsmEntity::ResetPhysMover(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity) {
  if (m_mover) m_mover->Reset(start, destination, resetVelocity);
}

// The target is looked up at the moment of contact; one that is no longer found gets no signal.
void kv_FsmEntity::onPhysMoverCollide(std::uint32_t, std::uint32_t targetId, int actionKey) {
  const kv_Ref<kv_ActorEntity> target = kv_ActorEntity::GetInRunning(targetId);
  if (target) m_CharTimeLine.DoTriggerSignal(*target, actionKey);
}

// It stays where the mover has brought it.
void kv_FsmEntity::onCompdateUpdateMover() {
  kv_AniTimeController* clock = m_CharTimeLine.TimeController();
  if (!clock) return;
  clock->PlayNext(true);
  // ResetPos() also makes the present place the walking target, so no older walk is resumed.
  ResetPos(CurPos());
}
