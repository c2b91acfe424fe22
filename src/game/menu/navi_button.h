#pragma once

#include <functional>
#include <string_view>

#include "game/menu/navi_node.h"

class kv_CoreControl;

// What the player taps: it activates the bars and popups under it, and NaviManager raises BUTTON_FUNC with its key.
// Its screen is one of its own, or the tile that shows its row for the time being. Each control of that may be missing:
//   "btn_navi", whose icons, labels and pictures it fills, and "btn_lock", which covers it while it is locked;
//   "group_noti" with "label_noti", "group_alarm", "group_emergency", "group_bonus";
//   the animations "ActiveNavi", which repeats, and "InactiveNavi". It ignores taps while one of them plays.
class NaviButton final : public NaviNode {
 public:
  explicit NaviButton(const kv_NaviInfoType& row) : NaviNode(row) {}
  void dispose() override;
  void Init() override;

  bool hasOwnLayout() const;
  void setControlUI(kv_CoreLayerUI* screen) override;
  void OnFunc() override;

  void UpdateLock();                                            // also when it opens
  void OnUpdateLock() { UpdateLock(); }                         // of its bar: the player's data have changed
  void setLockFunc(std::function<bool(NaviButton&)> isLocked);  // beside the table's lock; it ends with the node

 private:
  void InitUI() override;
  void OnChangeOpen() override;
  void OnChangeActivate() override;
  void OnChangeEnable() override;
  void OnChangeNotiCount() override;
  void OnChangeAlarm() override;
  void OnChangeEmergency() override;
  void OnChangeBonus() override;

  kv_CoreControl* control(std::string_view id) const;
  void showMark(std::string_view id, bool on) const;
  void playLook() const;
  void listenToClicks(bool on);

  bool ignoresTaps() const;
  void OnClickBtnNavi();
  void OnClickBtnLock();

  std::function<bool(NaviButton&)> m_ButtonLockFunc;
};
