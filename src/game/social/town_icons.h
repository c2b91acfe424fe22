#pragma once

#include "ui/screens/layer_ui.h"

// The two buttons of the towns beside the HUD. Where the player walks, a tap on one stops it.

// Opens the notices of the game's operator.
class NoticeIcon_UI final : public kv_CoreLayerUI {
 public:
  NoticeIcon_UI();

 private:
  void InitializedCall() override;
};

// Opens the menu of the social service, when that can be reached.
class DunnetIcon_UI final : public kv_CoreLayerUI {
 public:
  DunnetIcon_UI();
  void ViewNewNotive(bool view);  // the mark of unread messages

 private:
  void InitializedCall() override;
};
