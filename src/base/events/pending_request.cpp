#include "base/events/pending_request.h"

#include <vector>

#include "base/events/event_helper.h"

static std::vector<kv_PendingRequest*>& underWay = *new std::vector<kv_PendingRequest*>;

void kv_PendingRequest::begin() {
  if (m_count++ == 0) underWay.push_back(this);
  await();
}

// A second at a time: while a phone sleeps no patience is lost, and what has arrived meanwhile is read first.
void kv_PendingRequest::await(int seconds) {
  qd_EventHelper::CancelEvent(m_patience);
  m_patience = qd_EventHelper::DispatchEvent(1000, [this, seconds] { seconds > 1 ? await(seconds - 1) : lose(); });
}

bool kv_PendingRequest::end() {
  if (m_count == 0) return false;
  if (m_count == 1) clear();
  else --m_count, await();
  return true;
}

void kv_PendingRequest::clear() {
  if (std::exchange(m_count, 0) == 0) return;
  std::erase(underWay, this);
  qd_EventHelper::CancelEvent(std::exchange(m_patience, -1));
}

// Whoever hears of it may end others, or itself. An error there keeps nobody else waiting.
void kv_PendingRequest::lose() {
  clear();
  qd_EventHelper::Run(kv_Call<>(m_onLost));
}

void kv_PendingRequest::endAll() {
  while (!underWay.empty()) underWay.back()->lose();
}
