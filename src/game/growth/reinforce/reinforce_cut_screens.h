#pragma once

#include "data/actor_records.h"
#include "game/party/cut_in.h"
#include "game/party/result_popup.h"

// A reinforcement that has succeeded, for both screens.
struct Reinforcement {
  std::uint32_t fellow = 0;
  bool isExpectBigSuccess = false;
  int bonusStat = 0;  // a FellowBonusStatsType, or another number above 0: a great success all the same
};

// The show: a gauge, then a picture that says how well it went.
class Reinforce_Cut_UI final : public Popup_UI {
 public:
  void StartCut(const Reinforcement& made);  // before it is active

 private:
  void InitializedCall() override { SetUseItemDetailView(); }
  void ActivedCall() override;
  void showPhase(bool isRunning);
  void EndCut();

  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
  Reinforcement m_made;
};

// What the fellow has gained. The player can go on with the same one.
class Reinforce_Result_UI final : public ResultPopup {
 public:
  Reinforce_Result_UI();
  void show(const Reinforcement& made);  // before it is active

 private:
  void Finished(bool continues) override;
  void UpdateBonusStatInfo(CFellowData fellow, int bonusStat);
};
