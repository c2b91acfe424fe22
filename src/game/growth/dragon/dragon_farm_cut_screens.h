#pragma once

#include "game/party/cut_in.h"
#include "game/party/result_popup.h"

// A feeding that has succeeded, with what the dragon was before.
struct DragonFeeding {
  int exp = 0;  // since the first level
  int level = 0;
  bool isExpectBigSuccess = false, isBigSuccess = false;
};

// The show: a bar that fills level by level.
class DragonFarm_Cut_UI final : public Popup_UI {
 public:
  void StartCut(const DragonFeeding& fed);  // before it is active

 private:
  void InitializedCall() override { SetUseItemDetailView(); }
  void UpdateDragonInfo();
  void UpdateCut(double exp);
  void EndCut();

  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
  DragonFeeding m_fed;
};

// What the dragon has gained.
class DragonFarm_Result_UI final : public ResultPopup {
 public:
  DragonFarm_Result_UI();
  void show(int formerLevel);  // before it is active

 private:
  void Finished(bool continues) override;
};
