#pragma once

#include "game/party/fellow_picker.h"

// Who shall take its next form: whoever is tapped stands beside what it would be.
class Breakthrough_Target_UI final : public Party_FellowSelect_UI {
 public:
  Breakthrough_Target_UI();

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void Picked(const CFellowData& fellow) override;
  void Confirmed(const CFellowData* selected) override;

  CharacterInfo_UIProc m_infoA{*this, "_a"}, m_infoB{*this, "_b", CharacterInfo_UIProc::OP_SET_STAT_IMPV};
};

// What one step of a fellow's line would make of it.
class Breakthrough_Info_UI final : public Popup_UI {
 public:
  void show(std::uint32_t fellow, int step);  // before it is active

 private:
  void InitializedCall() override;
  void redraw() override { show(m_fellow, m_step); }

  std::uint32_t m_fellow = 0;
  int m_step = -1;
};
