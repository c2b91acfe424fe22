#pragma once

#include "game/growth/material_slots.h"
#include "rules/growth_cost.h"
#include "ui/screens/screen_part.h"

// The base of the pages on which fellows and the dragon grow. The back key leads home. A request is awaited from its
// sending to its answer, and meanwhile the page takes no input. An answer is celebrated only on a page that still waits
// for it; one that has been opened anew just shows the new numbers.
class GrowthScreen : public kv_CoreLayerUI {
 protected:
  GrowthScreen();

  void redraw() override = 0;

  void beginWait() { m_lock->begin(); }
  bool endWait() { return m_lock->end(); }  // at the answer: whether it has waited

  void InitializedCall() override;  // calls this class's
  void ActivedCall() override {}    // the state monitor does not hear of these pages when they open

 private:
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

// Asks before fellows are used up, and again when one of them is in the party or the partner. Much may have changed
// when the player says yes, so test again whether the step is still possible.
void confirmUsingUp(const MaterialSlots& slots, std::uint32_t question, std::uint32_t warning, kv_Call<> onYes);

// "label_consume_brem": the cost, in a colour that says whether the player has that much. Not shown, it reads 0, but
// keeps its colour.
void showMoneyNeeded(const kv_CoreLayerUI& screen, int brem, bool isShown = true);

// "label_buff_title" with the percent of the player's buff of that kind, or "group_default_title" without one.
void showBuffTitle(kv_CoreLayerUI& screen, int buffType, std::uint32_t text);

bool canPlayerPay(const GrowthCost& cost);  // of each item only the first stack counts
int firstStackOf(int itemCid);
