#pragma once

#include "ui/screens/layer_ui.h"

// Shows what the day's first login gives. So far it is empty, and has nothing to show.
class LoginBonus : public kv_CoreLayerUI {
 public:
  // False: there is nothing to open it for.
  bool SetLoginBonusItem(int /*startTime*/, int /*rewardIndex*/, int /*loginIndex*/, int /*continueIndex*/,
                         int /*bonusIndex*/) {
    return false;
  }
  bool IsOpenedPopup() const { return false; }  // its board, or a popup of a reward
};
