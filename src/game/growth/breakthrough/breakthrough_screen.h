#pragma once

#include "game/growth/fellow_growth_screen.h"
#include "protocol/messages/fellow_messages.h"

class kv_ListControl;

// Where a fellow takes the next form of its line: the player chooses it, and can look at each step. An answer is
// followed by the cut-in of breakthrough_cut_screens.h, which leads back here.
class Breakthrough_UI final : public FellowGrowthScreen {
 public:
  Breakthrough_UI();

  void InputTargetFellow(const CFellowData* fellow) override;
  void EndBreakthrough() { InputTargetFellow(nullptr); }

  void OnSendBreakthrough(const CPacket_FELLOW_CLASS_UPGRADE_REQ&) { beginWait(); }
  // Before the player's data changes, since the show begins with the old form.
  void OnRecvBreakthrough(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override;

  bool canBegin() const;  // with the step that is shown
  void showStep(int step);
  void UpdateTargetFellow() override;
  void UpdateStepButton();
  void UpdateConsumeItem();
  void UpdateBreakthroughInfo();
  void OnClickBtnConfirm();
  void send();

  kv_Ref<kv_ListControl> m_items;
  int m_SelectedStep = -1;  // of the line, from 0; -1 until the present one is known
};
