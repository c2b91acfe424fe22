#pragma once

#include <map>
#include <set>

#include "game/menu/hud_item.h"

struct kv_HUDInfoType;

// The small screens over a place. It holds an item for each row of the HUD item table, and shows one set of them at a
// time. It raises kv_EventType_HUD; what the items show and do is HudHandler's.
//
// All items are made anew at every change of place, and keep their notices: keep an item's id, never the item.
//   if (HudItem* mail = HudManager::INSTANCE().GetHUDItem(HudItemId::MAIL)) mail->setNotiCount(unread);
class HudManager final : public kv_EventDispatcher {
 public:
  static HudManager& INSTANCE();  // its first use makes the items
  static bool exists();
  static void reset();    // as before that
  static void Restore();  // clears the HUD and makes the items anew, with the notices and alarms of those before
  void dispose() override;

  HudItem* GetHUDItem(int cid) const;            // null for an id without a row
  int chosenSet() const { return m_chosenSet; }  // a HUDCID, with a row or without; 0: none
  const kv_HUDInfoType* CurHUD() const;          // its row, or null

  // No set has the net cafe's button, but those of the towns come with it while its bonus runs.
  static inline bool (*hasNetCafe)() = [] { return false; };
  void showNetCafe();  // when the bonus has begun

  void ActiveHUD(int cid);  // a HUDCID; one without a row leaves the HUD empty
  void ClearHUD();
  void ActiveHUDItem(int cid);    // also outside the set, until the next clearing
  void InactiveHUDItem(int cid);  // only one that was activated here
  void RestoreZOrder();           // brings the set to the top, its items with an alarm or notices last

 private:
  void loadItems();
  void disposeItems();

  int m_chosenSet = 0;
  std::map<int, kv_Ref<HudItem>> m_HUDItemContainer;
  std::set<int> m_ActivatedItem;
};
