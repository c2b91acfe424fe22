#pragma once

#include <deque>
#include <vector>

#include "base/events/pending_request.h"
#include "protocol/records/fellow_records.h"

// For every answer that takes a fellow from the player: it leaves the storage, the formations and the partner's place.
void forgetFellow(std::uint32_t uid);
void forgetFellows(const std::vector<CFellowUIDData>& usedUp);

// For requests that use up fellows whom their answers don't name: these wait here for the answer.
class LeavingFellows {
 public:
  void onSend(std::vector<CFellowUIDData> fellows);
  void onAnswer(bool isRefused);

 private:
  std::deque<std::vector<CFellowUIDData>> m_sent;
  kv_PendingRequest m_answers{[this] { m_sent.clear(); }};
};
