#pragma once

#include "game/growth/material_slots.h"
#include "game/party/fellow_picker.h"

// Who shall go to the mill: it fills a copy of the page's slots, which only the confirm button hands back. A tap takes
// a fellow out, or puts it into the selected slot in the place of whoever is there.
class FellowGrind_Select_UI final : public Party_FellowSelect_UI {
 public:
  FellowGrind_Select_UI();

  void begin(const MaterialSlots& chosen, int selectedSlot);  // before it opens
  void OuputFellow(std::uint32_t uid);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void Picked(const CFellowData& fellow) override;
  void Confirmed(const CFellowData* selected) override;

  bool isWithinLimit(const CFellowData& another) const;
  void selectFirstEmpty();
  void OnClickBtnAuto();
  void redraw() override;

  kv_Ref<kv_ListControl> m_slotList;
  MaterialSlots m_GrindFellowData;
  int m_SelectedSlot = -1;
};
