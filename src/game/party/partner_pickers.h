#pragma once

#include "game/party/fellow_picker.h"

// The two ways to choose the partner of multiplayer missions, from all fellows. They belong to FellowSwitch_Main_UI,
// which hears of the choice, and they tell the server when the player begins, chooses and stops. The back key stops
// without a word, as does the main screen when it closes them.

// For a player who has no partner.
class FellowSwitch_Select_UI final : public FellowInfoPicker {
 public:
  FellowSwitch_Select_UI() : FellowInfoPicker({.badges = FORMATION}) {}
  void SetOnSelectFunction(kv_Call<> onSelect) { m_OnSelect = std::move(onSelect); }  // once

 private:
  void ActivedCall() override;
  void DeActivatingCall() override;
  void Confirmed(const CFellowData* fellow) override;
  void OnClickBtnClose() override;

  kv_Call<> m_OnSelect;
};

// For one who has: everybody else, compared with the partner.
class FellowSwitch_Change_UI final : public Party_FellowChange_UI {
 public:
  FellowSwitch_Change_UI();
  void SetImportFellowData(const CFellowData* partner) { SetBaseFellowData(partner); }

 private:
  void ActivedCall() override;
  void DeActivatingCall() override;
  void Confirmed(const CFellowData* fellow) override;
  void OnClickBtnClose() override;
};
