#pragma once

#include "game/growth/material_tile.h"

// A slot of the mill.
class FellowGrind_Data final : public SlotData {
 public:
  bool is_can_inout = false;
  bool is_mode_output = false;  // in the picker, where it only lets its fellow go
};

// On the page the first empty slot can be filled, and fellows can be exchanged.
std::vector<kv_Ref<FellowGrind_Data>> grindRows(const MaterialSlots& slots, bool isInPicker);

class FellowGrind_Tile final : public SlotTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void openPicker();
  void letGo();
};
