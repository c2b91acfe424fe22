#pragma once

#include "base/events/event_schedule.h"
#include "game/social/late_load.h"
#include "ui/core/input_hold.h"
#include "ui/lists/item_renderer.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/popup_ui.h"

class kv_ListControl;
namespace DunnetStruct {
struct DunPointItem;
}

// The player's points at the social service, and the goods that they can be exchanged for.
class DunPoint_UI final : public Popup_UI {
 public:
  void dispose() override;
  void ExchangePointToItem(const DunnetStruct::DunPointItem& item);
  void OpenToast(const std::string& text);  // the popup takes no input until it has gone

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void requestBalance();
  void requestGoods();
  void showBalance();
  void showGoods();
  void exchange(int itemId);
  void onExchanged(const std::string& answer);
  void hideToast();

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_EventSchedule> m_toast;
  kv_InputHold m_hold;  // while it shows
  bool m_isExchanging = false;
  const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
};

class DunPoint_Item_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
};

// What the player has exchanged.
class DunPoint_Log_UI final : public Popup_UI {
 private:
  void InitializedCall() override;
  void ActivedCall() override;

  kv_Ref<kv_ListControl> m_list;
};

class DunPoint_Log_Tile final : public kv_TileControl {
 public:
  struct Row {
    std::string name, point, time;
  };
  void setData(kv_ListItem item) override;
};

// How points are earned.
class DunPoint_Help_UI final : public Popup_UI {
 private:
  void InitializedCall() override;
};
