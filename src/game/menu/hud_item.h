#pragma once

#include <cstdint>
#include <string_view>

#include "base/events/event_dispatcher.h"
#include "game/scenes/overlay_switch.h"

class kv_CoreControl;
struct kv_HUDItemInfoType;

// The rows of the HUD item table that code knows.
struct HudItemId {
  enum : int {
    OPTIONS = 1,
    MONEY,
    BUILDINGS,
    BUILD,
    PAUSE,
    ENERGY,
    FRIENDS = 8,
    CHAT,
    BACK = 12,
    CHANNEL,
    DECORATIONS = 15,
    MISSIONS,
    MAIL = 21,
    NET_CAFE,
    GUILD = 27,
    GUILD_INVITATION,
  };
};

// All by a late call.
struct kv_EventType_HUD {
  // Of HudManager, with the set's id. Choosing a set clears first.
  static inline const kv_EventType<int> ACTIVE_HUD{"activehud"};
  static inline const kv_EventType<> CLEAR_HUD{"clearhud"};
  // Of HudManager, with the item's id.
  static inline const kv_EventType<int> ACTIVE_HUD_ITEM{"activehuditem"}, INACTIVE_HUD_ITEM{"inactivehuditem"};
  static inline const kv_EventType<int> UPDATE_HUD_ITEM{"updatehuditem"}, BUTTON_FUNC{"hudbuttonfunc"};
  // Of an item.
  static inline const kv_EventType<> CHANGE_ALARM_HUD_ITEM{"changealarmhuditem"};
  static inline const kv_EventType<> CHANGE_NOTI_HUD_ITEM{"changenotihuditem"};
  // Of the chat's manager, and of the popup that shows an upgrade's progress.
  static inline const kv_EventType<> CHATTING_OPENPOPUP_EVENT{"openpopup"};
  static inline const kv_EventType<> ITEMUPGRADEPROGRESS_PROGRESS_DONE{"progress_done"};
};

// One of the small screens that stay over a place: a row of the HUD item table. Its document may hold "btn_control",
// "group_alarm", and "group_noti" with "label_noti" and "btn_on_0" to "btn_on_3", which show while there are notices.
class HudItem : public kv_EventDispatcher {
 public:
  explicit HudItem(const kv_HUDItemInfoType& row) : m_Data(row) {}
  void Init();  // makes its screen
  void dispose() override;

  const kv_HUDItemInfoType& Data() const { return m_Data; }
  kv_CoreLayerUI* HUDItemUI() const;  // null when its document has failed
  void Update();                      // has it filled anew from the player's data

  // Its input follows at once. It shows or hides at the next flush of the late calls; one that shows comes to the top.
  bool IsActivated() const { return m_bActivated; }
  void setIsActivated(bool activated);

  std::uint32_t NotiCount() const { return m_NotiCount; }  // it shows 99 at most
  void setNotiCount(std::uint32_t count);
  bool Alarm() const { return m_Alarm; }
  void setAlarm(bool on);

 protected:
  virtual void OnChangeActivate();
  virtual void OnChangeNotiCount();
  virtual void OnChangeAlarm();

 private:
  kv_CoreControl* control(std::string_view id) const;
  void showNotices() const;
  void showAlarm() const;
  void refresh();
  void onClick();
  void raise(const kv_EventType<int>& event) const;

  const kv_HUDItemInfoType& m_Data;
  kv_Weak<kv_CoreLayerUI> m_HUDItemUI;
  OverlaySwitch m_switch{*this, [this] { refresh(); }};
  bool m_bActivated = false, m_Alarm = false;
  std::uint32_t m_NotiCount = 0;
};
