#pragma once

#include "game/party/fellow_picker.h"

// Who shall stand in an empty place of the party.
class Formation_Input_UI final : public Party_FellowSelect_UI {
 public:
  Formation_Input_UI() : Party_FellowSelect_UI({.lists = isOutOfFormation, .badges = PARTNER}) {}

 private:
  void InitializedCall() override;
  void Picked(const CFellowData& fellow) override { m_info.ChangeFellowSelection(&fellow); }
  void Confirmed(const CFellowData* selected) override;

  CharacterInfo_UIProc m_info{*this};
};

// Who shall take the place of another.
class Formation_Change_UI final : public Party_FellowChange_UI {
 public:
  Formation_Change_UI() : Party_FellowChange_UI({.lists = isOutOfFormation}) {}

 private:
  void Confirmed(const CFellowData* selected) override;
};
