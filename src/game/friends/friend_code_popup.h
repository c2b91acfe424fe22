#pragma once

#include "ui/screens/layer_ui.h"

// Takes the code of the friend who has brought the player here. So far it is empty, and no screen is one.
class FriendCodePopup_UI : public kv_CoreLayerUI {
 public:
  enum : int { CHARACTER_MAKING_COMPLETE = 1 };
  void setVisibleMode(int /*mode*/) {}
};
