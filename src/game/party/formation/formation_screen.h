#pragma once

#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"

class kv_UIEntityRenderer;

// The party that fights beside the player: up to three fellows in their places, from 1 on. It sends what the player
// wants, and shows what the player's database then says. The pickers of formation_pickers.h answer it.
class Formation_UI final : public kv_CoreLayerUI {
 public:
  Formation_UI();

  // For the places.
  void OpenFellowInput(int slot);
  void OpenFellowChange(int slot, std::uint32_t fellowUID);
  void OutputFellow(int slot);

  // For the pickers: that fellow shall stand in the place that they were opened for.
  void InputFellow(const CFellowData& fellow);
  void ChangeFellow(const CFellowData& fellow);  // in place of the one who stands there

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override;

  void showPlayer();
  void showSlots();
  void showModel(int slot, const CFellowData* fellow);

  kv_Ref<kv_ListControl> m_ListFellowSlot;
  std::vector<kv_Ref<kv_UIEntityRenderer>> m_EntityFellow;  // of place 1, 2, …
  int m_SelectedSlot = -1;
};
