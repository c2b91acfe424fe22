#pragma once

#include <cstdint>
#include <vector>

// Finds the places of things in a list by a hash of theirs. The list is its owner's, so it may grow and be copied.
class kv_PlaceIndex {
 public:
  // The first place added under the hash that `is` accepts, or -1.
  template <class Is>
  int find(std::uint32_t hash, Is&& is) const {
    if (m_slots.empty()) return -1;
    for (std::size_t at = hash & mask(); m_slots[at].place >= 0; at = (at + 1) & mask())
      if (m_slots[at].hash == hash && is(m_slots[at].place)) return m_slots[at].place;
    return -1;
  }

  void add(std::uint32_t hash, int place) {
    if (++m_count * 2 > m_slots.size()) grow();
    put({hash, place});
  }

 private:
  struct Slot {
    std::uint32_t hash = 0;
    int place = -1;
  };
  std::size_t mask() const { return m_slots.size() - 1; }
  void put(Slot slot) {
    std::size_t at = slot.hash & mask();
    while (m_slots[at].place >= 0) at = (at + 1) & mask();
    m_slots[at] = slot;
  }
  void grow() {
    std::vector<Slot> old(m_slots.empty() ? 16 : m_slots.size() * 2);
    old.swap(m_slots);
    for (const Slot& slot : old)
      if (slot.place >= 0) put(slot);
  }

  std::vector<Slot> m_slots;
  std::size_t m_count = 0;
};
