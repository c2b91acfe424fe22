/*
 * Keeps one object's listeners in a counted list sorted by falling priority. Changes go through
 * changeable(), which copies the list while a delivery holds it, so a listener may add, remove or
 * clear during its own call. The running delivery goes on with the old list and still calls a
 * removed listener whose owner lives.
 */
#include "objects/listeners.h"

void kv_Listeners::insert(Listener listener) {
  const auto same = [&](auto& l) { return l.type == listener.type && l.method == listener.method; };
  const auto owner = listener.owner.lock();
  if (!owner) return;
  auto& all = changeable();
  std::erase_if(all, [](auto& l) { return !l.owner.lock(); });
  // A duplicate is dropped with its new priority; the first one stands.
  if (std::ranges::any_of(all, [&](auto& l) { return same(l) && l.owner.refersTo(owner.get()); })) return;
  // Stops at the first strictly lower priority: with 5, 3, 1 a new 3 lands before the 1, behind
  // its equal.
  const auto after = std::ranges::find_if(all, [&](auto& l) { return l.priority < listener.priority; });
  all.insert(after, std::move(listener));
}

void kv_Listeners::remove(const kv_EventId& type, const kv_IBase* owner, const void* method) {
  if (m_list) std::erase_if(changeable(), [&](auto& l) { return l.is(type, owner, method); });
}

void kv_Listeners::removeAll(const kv_EventId& type) {
  if (m_list) std::erase_if(changeable(), [&](auto& l) { return l.type == &type; });
}

void kv_Listeners::clear() { letGo(std::exchange(m_list, nullptr)); }

bool kv_Listeners::has(const kv_EventId& type) const {
  return m_list && std::ranges::any_of(m_list->all, [&](auto& l) { return l.type == &type; });
}

void kv_Listeners::deliver(const kv_EventId& type, kv_IBase& target, const void* payload) {
  if (!m_list) return;
  // Counts as a second holder, so the list survives clear(), and is given up also when a listener
  // throws.
  struct Walk {
    explicit Walk(List* list) : list(list) { ++list->holders; }
    ~Walk() { letGo(list); }
    List* list;
  } const walk(m_list);

  kv_Event event{type, target};
  for (const Listener& listener : walk.list->all) {
    if (listener.type != &type) continue;
    if (const auto owner = listener.owner.lock()) listener.call(*owner, event, payload);
    if (event.stopped) return;
  }
}

kv_Listeners::Listeners& kv_Listeners::changeable() {
  if (!m_list) m_list = new List;
  // One holder is m_list itself; more means that a delivery is walking the list.
  if (m_list->holders > 1) {
    List* own = new List{{}, m_list->all};
    letGo(std::exchange(m_list, own));
  }
  return m_list->all;
}

void kv_Listeners::letGo(List* list) {
  if (list && --list->holders == 0) delete list;
}
