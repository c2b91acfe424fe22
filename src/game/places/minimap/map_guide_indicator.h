#pragma once

#include "base/events/event_schedule.h"

// Shows the way to a far guide target, with an effect in the screen's corner that lies towards it. It lives by itself
// until it is disposed of.
class MapGuideIndicator final : public kv_IBase {
 public:
  MapGuideIndicator();
  void dispose() override;

 private:
  void look();

  kv_Ref<kv_EventSchedule> m_looks;
  int m_corner = 0;  // bits of kv_EAlignType, 0 for none
  int m_effect = 0;
};
