#pragma once

#include "objects/ref.h"

class kv_AniTimeController;
class kv_FsmEntity;
class kv_Resource_MeshANI;
struct kv_StateAniSetInfo;

// Follows the animation and the facing of its entity, and advances that animation's clock. It fires no signal yet, and
// starts no mover.
class kv_CharTimeLine {
 public:
  explicit kv_CharTimeLine(kv_FsmEntity& owner) : m_owner(owner) {}

  void OnChangeAnimation(const kv_StateAniSetInfo* info = nullptr);  // waits for a model that still loads
  void OnChangeDir();
  void OnClearAnimataion();

  double Update(double elapsed);  // gives the seconds that the animation used, 0 without one
  kv_AniTimeController* TimeController() const;

  void SetActionKey(int actionKey) { m_actionKey = actionKey; }
  int GetActionKey() const { return m_actionKey; }
  void DoTriggerSignal(kv_FsmEntity& /*affector*/, int /*actionKey*/) {}

 private:
  kv_FsmEntity& m_owner;
  kv_Ref<kv_Resource_MeshANI> m_animation;  // held: a change of scene takes the model away unasked
  int m_actionKey = 0;
  bool m_isWaiting = false;
};
