#pragma once

#include <string_view>

#include "vserver/entities/core_entity.h"
#include "world/states/core_fsm_mgr.h"

struct vs_ModelHead;

// An entity with a state machine, and with the size that its model file gives it. Its state types are StateType.
class vs_FsmEntity : public vs_CoreEntity, public fsm_IEntity {
 public:
  using vs_CoreEntity::vs_CoreEntity;
  void dispose() override;

  void Loop(double elapsed) override;

  fsm_CoreFsmMgr* FSM() const final { return m_machine.get(); }
  void ChangeFSM(int stateType, kv_Ref<kv_IBase> data = nullptr);  // asks: the states may refuse or put it off
  int GetCurStateType() const final { return m_stateType; }
  void SetCurStateType(int stateType, std::uint32_t, const kv_StateAniSetInfo* = nullptr) final {
    m_stateType = stateType;
  }
  std::uint32_t GetCurAnimationType() const final { return 0; }
  bool HandleMessage(const fsm_Message& message) override;

  // The category is a kv_EModelTimeCategory. False, and nothing changed, for a file that cannot be read.
  bool Load(std::string_view path, int category);
  bool LoadBySource(const vs_ModelHead* model, int category);
  const kv_Rectangle& ViewAABB() const { return m_viewBox; }

 protected:
  bool createMachine();  // the first step of a kind's Create()
  virtual kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() = 0;
  virtual void takeModelTimes(const vs_ModelHead&, int /*category*/) {}

 private:
  kv_Ref<fsm_CoreFsmMgr> m_machine;
  int m_stateType = StateType::IDLE;
  kv_Rectangle m_viewBox;
};

using vs_ServerEntity = vs_FsmEntity;
