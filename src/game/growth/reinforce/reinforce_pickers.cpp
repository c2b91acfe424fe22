/*
 * Sets up the two pickers of the reinforcement page: one lists fellows below the class level limit
 * and hands the chosen one to the page, the other fills its material slots.
 */
#include "game/growth/reinforce/reinforce_pickers.h"

#include "data/constants/const_vars.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/fellow_growth_screen.h"
#include "rules/fellow_growth.h"

Reinforce_Target_UI::Reinforce_Target_UI()
    : Party_FellowSelect_UI({.lists = isBelowClassLevelLimit, .badges = BOTH_BADGES}) {}

void Reinforce_Target_UI::Picked(const CFellowData& fellow) {
  qd_UIDataSettingHelper::SetFellowInfo(this, &fellow);
  qd_UIDataSettingHelper::SetReinforceComparisonInfo(this, &fellow);
}

void Reinforce_Target_UI::Confirmed(const CFellowData* selected) {
  // The picker stays open when the page does not take the fellow.
  if (inputTargetFellow(UIFileCID::Reinforce, selected)) close();
}

Reinforce_Consume_UI::Reinforce_Consume_UI()
    : SlotPicker({.screen = UIFileCID::Reinforce,
                  .tabs = kv_ConstVars::REINFORCE_CONSUME_FELLOW_MAX,
                  .info = {"skin_role", "skin_stat", "group_skill"}}) {}
