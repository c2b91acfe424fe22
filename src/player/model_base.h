#pragma once

#include "base/events/event_dispatcher.h"

// Base of the models of kv_UserDB. They raise their events on the database, so a listener never learns which one did.
// A model keeps copies of the records that it is given, and so does an event. The pointers and references that its
// getters give hold until it next changes: keep ids instead.
class kv_DataModelBase : public kv_IBase {
 public:
  explicit kv_DataModelBase(kv_EventDispatcher& dispatcher) : m_dispatcher(&dispatcher) {}
  void dispose() override {
    m_dispatcher = nullptr;
    kv_IBase::dispose();
  }

  virtual void ClearAll() {}

  // Its first data have come. It stays so for the whole run.
  void InitFlagOn() { m_isInitModelData = true; }
  bool isInitModelData() const { return m_isInitModelData; }

  // Its data are others now: open pages redraw in this frame (kv_UserDB::changes). Whoever raises an event of the model
  // says so by that, unless no page shows it: fights and guides raise such events all the time.
  virtual void changed() { ++m_changes, ++ms_allChanges; }
  unsigned changes() const { return m_changes; }
  static unsigned allChanges() { return ms_allChanges; }

  // By a late call, and only if somebody listens now.
  template <class... P>
  void DispatchEventWith(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    changed();
    if (m_dispatcher) m_dispatcher->dispatchEventWith(type, std::move(payload)...);
  }
  // At once: listeners may change the model, so finish the change first.
  template <class... P>
  void DispatchEventNow(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    changed();
    if (m_dispatcher) m_dispatcher->dispatchEventNow(type, std::move(payload)...);
  }

 private:
  kv_EventDispatcher* m_dispatcher;
  bool m_isInitModelData = false;
  unsigned m_changes = 1;
  static inline unsigned ms_allChanges = 1;
};

// A model that waits for no first data.
class kv_ReadyModel : public kv_DataModelBase {
 public:
  explicit kv_ReadyModel(kv_EventDispatcher& dispatcher) : kv_DataModelBase(dispatcher) { InitFlagOn(); }
};
