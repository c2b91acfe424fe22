#pragma once

#include "protocol/records/mail_records.h"
#include "ui/lists/marked_tile.h"

// A letter's header, which the player can tick to delete it, lock to keep it, or open. Its item is a CMsgData.
class ListMailInfo final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void tick(bool on);
  void showTick(const CMsgData& letter);
  void requestLock(bool on);
  void read();
};
