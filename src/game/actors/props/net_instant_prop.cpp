/*
 * Runs a dropped item as a small state machine: SetState enters a state, and a reserved state
 * names what follows once the present one ends. An ordinary item goes from DROP to IDLE, is
 * claimed through the running InstantEntityManager, waits there for the server's answer, then
 * passes through TRACKING to COLLECTING, where its points are granted. A reward box asks no server
 * and does not fly: a claim takes it straight to COLLECTING, and the end of its animation moves it
 * on. ERASE fades an item out instead.
 */
#include "game/actors/props/net_instant_prop.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/props/instant_entity_manager.h"
#include "model/action_records.h"
#include "model/model.h"
#include "platform/clock.h"
#include "resource/resource_helper.h"
#include "world/actions/action_setup.h"
#include "world/bullets/bullet_helper.h"
#include "world/movers/mover_kinds.h"

using Vars = kv_ConstVars;
using namespace qd_BulletHelper;

namespace {
constexpr double FADING_SECONDS = 0.5;
}  // namespace

Net_InstantProp::Net_InstantProp(std::uint32_t id, int itemGroup, std::uint32_t attackerId, int instantType)
    : kv_FsmEntity(id, itemGroup, EntityType::PROP, AllianceType::None),
      m_instantType(instantType),
      m_attackerId(attackerId) {
  setVisibleShadow(false);
}

void Net_InstantProp::dispose() {
  Reset();
  kv_FsmEntity::dispose();
}

// Makes the prop ready for another drop but leaves its model. The state is set directly, so no
// animation starts and nothing is granted: points still in m_value are lost unless grant ran
// before.
void Net_InstantProp::Reset() {
  m_attackerId = 0;
  m_state = m_reservedState = CUSTOM_STATE_NONE;
  m_lifeTime = 0;
  m_start = m_destination = m_trackingOffset = {};
  m_throw = {};
  qd_PhysMoverHelper::RestoreMover(std::exchange(m_arc, nullptr));
  m_collector = m_trackingTarget = nullptr;
  m_flight.Reset();
  m_value = 0;
  setLocalAlpha(1);
}

// False also when it has a model already, so it does not by itself mean a failed load.
bool Net_InstantProp::Load(std::string_view path) { return !Model() && kv_FsmEntity::Load(path); }

void Net_InstantProp::RegistCaching() { qd_ResourceHelper::RegistCaching_Signals(*this, Model()); }

void Net_InstantProp::InitInstantProp(std::uint32_t attackerId, const kv_Vector3D& start,
                                      const kv_Vector3D& destination, const Throw& launch) {
  m_attackerId = attackerId;
  m_start = start;
  m_destination = destination;
  m_throw = launch;
  // A box starts on the ground, at height 0. All fields are set before the state changes, because
  // fall reads them at once.
  ResetPos(isBox() ? kv_Vector3D{start.x, start.y} : start);
  SetState(CUSTOM_STATE_DROP);
}

// --- States ---

void Net_InstantProp::SetState(int state) {
  // Entering the present state again does nothing, so a second answer does not restart a flight. A
  // reused prop must therefore be Reset first, or a DROP after a DROP would be ignored.
  if (state == m_state || IsGone()) return;
  m_state = state;
  switch (state) {
    case CUSTOM_STATE_IDLE:
      return play(kv_FsmType::IDLE);
    case CUSTOM_STATE_DROP:
      return fall();
    case CUSTOM_STATE_TRACKING:
      return setOut();
    case CUSTOM_STATE_ERASE:
      // setOut can come here with COLLECTING already reserved; an erased item must not go on to
      // it.
      m_reservedState = CUSTOM_STATE_NONE;
      return play(kv_FsmType::IDLE);
    case CUSTOM_STATE_COLLECTING:
      // The points are given as the collecting animation starts, not when it ends.
      grant();
      return play(kv_FsmType::COLLECT);
  }
}

void Net_InstantProp::runReservedState() {
  // The reservation is cleared before the change, since the new state may reserve its own
  // successor, as DROP and TRACKING do.
  if (const int next = std::exchange(m_reservedState, CUSTOM_STATE_NONE)) SetState(next);
}

void Net_InstantProp::play(int stateType) {
  const std::uint32_t animation = kv_FsmType::MakeAnimationType(std::uint32_t(stateType), 0);
  SetCurStateType(stateType, animation);
  Reset_Animation(animation, 1, false);
}

// One that the model lacks is over at once.
bool Net_InstantProp::isAnimationOver() const {
  // While a valid model is still loading, the missing animation does not count as over, or a box
  // would rush through its states unseen.
  if (qd_ResourceHelper::IsValid(Model()) && !IsModelReady()) return false;
  const kv_AniTimeController* clock = m_CharTimeLine.TimeController();
  return !clock || clock->AccTick() == clock->TotalTick();
}

bool Net_InstantProp::BeginUpdate(double elapsed) {
  // The animation advances first, so that the checks below see its end in the same update. The
  // reserved state of a box waits for that end; other items run theirs when the arc or the flight
  // completes.
  Update_Animation(elapsed);
  if (m_state == CUSTOM_STATE_TRACKING && !isBox()) fly(elapsed);
  else if (m_state == CUSTOM_STATE_ERASE) fade(elapsed);
  else if (m_state == CUSTOM_STATE_COLLECTING && isAnimationOver()) askForRemoval();
  else if (isBox() && isAnimationOver()) runReservedState();
  awaitClaim(elapsed);
  return true;
}

void Net_InstantProp::askForRemoval() {
  if (InstantEntityManager* props = InstantEntityManager::running()) props->RemovingInstancePropEntity(ID());
}

// --- Falling ---

void Net_InstantProp::fall() {
  play(kv_FsmType::MOVE);
  m_reservedState = CUSTOM_STATE_IDLE;
  if (isBox()) return scatter();
  const MoverTrajectoryData arc{.angleRadian = m_throw.angleElevation,
                                .gravity = Vars::INSTANTPROP_GRAVITY * m_throw.gravityRate,
                                .elastic = m_throw.elastic,
                                .friction = m_throw.friction};
  m_arc = qd_PhysMoverHelper::StartPhysMoverFromData(*this, arc, m_start, m_destination,
                                                     {this, [this] { runReservedState(); }});
}

void Net_InstantProp::scatter() {
  // Each axis is drawn for itself: with a radius of 40, a random value of 0.25 gives -20.
  const auto offset = [radius = double(CollisionRadius())] { return (platform::random() * 2 - 1) * radius; };
  ResetPos(OrgPos() + kv_Vector3D{offset(), offset()});
}

void Net_InstantProp::InUpdatePhysicalEffect(double elapsed, kv_Vector3D& displayed) {
  // The local reference keeps the mover alive should m_arc be cleared while it advances.
  if (const auto arc = m_arc; arc && m_state == CUSTOM_STATE_DROP) arc->advance(elapsed, *ViewAABB(), displayed);
}

// --- Being claimed ---

void Net_InstantProp::awaitClaim(double elapsed) {
  // Time counts in other states too, so the fall is part of the wait: with a life time of 5
  // seconds and a fall of 1, the claim comes about 4 seconds after landing. The count then starts
  // again, so an item that stays idle is offered repeatedly.
  if (m_lifeTime <= Vars::INSTANTPROP_LIFE_TIME || m_state != CUSTOM_STATE_IDLE) {
    m_lifeTime += elapsed;
  } else {
    m_lifeTime = 0;
    if (InstantEntityManager* props = InstantEntityManager::running()) props->ForceDoCollide(*this);
  }
}

bool Net_InstantProp::DoCollide(kv_CoreEntity& collector) {
  // A living collector keeps its claim; one that is gone frees the item. An item that is not idle
  // answers true but takes no collector.
  if (m_collector.lock()) return false;
  if (m_state != CUSTOM_STATE_IDLE) return true;
  m_collector = &collector;
  InstantEntityManager* const props = InstantEntityManager::running();
  if (isBox()) SetState(CUSTOM_STATE_COLLECTING);
  else if (props && isLimitPointGroup(CID())) props->RegistLPItem(collector.ID(), CID(), ID());
  else if (props) props->RegistHPItem(collector.ID(), CID(), ID());
  return true;
}

// --- Flying ---

void Net_InstantProp::SetTrackingTarget(kv_CoreEntity* target, const kv_Vector3D& offset) {
  m_trackingTarget = target;
  m_trackingOffset = offset;
}

void Net_InstantProp::Recv_CollectingItem(int value, int statusType) {
  if (isBox()) return;
  m_value = value;
  m_statusType = statusType;
  SetState(CUSTOM_STATE_TRACKING);
}

void Net_InstantProp::setOut() {
  play(kv_FsmType::MOVE);
  m_reservedState = CUSTOM_STATE_COLLECTING;
  if (isBox()) return;
  const auto collector = m_collector.lock();
  InstantEntityManager* const props = InstantEntityManager::running();
  // Entering ERASE from within this call is sound because SetState has already stored TRACKING.
  if (!collector || !props) return SetState(CUSTOM_STATE_ERASE);  // or it would lie there for good
  props->StartInstantPropTracking(ID());

  const auto target = m_trackingTarget.lock();
  const kv_Vector3D start = CurPos(), end = (target ? target : collector)->CurPos() + m_trackingOffset;
  // The flight first rises to a point above the start and then heads for the target. The mover
  // works in metres, so positions are converted here and back again in fly.
  const kv_Vector3D above = start + kv_Vector3D{0, 0, double(Vars::INSTANTPROP_TRACKING_INIT_Z)};
  m_flight.Init(ToMeter(Vars::INSTANTPROP_TRACKING_VEL), ToMeterFromVector3D(start), ToMeterFromVector3D(above));
  m_flight.AddTargetPos(ToMeterFromVector3D(end), ToMeter(Vars::INSTANTPROP_TRACKING_ACC));
  m_flight.OnComplete = {this, [this] { runReservedState(); }};
}

void Net_InstantProp::fly(double elapsed) {
  // Only an explicit tracking target is followed, and only once no further targets are queued; its
  // height stays as first aimed. Without one, the item flies to where the collector stood when it
  // set out.
  if (const auto target = m_trackingTarget.lock(); target && m_flight.GetTargetCount() == 0) {
    const kv_Vector3D place = ToMeterFromVector3D(target->CurPos() + m_trackingOffset);
    m_flight.onChangeTargetPos({place.x, place.y, m_flight.TargetPos().z});
  }
  m_flight.Update(elapsed);
  ResetPos(ToPixelFromVector3D(m_flight.UpdatePos()));
}

void Net_InstantProp::fade(double elapsed) {
  // An update of 0.125 seconds takes off 0.25, so four of them end the fade. The clamp lets the
  // value reach exactly 0, which the next line tests for.
  setLocalAlpha(std::max(LocalAlpha() - elapsed / FADING_SECONDS, 0.0));
  if (LocalAlpha() == 0) askForRemoval();
}

void Net_InstantProp::grant() {
  // Taking the value out first makes a second call harmless: points granted early are not given
  // again on COLLECTING. If the collector is gone, they are dropped.
  const int value = std::exchange(m_value, 0);
  const kv_Ref<kv_CoreEntity> held = m_collector.lock();
  auto* collector = dynamic_cast<Net_CoreEntity*>(held.get());
  if (!collector || value == 0) return;
  if (m_statusType == UpdateStatusType::HP) {
    collector->takeHealing(value);
    if (kv_DamageEntityMgr::INST)
      kv_DamageEntityMgr::INST->PlayDamage(*collector, damageMask(kv_EDamageMask::BM_POSITIVE), value);
  } else if (m_statusType == UpdateStatusType::LimitPoint) {
    collector->takeLimitPoints(value);
  }
}
