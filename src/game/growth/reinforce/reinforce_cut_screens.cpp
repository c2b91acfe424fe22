/*
 * Plays the show after a successful reinforcement and then tells what it has brought. Reinforce_UI
 * hands a Reinforcement to StartCut, which keeps it in m_made while the gauge and the picture run;
 * EndCut passes it on to the result screen. The player's choice there leads back to Reinforce_UI,
 * with the same fellow or with none. Both screens look the fellow up by uid, so they show its
 * record as it is by then.
 */
#include "game/growth/reinforce/reinforce_cut_screens.h"

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/player_lookups.h"
#include "game/growth/growth_cut.h"
#include "game/growth/reinforce/reinforce_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "rules/fellow_growth.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// -1 and None both mean that there was no bonus; any other number is a great success, even one
// that names no stat.
bool isGreatSuccess(int bonusStat) { return bonusStat != -1 && bonusStat != FellowBonusStatsType::None; }

void showFellow(kv_CoreLayerUI* screen, const CFellowData* fellow) {
  SetFellowInfo(screen, fellow);
  SetReinforceComparisonInfo(screen, fellow, true);
}

}  // namespace

// --- The cut-in ---

void Reinforce_Cut_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // Without an effect manager nothing is registered, and the cut-in goes on.
  if (!kv_EffectMgr::INST) return;
  for (const int key : {V::REINFORCE_CUT_START, V::REINFORCE_CUT_OVER_01, V::REINFORCE_CUT_OVER_02})
    kv_EffectMgr::INST->RegistFromKey(key);
}

void Reinforce_Cut_UI::StartCut(const Reinforcement& made) {
  // Must come first: showPhase reads the expectation from m_made, and EndCut sends it on after
  // this call has returned.
  m_made = made;
  showFellow(this, kv_UserDB::FellowModel().GetFellowData(made.fellow));
  showPhase(true);
  Panel(this).picture("img_success", isGreatSuccess(made.bonusStat) ? V::REINFORCECUT_RES_SUCCESS_GREAT
                                                                    : V::REINFORCECUT_RES_SUCCESS_NORMAL);
  // The picture is chosen by now, and the gauge is on. From here the handlers lead: progress moves
  // the gauge, complete takes it away through showPhase(false), and end opens the result.
  m_cut->start({.ms = 1500,
                .mark = "img_success",
                .effects = {6103, 6104, 6105},  // whatever the constants name
                .progress = [this](double progress) { showCutProgress(this, progress); },
                .complete = [this] { showPhase(false); },
                .end = [this] { EndCut(); }});
}

void Reinforce_Cut_UI::showPhase(bool isRunning) {
  Panel(this).enable("group_progress", isRunning);
  showCutPhase(this, isRunning, m_made.isExpectBigSuccess);
}

void Reinforce_Cut_UI::EndCut() {
  kv_UIMgr::INST->ckey_active<Reinforce_Result_UI>(UIFileCID::Reinforce_Result, this,
                                                   [this](Reinforce_Result_UI& result) { result.show(m_made); });
}

// --- The result ---

Reinforce_Result_UI::Reinforce_Result_UI() : ResultPopup(V::REINFORCERESULT_EFF) {}

void Reinforce_Result_UI::show(const Reinforcement& made) {
  const CFellowData* const fellow = kv_UserDB::FellowModel().GetFellowData(made.fellow);
  // If the player has the fellow no more, the screen is left without its numbers.
  if (!fellow) return;
  SetFellowFullStatInfo(this, fellow);
  showFellow(this, fellow);
  UpdateBonusStatInfo(*fellow, made.bonusStat);
  // Judged by the record as it is after the gain, so a fellow that has just reached the limit
  // cannot go on.
  FindCustomId_Safety("btn_continue").SetEnable(isBelowClassLevelLimit(*fellow));
}

// In the place of all that it has won so far, only what the last bonus has brought.
void Reinforce_Result_UI::UpdateBonusStatInfo(CFellowData fellow, int bonusStat) {
  // The comparisons give 1 or 0: a bonus in HP sets the three fields to 1, 0, 0, and a bonus that
  // is none of the three sets them all to 0. The fellow came in by value, so the player's own
  // record keeps its totals.
  fellow.m_sBonusStatsHP = bonusStat == FellowBonusStatsType::HP;
  fellow.m_sBonusStatsATK = bonusStat == FellowBonusStatsType::ATK;
  fellow.m_sBonusStatsDEF = bonusStat == FellowBonusStatsType::DEF;
  const auto stats = fellowStats(&fellow);
  if (!stats) return;
  for (const ShownStat& stat : shownStats)
    if (stat.reinforce) {
      const double won = (*stats)[*stat.reinforce];
      // A stat that has won nothing has its label hidden, so at most the stat of the last bonus is
      // seen.
      Panel(this).text(stat.id("label_itembonus_"), stat.bonusText(won), won > 0);
    }
}

// Going on sets the same target again, ending sets none. If the page cannot be had, nothing is
// done.
void Reinforce_Result_UI::Finished(bool continues) {
  auto* const screen = kv_OpenScreen<Reinforce_UI>(UIFileCID::Reinforce);
  if (screen) continues ? screen->ContinueReinforce() : screen->EndReinforce();
}
