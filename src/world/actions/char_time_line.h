#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "model/action_records.h"
#include "model/animation_clock.h"
#include "objects/ref.h"
#include "world/actions/act_key_timeline.h"

class kv_ActorEntity;
class kv_FsmEntity;
class kv_Resource_CoreModel;
class kv_Resource_MeshANI;
struct kv_StateAniSetInfo;

// Follows the animation and the facing of its entity, advances that animation's clock, and fires the signals that it
// passes: each once a round, at any speed. Those of the facing come before the common ones; a figure that faces up has
// only the common ones. A signal may change the entity's state or model, or dispose of it: the rest then don't fire.
// The block of the animation's mover waits only while a mover is under way.
class kv_CharTimeLine {
 public:
  explicit kv_CharTimeLine(kv_FsmEntity& owner) : m_owner(owner) {}
  static int ConvStateToModelTimeCategory(int stateType);  // a ModelStateType

  // Copies the record and starts its mover; without one, the weights and the way of aiming stay as they were. While
  // the model loads the record is dropped, and the change waits for the model.
  void OnChangeAnimation(const kv_StateAniSetInfo* info = nullptr);
  void OnChangeDir();
  void OnClearAnimataion();

  double Update(double elapsed);  // gives the seconds that the animation used, 0 without one
  kv_AniTimeController* TimeController() const;

  void SetActionKey(int actionKey) { m_actionKey = actionKey; }
  int GetActionKey() const { return m_actionKey; }

  // The entity's mover has touched that actor: fires the triggers of the present time block at it.
  void DoTriggerSignal(kv_ActorEntity& affector, int actionKey);
  void ForceDoSignalAll();  // every common damage signal, now

 private:
  using Signals = std::vector<std::unique_ptr<kv_Signal>>;

  void forgetAnimation();
  void waitForModel();
  void aimAtLockOnTarget();
  void take(const kv_StateAniSetInfo& info);

  void releaseMoverBlock(kv_AniTimeController& clock) const;
  const Signals* facingSignals() const;
  template <class Fire>
  bool scan(const Signals* signals, kv_AniTimeController::Stretch stretch, Fire fire);
  void fire(const kv_Signal& signal);
  std::optional<int> damageIndexOf(const kv_Signal& signal) const;

  kv_FsmEntity& m_owner;
  // Held: a change of scene takes the model away unasked. The lists are the model's, and go when it is disposed.
  kv_Ref<kv_Resource_MeshANI> m_animation;
  kv_Ref<kv_Resource_CoreModel> m_model;
  const Signals *m_left = nullptr, *m_right = nullptr, *m_common = nullptr;
  int m_moverBlock = kv_AniTimeController::NO_BLOCK;
  unsigned m_changes = 0;  // of the animation
  bool m_isWaiting = false;

  int m_actionKey = 0;
  std::optional<kv_ActKeyTimeline> m_weights;  // only with time data
  kv_Weak<kv_ActorEntity> m_target;
  kv_Vector3D m_aim;
  bool m_followsTarget = false;
};
