#pragma once

#include "game/growth/combine/combine_cut_screens.h"
#include "game/growth/fellow_growth_screen.h"
#include "protocol/messages/fellow_messages.h"

class kv_ListControl;

// Where a fellow gains experience, and base levels with it: the player chooses it, and others that are used up for it.
// An answer is followed by the cut-in and the result of combine_cut_screens.h.
class Combine_UI final : public FellowGrowthScreen {
 public:
  Combine_UI();

  void OnSendCombine(const CPacket_FELLOW_BASE_LEVEL_UP_REQ&) { beginWait(); }
  void OnRecvCombine(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer);
  void EndCombine() { InputTargetFellow(nullptr); }
  void ContinueCombine() { InputTargetFellow(TargetFellow()); }

 private:
  void InitializedCall() override;
  void redraw() override;

  std::optional<int> cost() const;  // none without a fellow, and for a level without a row
  bool IsCanCombine() const;
  void UpdateTargetFellow() override;
  void UpdateExpect();
  void OnClickBtnConfirm();
  void Send();

  kv_Ref<kv_ListControl> m_fellows;
  Combination m_made;  // begun with the request, since its fellows are gone when the answer comes
};
