/*
 * Plays the signals of an entity's animation along its clock. A change of animation collects the
 * signal lists for the left facing, the right facing and both, plus target, aim and weights;
 * Update() then fires what the coming stretch of time contains and only afterwards moves the
 * clock. A fired signal may change the animation or dispose of the entity, so a change counter
 * tells a running scan to stop. Common damage signals get their share of the action as they are
 * fired.
 */
#include "world/actions/char_time_line.h"

#include <algorithm>
#include <climits>

#include "model/model.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"
#include "world/actions/signals.h"
#include "world/actions/state_ani_set_info.h"
#include "world/actors/actor_entity.h"

int kv_CharTimeLine::ConvStateToModelTimeCategory(int stateType) {
  return kv_ModelTimeData::of(kv_FsmType::MakeAnimationType(std::uint32_t(stateType), 0), 0).modelStateType;
}

// --- Changes ---

void kv_CharTimeLine::OnChangeAnimation(const kv_StateAniSetInfo* info) {
  // Comes before the early returns, so that nothing of the former animation plays on while the
  // model is invalid or still loading.
  forgetAnimation();
  if (!qd_ResourceHelper::IsValid(m_owner.Model())) return;
  if (!m_owner.IsModelReady()) return waitForModel();

  const std::uint32_t type = m_owner.GetCurAnimationType();
  m_animation = m_owner.GetCurAnimation();
  m_model = m_owner.Model()->Core();
  m_left = m_model->SignalsOf(type, kv_eDIR::LEFTDOWN);
  m_right = m_model->SignalsOf(type, kv_eDIR::RIGHTDOWN);
  m_common = m_model->SignalsOf(type, kv_eDIR::ALL);
  if (const MoverDataBase* mover = m_model->GetPhysMoverData(type)) m_moverBlock = mover->m_aniBlockIndex;
  // The order matters: take() overwrites this aim with the position from the state, while the
  // lock-on target stays.
  aimAtLockOnTarget();
  if (info) take(*info);
}

void kv_CharTimeLine::forgetAnimation() {
  // Counted rather than compared by pointer, since restarting the same animation must stop a
  // running scan too.
  ++m_changes;
  m_animation = nullptr;
  m_model = nullptr;
  m_left = m_right = m_common = nullptr;
  m_moverBlock = kv_AniTimeController::NO_BLOCK;
}

void kv_CharTimeLine::waitForModel() {
  if (std::exchange(m_isWaiting, true)) return;
  kv_ResourceFactory::ReserveEvent({&m_owner, [this] {
                                      m_isWaiting = false;
                                      if (!m_model) OnChangeAnimation();  // else a state has been quicker
                                    }});
}

void kv_CharTimeLine::aimAtLockOnTarget() {
  const auto* actor = dynamic_cast<const kv_ActorEntity*>(&m_owner);
  kv_ActorEntity* target = actor ? actor->GetLockOnTargetObject() : nullptr;
  m_target = target;
  if (target) m_aim = target->CurPos();
}

void kv_CharTimeLine::take(const kv_StateAniSetInfo& info) {
  // Without model time data fire() finds no weights, and the damage signals keep the ratio that a
  // SignalParam starts with.
  m_weights = info.ModelTimeData ? info.ActKeyTimeline : std::nullopt;
  m_followsTarget = info.DynamicTargetPos;
  m_aim = info.AffectGuidePos;
  if (info.MoverData)
    m_owner.StartPhysMover(TimeController(), info.ActorLocalPos, info.ActorFinalPos, *info.MoverData,
                           info.FuncMoverComplete);
}

// Only the mesh is fetched anew; the signal lists stay and m_changes is not raised, so a scan
// under way goes on.
void kv_CharTimeLine::OnChangeDir() { m_animation = m_owner.GetCurAnimation(); }

void kv_CharTimeLine::OnClearAnimataion() {
  forgetAnimation();
  m_actionKey = 0;
  m_isWaiting = false;
}

kv_AniTimeController* kv_CharTimeLine::TimeController() const {
  return m_animation && m_animation->Core() ? &m_animation->TimeController() : nullptr;
}

// No completion will come if the state had no record, or the animation meets the block again: in its next round, or on
// the clock of the other facing.
void kv_CharTimeLine::releaseMoverBlock(kv_AniTimeController& clock) const {
  const kv_AniTimeBlockData* block = clock.GetTimeBlockData(m_moverBlock);
  if (!block || m_owner.hasUnfinishedMover() || clock.GetAniBlockIndex() != m_moverBlock) return;
  if (block->m_nTotalRepeat < 0 || block->m_bPostStop) clock.PlayNext(false);
}

// --- Firing ---

const kv_CharTimeLine::Signals* kv_CharTimeLine::facingSignals() const {
  return m_owner.DIR() == kv_eDIR::LEFTDOWN ? m_left : m_owner.DIR() == kv_eDIR::RIGHTDOWN ? m_right : nullptr;
}

// False when a signal has ended the animation.
template <class Fire>
bool kv_CharTimeLine::scan(const Signals* signals, kv_AniTimeController::Stretch stretch, Fire fire) {
  const auto goesOn = [this, changes = m_changes] {
    // The counter is tested first: after a change m_model may be null, and the && keeps it from
    // being used.
    return changes == m_changes && !m_owner.IsGone() && m_model->IsTag(kv_VitalType::READY);
  };
  if (!signals || !goesOn()) return true;
  // Needs the list sorted by OffsetMs. The stretch is half open: 100 to 200 fires a signal at 100
  // but not one at 200, which belongs to a stretch that begins there.
  const auto first = std::ranges::lower_bound(*signals, stretch.begin, {}, [](auto& own) { return own->OffsetMs; });
  for (auto i = std::size_t(first - signals->begin()); i < signals->size(); ++i) {
    const kv_Signal& signal = *(*signals)[i];
    if (signal.OffsetMs >= stretch.end) break;
    fire(signal);
    if (!goesOn()) return false;
  }
  return true;
}

double kv_CharTimeLine::Update(double elapsed) {
  kv_AniTimeController* clock = TimeController();
  if (!clock) return 0;
  const kv_Ref<kv_Resource_MeshANI> held = m_animation;  // a signal may turn the entity
  releaseMoverBlock(*clock);
  if (const Signals* facing = facingSignals(); facing || m_common) {
    const kv_AniTimeController::Stretches passing = clock->Passing(elapsed);
    // All of the facing's signals go before the common ones. If one ends the animation, the full
    // time is returned and the old clock is not moved.
    for (const Signals* signals : {facing, m_common})
      for (const auto& stretch : passing)
        if (!scan(signals, stretch, [this](const kv_Signal& signal) { fire(signal); })) return elapsed;
  }
  const double used = clock->Update(elapsed);
  // Hides rounding: 15.9996 used of 16 is returned as 16.
  return std::abs(used - elapsed) < 0.001 ? elapsed : used;
}

void kv_CharTimeLine::ForceDoSignalAll() {
  // Covers the offsets of the whole animation whatever the clock says, so damage signals that have
  // already fired are fired again.
  scan(m_common, {INT_MIN, INT_MAX}, [this](const kv_Signal& signal) {
    if (signal.EType() == kv_ESignalType::DamageEvent) fire(signal);
  });
}

void kv_CharTimeLine::DoTriggerSignal(kv_ActorEntity& affector, int actionKey) {
  const kv_AniTimeController* clock = TimeController();
  const kv_AniTimeBlockData* block = clock ? clock->GetTimeBlockData(clock->GetAniBlockIndex()) : nullptr;
  if (!block) return;
  const kv_AniTimeController::Stretch stretch{block->m_beginMS, block->m_endMS};
  // Uses the caller's key and leaves m_weights out; the range is the whole present block, wherever
  // the clock stands in it.
  const SignalParam param{.targetActor = &affector, .targetPos = m_aim, .actionKey = actionKey, .isContact = true};
  const auto fireTrigger = [&](const kv_Signal& signal) {
    if (signal.Trigger) qd_SignalHelper::DoSignal(signal, m_owner, param);
  };
  if (scan(facingSignals(), stretch, fireTrigger)) scan(m_common, stretch, fireTrigger);
}

void kv_CharTimeLine::fire(const kv_Signal& signal) {
  const kv_Ref<kv_ActorEntity> target = m_target.lock();
  SignalParam param{.targetActor = target.get(),
                    .targetPos = m_followsTarget && target ? target->CurPos() : m_aim,
                    .actionKey = m_actionKey};
  // With three shares the weights are 0.333333, 0.333333 and 0.333334. Trigger signals and those
  // without an index keep the default ratio.
  if (const auto index = m_weights && !signal.Trigger ? damageIndexOf(signal) : std::nullopt)
    m_weights->GetActionKey(m_actionKey, *index, param.actionKey, param.ratio);
  qd_SignalHelper::DoSignal(signal, m_owner, param);
}

// Only the common damage signals are numbered.
std::optional<int> kv_CharTimeLine::damageIndexOf(const kv_Signal& signal) const {
  if (signal.EType() != kv_ESignalType::DamageEvent || signal.dir != kv_eDIR::ALL) return std::nullopt;
  // Counts the damage signals before this one: in a list of sound, damage, damage the last has
  // index 1.
  int index = 0;
  for (const auto& other : *m_common) {
    if (other.get() == &signal) break;
    index += other->EType() == kv_ESignalType::DamageEvent;
  }
  return index;
}
