#pragma once

#include "objects/object.h"

// What each item of the HUD shows, and what its button does: one table by the item's id. A place that has a HUD says
//   HudHandler::INSTANCE().listen();   when it enters, and
//   HudHandler::INSTANCE().leave();    when it leaves: then the HUD goes, and the details of items.
class HudHandler final : public kv_IBase {
 public:
  static HudHandler& INSTANCE();

  void listen();  // to HudManager, with the four below
  void leave();

  void OnActiveHUDItem(int cid);
  void OnInactiveHUDItem(int cid);
  void OnUpdateHUDItem(int cid);
  void OnFuncHUDItem(int cid);

 private:
  void followStatus(bool on);
  void onStatus();
};
