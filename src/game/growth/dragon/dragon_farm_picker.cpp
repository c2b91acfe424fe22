/*
 * Chooses the fellows that are fed to the dragon, with isDragonFood deciding who is listed. After
 * a change of the slots it forecasts the experience and level they would bring.
 */
#include "game/growth/dragon/dragon_farm_picker.h"

#include "data/constants/const_vars.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/dragon_tier_fillers.h"
#include "rules/dragon_growth.h"

DragonFarm_Consume_UI::DragonFarm_Consume_UI()
    : SlotPicker({.screen = UIFileCID::DragonFarm,
                  .tabs = kv_ConstVars::DRAGONFARM_CONSUME_FELLOW_MAX,
                  .info = {"group_fellow_info"},
                  .lists = isDragonFood,
                  .numbersTabs = true}) {}

void DragonFarm_Consume_UI::SlotsChanged() {
  using namespace qd_UIDataSettingHelper;
  const int addExp = CalculateExpectDragonEXP(slots().fellows());
  // The dragon's own controls carry the prefix "dragon_" here; those of the forecast have none.
  SetDragonInfo({this, "dragon_"});
  SetDragonExpInfo(this, addExp);
  SetPromoteExpectInfo(this, addExp);
}
