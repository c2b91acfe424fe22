#pragma once

#include <cstdint>

#include "base/boxed.h"

// What state machines, their states and their entities know of each other, on the client and in the virtual server.
// Whoever implements one of these also derives from kv_IBase. State types are kv_FsmType on the client; the server has
// numbers of its own.

class fsm_CoreFsmMgr;
struct fsm_Message;
struct kv_StateAniSetInfo;

class fsm_IEntity {
 public:
  virtual int GetCurStateType() const = 0;
  virtual std::uint32_t GetCurAnimationType() const = 0;
  // States call it as they are entered.
  virtual void SetCurStateType(int stateType, std::uint32_t animationType,
                               const kv_StateAniSetInfo* info = nullptr) = 0;
  virtual fsm_CoreFsmMgr* FSM() const = 0;
  virtual bool HandleMessage(const fsm_Message& message) = 0;  // true: it was taken

 protected:
  ~fsm_IEntity() = default;
};

class fsm_IEntityFactory {
 public:
  virtual fsm_IEntity* GetMsgReceiver(std::uint32_t id) const = 0;  // null also for an entity of another sort

 protected:
  ~fsm_IEntityFactory() = default;
};

// A state's answer to the request for another.
struct fsm_Interrupt {
  enum : int {
    NO_OPINION = -1,  // from the global state: the current one decides
    REFUSED,
    AT_ONCE,  // at the next flush of the late calls, or before the next update
    WHEN_FINISHED,
  };
};

// `data` is what came with the request for the state, or null. It is held only during the call.
class fsm_IState {
 public:
  virtual int GetStateType() const = 0;
  virtual std::uint32_t GetAnimationType() const = 0;
  virtual int GetActionKey() const = 0;

  virtual bool Enter(fsm_IEntity& entity, kv_IBase* data) = 0;  // false: the default state is entered instead
  // False: it has finished, and has written the seconds that it did not use. A global state gets no remainder.
  virtual bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) = 0;
  virtual void Leave(fsm_IEntity& entity) = 0;

  virtual int Interrupt(fsm_IEntity& entity, int newStateType) = 0;  // an fsm_Interrupt
  // While it waits to be entered: REFUSED keeps its place.
  virtual int PendinggInterrupt(fsm_IEntity& entity, int newStateType, kv_IBase* data) = 0;
  // It will not be entered after all: fsm_CoreFsmMgr::E_CANCEL or E_ENTER_FAIL.
  virtual void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) = 0;
  virtual bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) = 0;  // true: it was taken

 protected:
  ~fsm_IState() = default;
};
