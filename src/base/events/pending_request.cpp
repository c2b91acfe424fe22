#include "base/events/pending_request.h"

#include <vector>

#include "base/events/event_helper.h"

static std::vector<kv_PendingRequest*>& underWay = *new std::vector<kv_PendingRequest*>;

void kv_PendingRequest::begin() {
  if (m_count++ == 0) underWay.push_back(this);
}

bool kv_PendingRequest::end() {
  if (m_count == 0) return false;
  if (m_count == 1) clear();
  else --m_count;
  return true;
}

void kv_PendingRequest::clear() {
  if (std::exchange(m_count, 0) > 0) std::erase(underWay, this);
}

// Whoever hears of it may end others, or itself. An error there keeps nobody else waiting.
void kv_PendingRequest::endAll() {
  while (!underWay.empty()) {
    kv_PendingRequest& lost = *underWay.back();
    lost.clear();
    qd_EventHelper::Run(kv_Call<>(lost.m_onLost));
  }
}
