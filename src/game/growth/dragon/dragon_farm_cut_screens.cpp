/*
 * Plays the show after a feeding and then the result. StartCut takes the dragon's former values
 * from the farm and its new ones from playerDragon(), so the status model must have the answer
 * before it runs. The cut-in's progress moves the experience bar from the old total to the new
 * one, and its end opens the result popup. When that is finished, the farm is told to empty its
 * slots.
 */
#include "game/growth/dragon/dragon_farm_cut_screens.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/dragon_tier_fillers.h"
#include "game/growth/dragon/dragon_hooks.h"
#include "game/growth/growth_cut.h"
#include "rules/dragon_growth.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

// --- The cut-in ---

void DragonFarm_Cut_UI::StartCut(const DragonFeeding& fed) {
  m_fed = fed;
  UpdateDragonInfo();
  showCutPhase(this, true, fed.isExpectBigSuccess);
  Panel(this).picture("img_success", fed.isBigSuccess ? V::DRAGONFARMCUT_SUCCESS_GREAT : V::DRAGONFARMCUT_SUCCESS_GOOD);
  // A difference of totals since the first level, so it holds across level-ups: from 900 to 1500
  // gains 600, and half way through the bar stands at 1200.
  const double gained = double(playerDragon().total() - fed.exp);
  m_cut->start({.ms = 3500,
                .mark = "img_success",
                .effects = {V::DRAGONFARM_CUT_EFF_START, V::DRAGONFARM_CUT_EFF_OVER_01, V::DRAGONFARM_CUT_EFF_OVER_02},
                .progress = [this, gained](double progress) { UpdateCut(m_fed.exp + gained * progress); },
                .complete = [this] { showCutPhase(this, false, false); },
                .end = [this] { EndCut(); }});
}

void DragonFarm_Cut_UI::UpdateDragonInfo() {
  SetDragonInfo(this);
  SetDragonExpInfo(this);
  SetPromoteComparisonInfo(this, m_fed.level, playerDragon().level);
  // The farm may still be open underneath, and its stats must follow the new level too.
  if (auto* const farm = kv_UIMgr::INST->ckey_find(UIFileCID::DragonFarm)) SetDragonFullStatInfo(farm);
}

// At the first tier the last level stays a secret until the result.
void DragonFarm_Cut_UI::UpdateCut(double exp) {
  const DragonGrowth dragon = playerDragon();
  // The level worked out from the experience may not run ahead of the one that the dragon really
  // has.
  int level = std::min(CalculateDragonLevel(dragon.tier, std::int64_t(exp)), dragon.level);
  if (dragon.tier == 1 && level >= dragonMaxLevel(dragon.tier)) {
    // With a highest level of 10, the bar would stop full at the end of level 9: the experience is
    // cut to that level's total, which is also the bar's end.
    level = dragonMaxLevel(dragon.tier) - 1;
    exp = std::min(exp, double(dragonLevelTotal(level)));
  }
  showCutExp(this,
             {.level = level,
              .begin = double(dragonLevelTotal(level - 1)),
              .end = double(dragonLevelTotal(level)),
              .total = exp,
              .before = double(m_fed.exp)},
             kv_ConstTIDs::DRAGONFARMCUT_LV, kv_ConstTIDs::DRAGONFARMCUT_SLASH);
}

void DragonFarm_Cut_UI::EndCut() {
  kv_UIMgr::INST->ckey_active<DragonFarm_Result_UI>(UIFileCID::DragonFarm_Result, this,
                                                    [this](DragonFarm_Result_UI& result) { result.show(m_fed.level); });
}

// --- The result ---

DragonFarm_Result_UI::DragonFarm_Result_UI() : ResultPopup(V::DRAGONFARMRESULT_EFF) {}

void DragonFarm_Result_UI::show(int formerLevel) {
  SetDragonInfo(this);
  SetPromoteComparisonInfo(this, formerLevel, playerDragon().level);
}

void DragonFarm_Result_UI::Finished(bool) {
  // The farm may have been closed meanwhile; then there are no slots to empty.
  if (auto* const farm = kv_OpenScreen<DragonFarmReceiver>(UIFileCID::DragonFarm)) farm->EndPromote();
}
