#pragma once

#include "objects/call.h"

// A request that is under way, from its sending to its answer, be that a refusal. It is lost, since the answer will not
// come, when the connection ends, and when a server that stays connected has been silent about it for half a minute.
//   kv_PendingRequest m_claim;
//   if (!m_claim.isUnderWay() && socket.Send(…)) m_claim.begin();
//   void onAnswer(…) { m_claim.end(); … }
// One may stand for several of a kind: it is under way until the last answer. A screen that takes no input meanwhile
// has a kv_RequestLock instead.
class kv_PendingRequest {
 public:
  explicit kv_PendingRequest(kv_Call<> onLost = nullptr) : m_onLost(std::move(onLost)) {}
  kv_PendingRequest(const kv_PendingRequest&) = delete;
  kv_PendingRequest& operator=(const kv_PendingRequest&) = delete;
  ~kv_PendingRequest() { clear(); }

  void begin();
  bool end();    // at an answer: false for one that nobody has waited for
  void clear();  // nobody waits any more
  bool isUnderWay() const { return m_count > 0; }

  static void endAll();  // the connection is gone

 private:
  void await(int seconds = 30);
  void lose();

  const kv_Call<> m_onLost;
  int m_count = 0;
  int m_patience = -1;  // the late call that ends it
};
