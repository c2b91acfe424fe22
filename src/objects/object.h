#pragma once

#include <utility>

#include "objects/blocks.h"

// Where an object stands in its life. An error tag is the negative of an error id; at or below ERROR it has failed,
// strictly between NIL and READY it is still loading, from DEAD on it no longer counts as alive.
struct kv_VitalType {
  enum : int { ERROR = -1, IDLE, NIL, CREATING, CREATE, WAIT_FOR_READY, READY, DEAD, PRE_DELETE, DELETE, DISPOSED };
};

// Base of everything with a dispose(). Disposing is not deleting: others may still hold the object and look at its
// life tag. Derive from it once and not virtually, hold it by kv_Ref, observe it by kv_Weak.
// dispose() lets go of what the object owns and may be called twice.
// Everything runs on one thread, so the counters are plain integers.
class kv_IBase {
 public:
  kv_IBase() = default;
  kv_IBase(const kv_IBase&) {}  // a copy is a new object with a life of its own: records are cloned so
  kv_IBase& operator=(const kv_IBase&) { return *this; }

  virtual void dispose() { m_vitalTag = kv_VitalType::DELETE; }

  int VitalTag() const { return m_vitalTag; }  // set it, don't redefine it: kv_Weak and kv_Call look here
  bool IsGone() const { return m_vitalTag == kv_VitalType::DELETE || m_vitalTag <= kv_VitalType::ERROR; }
  virtual bool IsUsable() const { return !IsGone(); }  // some kinds ask for more

  // For pools: a disposed object begins a new life, which nobody sees who observed the old one. Refused while anybody
  // but the caller holds it.
  bool Renew() {
    if (m_count != 1) return false;
    forget();
    m_vitalTag = kv_VitalType::CREATE;
    return true;
  }

 protected:
  virtual ~kv_IBase() { forget(); }
  void SetVitalTag(int tag) { m_vitalTag = tag; }

 private:
  template <class T>
  friend class kv_Ref;
  template <class T>
  friend class kv_Weak;

  struct Watch : kv_Blocks::Pooled {
    kv_IBase* object;
    int count;
  };

  void retain() { ++m_count; }
  void release() {
    if (--m_count != 0) return;
    forget();           // nobody finds it any more,
    m_count = 1 << 30;  // and a share taken by its own destructor does not delete it again
    delete this;
  }
  void forget() {
    if (!m_watch) return;
    m_watch->object = nullptr;
    unwatch(std::exchange(m_watch, nullptr));
  }
  Watch* watch() {
    if (!m_watch) m_watch = new Watch{{}, this, 1};
    ++m_watch->count;
    return m_watch;
  }
  static void unwatch(Watch* watch) {
    if (--watch->count == 0) delete watch;
  }

  int m_vitalTag = kv_VitalType::CREATE;
  int m_count = 1;  // held by kv_Make while the constructor runs, so constructors may register listeners
  Watch* m_watch = nullptr;
};
