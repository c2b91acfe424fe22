#pragma once

#include "game/items/stores/store_question.h"
#include "game/items/stores/store_repair_screen.h"

class StoreRepair_Confirm_UI final : public StoreQuestion {
 public:
  void setCostInfo(int cost);  // before it is active

 private:
  void confirm() override;
};

// What the player wears after the repairs, with a shine on what has become sharp.
class StoreRepair_Result_UI final : public Popup_UI {
 public:
  void setResultInfo(Repairs repairs) { m_repairs = std::move(repairs); }  // before it is active

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  unsigned shownData() const override;
  void redraw() override;
  void finish();

  SharpnessView m_view;
  Repairs m_repairs;
};
