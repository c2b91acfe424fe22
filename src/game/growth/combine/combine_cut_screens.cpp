/*
 * Shows how a combination went: a bar that runs from the old experience to the new, then a result
 * popup. Both screens work from one Combination, which holds the fellow's uid and its experience
 * before; the present values are read from the fellow model, so the player's data must have the
 * outcome already when StartCut is called. The cut's end opens the result, and the choice made
 * there leads back to the combine screen, to go on or to finish.
 */
#include "game/growth/combine/combine_cut_screens.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/tables/characters/fellow_rows.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/combine/combine_screen.h"
#include "game/growth/growth_cut.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "rules/fellow_growth.h"
#include "rules/stats/experience.h"
#include "sound/sound_manager.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

const CFellowData* fellowOf(const Combination& made) { return kv_UserDB::FellowModel().GetFellowData(made.fellow); }

int levelAt(const CFellowData& fellow, double exp) { return CalculateBaseLevel(fellow, limitedInt(std::int64_t(exp))); }

// Gives the level before.
int showFellow(kv_CoreLayerUI* screen, const Combination& made) {
  const CFellowData* const fellow = fellowOf(made);
  // Without the fellow nothing is drawn, and 0 is given as its level.
  if (!fellow) return 0;
  const int levelBefore = levelAt(*fellow, made.expBefore);
  SetFellowInfo(screen, fellow);
  SetCombineComparisonInfo(screen, fellow, levelBefore, fellow->m_sLevel);
  return levelBefore;
}

}  // namespace

// --- The cut-in ---

void Combine_Cut_UI::InitializedCall() {
  SetUseItemDetailView();
  onClick("btn_skip", [this] { OnClickBtnSkip(); });
}

void Combine_Cut_UI::StartCut(const Combination& made) {
  m_made = made;
  showFellow(this, made);
  showCutPhase(this, true, made.isExpectBigSuccess);
  Panel(this).picture("img_success", made.isBigSuccess ? V::COMBINECUT_SUCCESS_GREAT : V::COMBINECUT_SUCCESS_GOOD);
  const CFellowData* const fellow = fellowOf(made);
  // With 1000 before and 1600 now, 600 is gained, and half the progress puts the bar at 1300. The
  // callback below reads m_made and not the parameter, since it runs after this call has returned.
  const double gained = fellow ? double(fellow->m_unExp) - made.expBefore : 0;
  m_cut->start({.ms = 1500,
                .mark = "img_success",
                .effects = {V::COMBINECUT_EFF_STARTCUT, V::COMBINECUT_EFF_OVERCUT_01, V::COMBINECUT_EFF_OVERCUT_02},
                .progress = [this, gained](double progress) { UpdateCut(m_made.expBefore + gained * progress); },
                .complete = [this] { showCutPhase(this, false, false); },
                .end = [this] { EndCut(); }});
}

void Combine_Cut_UI::UpdateCut(double exp) {
  const CFellowData* const fellow = fellowOf(m_made);
  const auto* const row = fellowRow(fellow);
  if (!row) return;
  // The level follows from the running total, and the bar's ends follow from the level: at level 5
  // it goes from fellowTotal for 4 to fellowTotal for 5. So the bar starts anew at each level on
  // the way.
  const int level = levelAt(*fellow, exp);
  showCutExp(this,
             {.level = level,
              .begin = double(qd_CharStatsHelper::fellowTotal(*row, level - 1)),
              .end = double(qd_CharStatsHelper::fellowTotal(*row, level)),
              .total = exp,
              .before = double(m_made.expBefore)},
             kv_ConstTIDs::COMBINECUT_BASELVEL, kv_ConstTIDs::COMBINECUT_EXP);
}

void Combine_Cut_UI::OnClickBtnSkip() {
  m_cut->skip();
  fadeSound();
}

// That of the filling bar ends with it.
void Combine_Cut_UI::fadeSound() {
  constexpr int SOUND = 196707;
  constexpr double FADE_SECONDS = 0.5;
  if (auto* const sounds = kv_SoundManager::INST)
    sounds->SetFade(sounds->GetActiveIdBySoundCID(SOUND), 0, FADE_SECONDS);
}

void Combine_Cut_UI::EndCut() {
  // Done here too, since the cut can reach its end without the skip button.
  fadeSound();
  kv_UIMgr::INST->ckey_active<Combine_Result_UI>(UIFileCID::Combine_Result, this,
                                                 [this](Combine_Result_UI& result) { result.show(m_made); });
}

// --- The result ---

Combine_Result_UI::Combine_Result_UI() : ResultPopup(0) {}

void Combine_Result_UI::show(const Combination& made) {
  const CFellowData* const fellow = fellowOf(made);
  const int levelBefore = showFellow(this, made);
  // A rise from 4 to 6 counts; 1 to 3 does not, nor does staying at 4.
  m_hasRisen = fellow && levelBefore > 1 && levelBefore < fellow->m_sLevel;  // a beginner's first step is no feat
  // Going on makes sense only while the fellow can still gain base levels, so at the limit the
  // button is off.
  if (fellow) FindCustomId_Safety("btn_continue").SetEnable(isBelowBaseLevelLimit(*fellow));
}

void Combine_Result_UI::ActivedCall() {
  ResultPopup::ActivedCall();
  // show() runs before the popup is active, so it only notes the rise and the effect is played
  // here.
  if (m_hasRisen) playEffect(V::COMBINERESULT_EFF);
}

void Combine_Result_UI::Finished(bool continues) {
  auto* const screen = kv_OpenScreen<Combine_UI>(UIFileCID::Combine);
  if (screen) continues ? screen->ContinueCombine() : screen->EndCombine();
}
