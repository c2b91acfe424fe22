#pragma once

#include "base/events/pending_request.h"
#include "ui/core/input_hold.h"
#include "ui/screens/layer_ui.h"

// A helper of one screen that ends with its opening: when the screen has closed, by the back key, the menu or a change
// of place, onClosed comes. The screen holds it by a kv_Ref, from its constructor on.
class kv_ScreenPart : public kv_IBase {
 protected:
  explicit kv_ScreenPart(kv_CoreLayerUI& screen);

  kv_Ref<kv_CoreLayerUI> screen() const { return m_screen.lock(); }  // null once it is gone
  bool isLeaving() const;                                            // it plays its closing animation
  virtual void onClosed() = 0;

 private:
  void onLayerLeft(std::uint32_t id);

  kv_Weak<kv_CoreLayerUI> m_screen;
  const std::uint32_t m_id;
};

// Keeps an open screen's controls from taking input between a request and its answer; after several, until the last one.
// Closing the screen ends it too, and so does the loss of the connection: an answer that never comes leaves no deaf
// screen behind.
//   const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
//   void OnSendExtend() { m_lock->begin(); }
//   void OnRecvExtend(…) { m_lock->end(); … }
class kv_RequestLock final : public kv_ScreenPart {
 public:
  explicit kv_RequestLock(kv_CoreLayerUI& screen) : kv_ScreenPart(screen) {}
  void begin();
  bool end();  // false for an answer that the screen has not waited for
  bool isHeld() const { return m_request.isUnderWay(); }

 private:
  void onClosed() override;

  kv_PendingRequest m_request{[this] { m_hold.release(); }};
  kv_InputHold m_hold;
};
