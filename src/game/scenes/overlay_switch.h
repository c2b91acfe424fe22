#pragma once

#include "objects/call.h"
#include "ui/core/input_hold.h"

class kv_CoreLayerUI;

// Turns a screen that stays over a place, a bar of the menu or an item of the HUD, on and off. Its input follows at
// once. The rest waits for the next flush of the late calls, so that all changes of one frame end in one showing or
// hiding. A member of the screen's owner; without a screen it does nothing.
class OverlaySwitch {
 public:
  // The refresh calls one of the last three, by the state that holds then; never once the owner is gone.
  OverlaySwitch(kv_IBase& owner, kv_Call<> refresh) : m_owner(owner), m_refresh(std::move(refresh)) {}

  void attach(kv_CoreLayerUI& screen);
  void turn(bool on);

  void show();       // with its animation, unless it shows already
  void showOnTop();  // the same, but one that shows already comes to the top of its group
  void hide();

 private:
  kv_IBase& m_owner;
  const kv_Call<> m_refresh;
  kv_Weak<kv_CoreLayerUI> m_screen;
  kv_InputHold m_hold;  // while it is off
  bool m_isRefreshDue = false;
};
