#pragma once

#include "game/party/character_info.h"
#include "game/party/cut_in.h"
#include "game/party/result_popup.h"

// The show: the fellow in its old form, then in the new one, until the player closes it.
class Breakthrough_Cut_UI final : public kv_CoreLayerUI {
 public:
  void StartCut(std::uint32_t fellow);  // before it is active, while the player's data has the old form

 private:
  void InitializedCall() override;
  void showPhase(bool isComplete);

  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
  std::uint32_t m_fellow = 0;
};

// All about the new form. The show stays under it.
class Breakthrough_Result_UI final : public ResultPopup {
 public:
  Breakthrough_Result_UI();
  void SetBaseFellowData(const CFellowData* fellow) { m_info.ChangeFellowSelection(fellow); }  // before it is active

 private:
  void InitializedCall() override;
  void Finished(bool) override {}

  CharacterInfo_UIProc m_info{*this, "", CharacterInfo_UIProc::OP_SET_STAT_IMPV};
};
