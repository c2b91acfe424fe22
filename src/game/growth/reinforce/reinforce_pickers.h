#pragma once

#include "game/growth/slot_picker.h"

// Who shall gain a class level.
class Reinforce_Target_UI final : public Party_FellowSelect_UI {
 public:
  Reinforce_Target_UI();

 private:
  void Picked(const CFellowData& fellow) override;
  void Confirmed(const CFellowData* selected) override;
};

// Who shall be used up for it.
class Reinforce_Consume_UI final : public SlotPicker {
 public:
  Reinforce_Consume_UI();
};
