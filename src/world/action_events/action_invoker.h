#pragma once

#include <list>

#include "world/action_events/action_blackboard.h"
#include "world/action_events/action_event.h"

// For what handlers add to while it is walked: nothing in it ever moves.
template <class T>
using kv_PooledList = std::list<T, kv_Blocks::Allocator<T>>;

// One full action key: how far it has come, its events and blackboards, and the shares that its missiles carry.
// Handlers may call all of it. Whoever calls it keeps it alive meanwhile.
class kv_ActionInvoker {
 public:
  explicit kv_ActionInvoker(int actionKey) : m_actionKey(actionKey) {}

  int actionKey() const { return m_actionKey; }
  double progressRatio() const { return m_progress; }
  bool IsReservedMissile() const { return !m_reserved.empty(); }

  void AddEvent(kv_ActionEvent event);  // then all that lag catch up, whatever their priority
  void InvokeEvent(double ratio, int priority, std::uint32_t filterId, bool forMissile);
  void InvokeEventMissile();  // reports the oldest reservation
  void refresh(int priority) { deliver(priority, 0); }
  int finish();  // delivers the rest, also that of its missiles; gives how many events took some

  kv_ActionBlackboard* GetBlackboard(kv_BoardKey whose);
  kv_ActionBlackboard& WriteBlackboard(kv_BoardKey whose);

 private:
  struct Share {
    double ratio;
    int priority;
    std::uint32_t filterId;
  };
  struct Board {
    kv_BoardKey whose;
    kv_ActionBlackboard values;
  };

  int deliver(int priority, std::uint32_t filterId);

  const int m_actionKey;
  int m_deliveries = 0;  // that are under way, one within the other
  double m_progress = 0;
  kv_PooledList<kv_ActionEvent> m_events;
  kv_PooledList<Share> m_reserved;
  kv_PooledList<Board> m_boards;
};
