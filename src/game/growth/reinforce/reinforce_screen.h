#pragma once

#include "game/growth/fellow_growth_screen.h"
#include "protocol/messages/fellow_messages.h"

class kv_ListControl;

// Where a fellow gains a class level: the player chooses it, and others that are used up for it. An answer is followed
// by the cut-in and the result of reinforce_cut_screens.h.
class Reinforce_UI final : public FellowGrowthScreen {
 public:
  Reinforce_UI();

  void OnSendReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_REQ&) { beginWait(); }
  void OnRecvReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer);
  void EndReinforce() { InputTargetFellow(nullptr); }
  void ContinueReinforce() { InputTargetFellow(TargetFellow()); }

 private:
  void InitializedCall() override;
  void redraw() override;

  bool IsCanReinforce() const;
  void UpdateTargetFellow() override;
  void UpdateConsumeItem();
  void UpdateConsumeBrem();
  void UpdateConsumeFellow() override;
  void OnClickBtnConfirm();
  void send();

  kv_Ref<kv_ListControl> m_items, m_fellows;
  bool m_isExpectBigSuccess = false;  // of the request: its fellows are gone when the answer comes
};
