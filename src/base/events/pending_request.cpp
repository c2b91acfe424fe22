#include "base/events/pending_request.h"

#include <vector>

#include "base/events/event_helper.h"

static std::vector<kv_PendingRequest*>& underWay = *new std::vector<kv_PendingRequest*>;

static void restart(int& patience, kv_Call<> lose) {
  constexpr double PATIENCE_MS = 30000;
  qd_EventHelper::CancelEvent(patience);
  patience = qd_EventHelper::DispatchEvent(PATIENCE_MS, std::move(lose));
}

void kv_PendingRequest::begin() {
  if (m_count++ == 0) underWay.push_back(this);
  restart(m_patience, [this] { lose(); });
}

bool kv_PendingRequest::end() {
  if (m_count == 0) return false;
  if (m_count == 1) clear();
  else --m_count, restart(m_patience, [this] { lose(); });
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
