#pragma once

#include <cstddef>
#include <deque>
#include <utility>
#include <vector>

#include "base/lists/collections.h"
#include "objects/blocks.h"

// First in, first out. A fixed queue refuses entries when it is full, any other grows by half. Room is made once, at
// construction. Asked for an entry that it doesn't have, it gives an empty one.
template <class T>
class kv_CircularQueue {
 public:
  explicit kv_CircularQueue(int capacity, bool fixed = true)
      : m_ring(std::size_t(std::max(capacity, 0))), m_fixed(fixed) {}

  bool Enqueue(T entry) {
    if (IsFull()) {
      if (m_fixed) return false;
      grow();
    }
    m_ring[place(m_count++)] = std::move(entry);
    return true;
  }
  T Dequeue() {
    if (IsEmpty()) return T{};
    T oldest = std::exchange(m_ring[m_begin], T{});
    m_begin = place(1);
    --m_count;
    return oldest;
  }

  T Peek(int index = 0) const { return index >= 0 && index < Count() ? m_ring[place(std::size_t(index))] : T{}; }
  T First() const { return Peek(0); }
  T Last() const { return Peek(Count() - 1); }
  int Count() const { return int(m_count); }
  bool IsEmpty() const { return m_count == 0; }
  bool IsFull() const { return m_count == m_ring.size(); }
  bool IsFixed() const { return m_fixed; }

  // Oldest first, until the function answers false.
  template <class Function>
  void ForEach(Function function) {
    for (std::size_t i = 0; i < m_count && function(m_ring[place(i)]); ++i) {
    }
  }
  template <class Predicate>
  T Find(Predicate matches) const {
    for (std::size_t i = 0; i < m_count; ++i)
      if (matches(m_ring[place(i)])) return m_ring[place(i)];
    return T{};
  }

  void Clear(bool bforceDispose = false) {
    for (std::size_t left = m_count; left > 0; --left) {
      T oldest = Dequeue();
      if (bforceDispose) qd_ArrayHelper::disposeEntry(oldest);
    }
  }

 private:
  using Ring = std::vector<T, kv_Blocks::Allocator<T>>;

  std::size_t place(std::size_t index) const {
    const std::size_t at = m_begin + index;
    return at < m_ring.size() ? at : at - m_ring.size();
  }
  void grow() {
    Ring larger(m_ring.size() + std::max<std::size_t>((m_ring.size() + 1) / 2, 1));
    for (std::size_t i = 0; i < m_count; ++i) larger[i] = std::move(m_ring[place(i)]);
    m_ring = std::move(larger);
    m_begin = 0;
  }

  Ring m_ring;
  std::size_t m_begin = 0, m_count = 0;
  bool m_fixed;
};

// A queue without a limit whose callers look at its entries by index: 0 is the newest, the last one the oldest.
template <class T>
class kv_DynamicQueue {
 public:
  void Enqueue(T entry) { m_queue.push_front(std::move(entry)); }
  T Dequeue() {
    if (m_queue.empty()) return T{};
    T oldest = std::move(m_queue.back());
    m_queue.pop_back();
    return oldest;
  }
  T Top() const { return m_queue.empty() ? T{} : m_queue.back(); }
  std::uint32_t GetSize() const { return std::uint32_t(m_queue.size()); }
  T GetAt(std::uint32_t i) const { return i < m_queue.size() ? m_queue[i] : T{}; }
  void SetAt(std::uint32_t i, T entry) {
    if (i < m_queue.size()) m_queue[i] = std::move(entry);
  }
  int Find(const T& entry) const { return qd_ArrayHelper::Find(m_queue, entry); }
  void Clear() { m_queue.clear(); }

 private:
  std::deque<T> m_queue;
};
