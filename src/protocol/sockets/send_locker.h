#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "objects/object.h"
#include "protocol/net_packet.h"

// Holds a request back while its last one is unanswered, on both sockets. The wait ends with the answer or the notice
// of its lock, or when somebody asks after LIMIT_LOCK_TIME. Ticks are those of the game clock, which may stand still.
// Requests without a lock are never held; the registry has the list of locks.
class kv_NetSendLocker final : public kv_IBase {
 public:
  static constexpr int LIMIT_LOCK_TIME = 5000;
  static constexpr int NO_NOTICE = -1;
  using Filter = bool (*)(int id, kv_MessageView message);  // whether what came ends the wait

  static kv_NetSendLocker& INST();  // the registry's
  void dispose() override;

  // False, and nothing changes, when one of the three has a lock already.
  bool Regist_LockRS(int request, int answer, int notice = NO_NOTICE, Filter filter = nullptr);

  bool IsLock(int request);
  template <kv_Message Request>
  bool IsLock() {
    return IsLock(Request::ID.number);
  }
  void ForceUnLock(int request);  // as if the answer had come
  void endWaits();                // of all: their answers are lost with the connection

  void OnSend(int request);
  void OnRecv(int id, kv_MessageView message);

  std::int64_t GetSendingTick(int request) const;
  std::int64_t GetAveResponsedTick(int request) const;

 private:
  struct ReqLocker {
    bool IsWaiting();
    void OnRecv();

    Filter m_FuncNotifyFilter;
    std::int64_t m_reqTick = 0, m_resTick = 0;
    std::int64_t m_accResponsedTick = 0, m_howmanyResponsed = 0;  // they grow with every notice about anybody
  };
  using Slots = std::vector<ReqLocker*>;
  static ReqLocker* find(const Slots& slots, int id);

  std::deque<ReqLocker> m_locks;
  Slots m_lockC2S = Slots(vs_C2S::MAX), m_lockS2C = Slots(vs_S2C::MAX);
};
