#pragma once

#include "game/menu/navi_node.h"
#include "game/scenes/overlay_switch.h"

class kv_ListControl;

// A node with a screen that holds its buttons: as rows of "list_child", or as screens of their own within its own. It
// shows while it is active. Its input follows at once, showing and hiding at the next flush of the late calls. The
// locks of the buttons follow the player's data for as long as it shows.
class NaviContainner : public NaviNode {
 public:
  void dispose() override;

  kv_ListControl* ListChild() const;  // null without a screen, or when that has no list
  void UpdateSort();                  // orders the rows as its row of the table says

 protected:
  explicit NaviContainner(const kv_NaviInfoType& row) : NaviNode(row) {}

  void InitUI() override;
  void OnChangeOpen() override;
  void OnChangeActivate() override;
  void close();

 private:
  void placeButtons(kv_CoreLayerUI& bar);
  void updateLocks() const;
  void showOrHide();

  OverlaySwitch m_switch{*this, [this] { showOrHide(); }};
};

class NaviSideBar final : public NaviContainner {
 public:
  explicit NaviSideBar(const kv_NaviInfoType& row) : NaviContainner(row) {}
};

// Its own alarm is on while that of one of its own buttons is; the home town copies it to the HUD's button.
class NaviBottomBar final : public NaviContainner {
 public:
  explicit NaviBottomBar(const kv_NaviInfoType& row) : NaviContainner(row) {}

 private:
  void OnChangeAlarm() override;
};

// With a title, a description and a button that closes it. It makes its screen when it is made.
class NaviPopup final : public NaviContainner {
 public:
  explicit NaviPopup(const kv_NaviInfoType& row) : NaviContainner(row) {}
  void Init() override;

 private:
  void InitUI() override;
};
