#pragma once

#include "game/party/fellow_picker.h"

// Who shall stand in an empty place of the party.
class Formation_Input_UI final : public FellowInfoPicker {
 public:
  Formation_Input_UI() : FellowInfoPicker({.lists = isOutOfFormation, .badges = PARTNER}) {}

 private:
  void Confirmed(const CFellowData* selected) override;
};

// Who shall take the place of another.
class Formation_Change_UI final : public Party_FellowChange_UI {
 public:
  Formation_Change_UI() : Party_FellowChange_UI({.lists = isOutOfFormation}) {}

 private:
  void Confirmed(const CFellowData* selected) override;
};
