#pragma once

#include "protocol/records/mail_records.h"
#include "ui/lists/item_renderer.h"

// A present that waits: what it is, how long it keeps, and a button to take it. Its item is a CPresentData.
class TileControlGiftBox final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void ButtonState(bool on);  // whether it can be taken

 private:
  void InitializedCall() override;
  void accept();
};

std::string timeLeftText(int expireTime);  // by the wall clock
