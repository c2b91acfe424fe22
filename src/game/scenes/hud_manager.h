#pragma once

#include <map>

#include "base/event_dispatcher.h"

// One of the small screens that stay over a place: a row of the HUD item table.
class HudItem {
 public:
  explicit HudItem(int id) : m_id(id) {}
  void Update();  // has it filled anew from the player's data

 private:
  int m_id;
};

class HudManager final : public kv_EventDispatcher {
 public:
  static inline const kv_EventType<int> UPDATE_HUD_ITEM{"updatehuditem"};  // the item's id

  static HudManager& INSTANCE();
  HudItem* GetHUDItem(int cid);  // null for an id without a row
  void ActiveHUD(int) {}
  void ActiveHUDItem(int) {}
  void InactiveHUDItem(int) {}
  void Restore() {}

 private:
  std::map<int, HudItem> m_items;
};
