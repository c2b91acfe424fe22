#pragma once

#include "game/story/guides/information_helper.h"
#include "ui/core/control.h"

// Stands the control where the step's record says. A positive offset goes right and down, whatever side it counts from.
template <class Settings>
void placeInView(kv_CoreControl& control, const Settings& settings) {
  const int x = settings.m_nScreen_OffsetX, y = settings.m_nScreen_OffsetY;
  control.setAlign_h(qd_InformationHelper::ConvInformationHAlign(settings.m_eScreen_HAlignment));
  control.setAlign_v(qd_InformationHelper::ConvInformationVAlign(settings.m_eScreen_VAlignment));
  control.setPadding_left(x), control.setPadding_center(x), control.setPadding_right(-x);
  control.setPadding_top(y), control.setPadding_middle(y), control.setPadding_bottom(-y);
}
