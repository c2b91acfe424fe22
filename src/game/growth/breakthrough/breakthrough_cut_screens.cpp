/*
 * Plays the cut-in that follows a breakthrough and opens the detailed result on top of it.
 * StartCut draws the fellow while the player's data has the old form; at completion showPhase
 * looks up the same uid again and draws what the data holds by then. Ending the cut leads back to
 * the breakthrough screen with no fellow chosen.
 */
#include "game/growth/breakthrough/breakthrough_cut_screens.h"

#include "data/constants/const_vars.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

// --- The cut-in ---

void Breakthrough_Cut_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  onClick("btn_close", [this] { m_cut->end(); });
  onClick("btn_detail", [this] {
    kv_UIMgr::INST->ckey_active<Breakthrough_Result_UI>(
        UIFileCID::Breakthrough_Result, this, [this](Breakthrough_Result_UI& result) {
          result.SetBaseFellowData(kv_UserDB::FellowModel().GetFellowData(m_fellow));
        });
  });
}

void Breakthrough_Cut_UI::StartCut(std::uint32_t fellow) {
  m_fellow = fellow;
  showPhase(false);
  m_cut->start({.ms = 1500,
                .mark = "img_complete",
                .effects = {V::CLSUPFELLOW_EFF_FELLOWCHANGE_RADY, V::CLSUPFELLOW_EFF_FELLOWCHANGE_FINAL_01,
                            V::CLSUPFELLOW_EFF_FELLOWCHANGE_FINAL_02},
                .progress = [](double) {},
                .complete = [this] { showPhase(true); },
                .end =
                    [] {
                      auto* const screen = kv_OpenScreen<Breakthrough_UI>(UIFileCID::Breakthrough);
                      if (screen) screen->EndBreakthrough();
                    },
                .holds = false});
}

// The fellow is looked up on each call instead of being kept as a pointer, since its record is
// what changes between the two phases.
void Breakthrough_Cut_UI::showPhase(bool isComplete) {
  SetFellowInfo(this, kv_UserDB::FellowModel().GetFellowData(m_fellow));
  SetEnableUI(&FindCustomId_Safety("group_complete"), isComplete);
}

// --- The result ---

Breakthrough_Result_UI::Breakthrough_Result_UI() : ResultPopup(V::COMBINERESULT_EFF, "group_main") {}

void Breakthrough_Result_UI::InitializedCall() {
  ResultPopup::InitializedCall();
  // m_info is a member and not a base class, so it has to be initialised by hand, once the popup
  // itself is.
  m_info.InitializedCall();
}
