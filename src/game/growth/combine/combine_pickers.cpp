/*
 * Builds the two choosers of the combine step. The first hands the chosen fellow to the combine
 * screen, and the second redraws its forecast when its slots change. The forecast itself is drawn
 * by showExpectedExp, which the combine screen uses as well.
 */
#include "game/growth/combine/combine_pickers.h"

#include "data/constants/const_vars.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/info_tab_fillers.h"
#include "game/growth/fellow_growth_screen.h"
#include "rules/fellow_growth.h"

using namespace qd_UIDataSettingHelper;

Combine_Target_UI::Combine_Target_UI() : FellowInfoPicker({.lists = isBelowBaseLevelLimit, .badges = BOTH_BADGES}) {}

void Combine_Target_UI::Confirmed(const CFellowData* selected) {
  // The picker stays open when the choice is not accepted.
  if (inputTargetFellow(UIFileCID::Combine, selected)) close();
}

Combine_Consume_UI::Combine_Consume_UI()
    : SlotPicker({.screen = UIFileCID::Combine,
                  .tabs = kv_ConstVars::COMBINE_CONSUME_FELLOW_MAX,
                  .info = {"btn_tab01", "btn_tab02", "btn_tab03", "skin_role", "skin_stat", "group_skill"},
                  .marksSameKind = true}) {}

void Combine_Consume_UI::SlotsChanged() {
  qd_UIDataSettingHelper_Tab::SetTabRoleBase(this, target());
  showExpectedExp(this, target(), slots());
}

void showExpectedExp(const Panel& panel, const CFellowData* fellow, const MaterialSlots& materials) {
  // Without a fellow the panel keeps its old contents; Combine_UI::UpdateExpect switches group_exp
  // off for that case.
  if (!fellow) return;
  const auto fellows = materials.fellows();
  SetFellowExpInfo(panel, fellow);
  // The expected experience is a total, so what the fellow already has is taken off: 800 expected
  // with 500 held shows 300.
  SetCombineExpectInfo(panel, fellow, limitedInt(std::int64_t(CalculateExpectEXP(*fellow, fellows)) - fellow->m_unExp),
                       CalculateExpectBaseLevel(*fellow, fellows));
}
