/*
 * Passes the fellow confirmed in a picker to the formation screen, as a newcomer or a replacement,
 * then closes the picker, which stays open if screen or fellow is missing.
 */
#include "game/party/formation/formation_pickers.h"

#include "data/enums/screen_ids.h"
#include "game/party/formation/formation_screen.h"
#include "ui/ui_mgr.h"

void Formation_Input_UI::Confirmed(const CFellowData* selected) {
  auto* const formation = kv_OpenScreen<Formation_UI>(UIFileCID::Formation);
  if (!formation || !selected) return;
  formation->InputFellow(*selected);
  close();
}

void Formation_Change_UI::Confirmed(const CFellowData* selected) {
  auto* const formation = kv_OpenScreen<Formation_UI>(UIFileCID::Formation);
  if (!formation || !selected) return;
  formation->ChangeFellow(*selected);
  close();
}
