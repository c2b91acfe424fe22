#pragma once

#include "world/action_events/action_invoker.h"

// One action of one actor: an invoker for each of its keys, and whether it has ended. A handler may dispose of the
// actor, so whoever calls it holds it.
class kv_BattleMainKeyInfo final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  enum State {
    STATE_ACTIVATE = 1,
    STATE_LEAVING,  // ended, but missiles still fly
    STATE_DEACTIVATE,
  };

  bool IsInMainkeyState(State state) const { return m_state == state; }

  void AddEvent(int actionKey, kv_ActionEvent event);
  void DoInvoke(int actionKey, double ratio, int priority, std::uint32_t filterId, bool forMissile);
  void DoInvokeForMissile(int actionKey);
  void RefreshProgress(int actionKey, int priority);
  int EndAction(bool force);  // with force it waits for no missile; gives how many events took a share

  kv_ActionInvoker* findInvoker(int actionKey);
  kv_ActionInvoker& invoker(int actionKey);  // made if need be

  std::int64_t touchedAt = 0, launchedAt = 0;  // by the game clock; the factory keeps them

 private:
  State m_state = STATE_ACTIVATE;
  kv_PooledList<kv_ActionInvoker> m_invokers;
};
