#pragma once

#include "game/party/cut_in.h"
#include "game/party/result_popup.h"

// A combination that has succeeded, for both screens.
struct Combination {
  std::uint32_t fellow = 0;
  std::uint32_t expBefore = 0;
  bool isExpectBigSuccess = false, isBigSuccess = false;
};

// The show: a bar that fills level by level, then a picture that says how well it went.
class Combine_Cut_UI final : public Popup_UI {
 public:
  void StartCut(const Combination& made);  // before it is active

 private:
  void InitializedCall() override;
  void UpdateCut(double exp);
  void EndCut();
  void OnClickBtnSkip();
  void fadeSound();

  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
  Combination m_made;
};

// What the fellow has gained. The player can go on with the same one.
class Combine_Result_UI final : public ResultPopup {
 public:
  Combine_Result_UI();
  void show(const Combination& made);  // before it is active

 private:
  void ActivedCall() override;
  void Finished(bool continues) override;

  bool m_hasRisen = false;
};
