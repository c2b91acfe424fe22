#pragma once

#include "game/growth/slot_picker.h"
#include "game/scenes/panel.h"

// Who shall gain experience.
class Combine_Target_UI final : public FellowInfoPicker {
 public:
  Combine_Target_UI();

 private:
  void Confirmed(const CFellowData* selected) override;
};

// Who shall be used up for it. It shows what they would bring.
class Combine_Consume_UI final : public SlotPicker {
 public:
  Combine_Consume_UI();

 private:
  void SlotsChanged() override;
};

// A fellow's bar of experience with what the materials would bring.
void showExpectedExp(const qd_UIDataSettingHelper::Panel& panel, const CFellowData* fellow,
                     const MaterialSlots& materials);
