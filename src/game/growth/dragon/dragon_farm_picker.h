#pragma once

#include "game/growth/slot_picker.h"

// Who shall be fed to the dragon.
class DragonFarm_Consume_UI final : public SlotPicker {
 public:
  DragonFarm_Consume_UI();

 private:
  void SlotsChanged() override;
};
