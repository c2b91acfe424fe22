#pragma once

#include "objects/call.h"
#include "world/states/core_fsm_mgr.h"
#include "world/states/core_state.h"

class kv_FsmEntity;

// Goes with a request for IDLE: play this animation first. The end call comes exactly once, as a late call: when the
// animation is over, cannot play or is cut short, and when the request comes to nothing.
class kv_TestAnimationArgs final : public kv_IBase {
 public:
  kv_TestAnimationArgs(std::uint32_t animationType, bool repeat, kv_Call<> ended = nullptr)
      : animationType(animationType), repeat(repeat), m_ended(std::move(ended)) {}
  void finish();

  const std::uint32_t animationType;
  const bool repeat;

 private:
  ~kv_TestAnimationArgs() override { finish(); }

  kv_Call<> m_ended;
};

// A state of a kv_FsmEntity that repeats the first animation of its type. It does so also as the default state, which
// is not entered and may run before there is a model.
class State_Loop : public fsm_Core_State {
 public:
  explicit State_Loop(int stateType);
  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
};

// The machine of what stands still on a map: portals, props, buildings, local NPCs. IDLE loops IDLE_000, after the
// animation of a kv_TestAnimationArgs if it is given one. ABNORMAL loops ABNORMAL_000. An animation that the model
// lacks holds no state: it idles again.
class kv_MapFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit kv_MapFsmMgr(kv_FsmEntity& owner);
  bool Init() override;
};
