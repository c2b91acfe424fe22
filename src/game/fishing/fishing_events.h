#pragma once

#include "objects/listeners.h"

// Of the fishing place. The first two are raised on the player's database, and tell the guides where the player is.
struct kv_EventType_Fishing {
  static inline const kv_EventType<> ENTER_FISHING{"fishing_enter"}, EXIT_FISHING{"fishing_exit"};
  static inline const kv_EventType<> CONTROL_DOWN{"fishing_control_down"}, CONTROL_UP{"fishing_control_up"},
      CONTROL_CANCEL{"fishing_control_cancel"};
  static inline const kv_EventType<> EFFECT_START{"fishing_effect_start"}, EFFECT_END{"fishing_effect_end"};
};
