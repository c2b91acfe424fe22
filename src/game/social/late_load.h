#pragma once

#include "base/events/event_helper.h"
#include "ui/screens/screen_part.h"

// The service's screens ask for their content half a second after they have opened. One that closes before does not.
//   const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
//   void ActivedCall() override { m_load->start({this, [this] { load(); }}); }
class LateLoad final : public kv_ScreenPart {
 public:
  static constexpr double DELAY_MS = 500;

  explicit LateLoad(kv_CoreLayerUI& screen) : kv_ScreenPart(screen) {}
  void start(kv_Call<> load) {
    onClosed();
    m_handle = qd_EventHelper::DispatchEvent(DELAY_MS, std::move(load));
  }

 private:
  void onClosed() override { qd_EventHelper::CancelEvent(m_handle); }

  int m_handle = -1;
};
