#pragma once

#include "objects/listeners.h"

class kv_CoreControl;
class kv_CoreLayerUI;
class kv_EventDispatcher;

struct kv_EventType_UIEventMonitor {
  // At once, before the button's click.
  static inline const kv_EventType<kv_Ref<kv_CoreControl>> UI_BUTTON_TOUCH{"uibuttontouch"};
  // By a late call. The screen may sleep by then, so its id comes along; None for a layer that is no registered screen.
  static inline const kv_EventType<kv_Ref<kv_CoreLayerUI>, int> UI_ACTIVATE{"uiactivate"};
  static inline const kv_EventType<kv_Ref<kv_CoreLayerUI>, int> UI_DEACTIVATE{"uideactivate"};
};

// Tells those who follow the player through the screens, such as the guide, what opens, closes and is touched. The
// events are raised on a sink, the `UIStateMonitor` of the player's database; without one nothing is.
namespace kv_UIStateMonitor {

void setSink(kv_EventDispatcher* sink);  // only observed

void buttonTouched(kv_CoreControl& button);
void activated(kv_CoreLayerUI& screen);
void deactivating(kv_CoreLayerUI& screen);

}  // namespace kv_UIStateMonitor
