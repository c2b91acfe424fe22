#pragma once

#include "game/results/phase_mgr.h"
#include "ui/screens/layer_ui.h"

// A page of a mission's results, which covers the whole view. Its "btn_confirm" leads on, by a tap or by the back key.
// A page that was left stays active under the next one.
class MissionResultPage : public kv_CoreLayerUI {
 public:
  static constexpr char CONFIRM[] = "btn_confirm";

  MissionResultPage();

  void whenConfirmed(kv_Call<> call) { m_confirmed = std::move(call); }  // comes once
  void ShowConfirmBtn(bool show);

 protected:
  void InitializedCall() override;
  virtual void onConfirm();  // tells whoever waits for it

 private:
  bool canConfirm() const;  // the button shows, and takes input
  void clickConfirm();

  kv_Call<> m_confirmed;
};

// A page that plays its phases over black. A press anywhere skips them.
class PhasedResultPage : public MissionResultPage {
 protected:
  PhasedResultPage();
  virtual void RunPhase(const PhaseStep& step) = 0;  // begins with phase 0, which has no length
  void runPhases(bool run);                          // false: stops them
  void playTitle(int effectKey);

  void ActivedCall() override;
  void DeActivedCall() override;
  void Update(double elapsed) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

  PhaseMgr m_PhaseMgr;
  bool m_bSkip = false;  // the page clears it in its first phase
};
