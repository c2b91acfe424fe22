#pragma once

#include "base/lists/queues.h"
#include "objects/ref.h"

// Short-lived objects of one class for use again, at most so many, the oldest first. Giving one back disposes it,
// which must leave it as new, and a second time does nothing. One that somebody still holds is not handed out again.
template <class T, int CAPACITY = 16>
class kv_ObjectPool {
 public:
  // The client's pool of that class.
  static kv_ObjectPool& INST() {
    static auto& pool = *new kv_ObjectPool;
    return pool;
  }

  kv_Ref<T> fromPool() {
    while (!m_released.IsEmpty())
      if (auto object = m_released.Dequeue(); object->Renew()) return object;
    return kv_Make<T>();
  }
  void toPool(kv_Ref<T> object) {
    if (!object || object->IsGone()) return;
    object->dispose();
    m_released.Enqueue(std::move(object));
  }
  void clear() { m_released.Clear(); }

 private:
  kv_CircularQueue<kv_Ref<T>> m_released{CAPACITY};
};
