/*
 * Lets the player pick a fellow for a breakthrough, and shows what a step would make of one. In
 * the picker, a pick fills one panel with the present form and the other with a computed next
 * form, and confirming hands the fellow to the breakthrough screen. The info popup keeps only a
 * uid and a step, from which redraw can draw it again.
 */
#include "game/growth/breakthrough/breakthrough_popups.h"

#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "game/growth/growth_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/fellow_growth.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

// --- The picker ---

Breakthrough_Target_UI::Breakthrough_Target_UI()
    : Party_FellowSelect_UI({.lists = isBelowLastPromotion, .badges = BOTH_BADGES, .mark = [](db_FellowData& row) {
                               // The same test that the breakthrough screen uses for its confirm
                               // button, so the mark and the button agree.
                               row.is_can =
                                   IsCanBreakthrough(*row.fellow(), kv_UserDB::UserStatusModel().Brem(), firstStackOf);
                             }}) {}

void Breakthrough_Target_UI::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  m_infoA.InitializedCall();
  m_infoB.InitializedCall();
}

// With the screen's own fellow, or else the first.
void Breakthrough_Target_UI::ActivedCall() {
  // Both panels go off before anything can be selected, since Picked is what turns them on.
  // Afterwards, this would hide the selection.
  for (const char* const panel : {"group_a", "group_b"}) SetEnableUI(&FindCustomId_Safety(panel), false);
  Party_FellowSelect_UI::ActivedCall();
  auto* const screen = kv_WakeScreen<Breakthrough_UI>(UIFileCID::Breakthrough);
  if (screen && screen->TargetFellow()) select(screen->TargetFellow());
}

void Breakthrough_Target_UI::Picked(const CFellowData& fellow) {
  // A computed record, not one of the player's: a fellow at promotion 2 is compared with itself at
  // 3.
  const CFellowData next = GetFellowNewAfter(fellow, GetFellowCurPromotion(&fellow) + 1);
  for (const char* const panel : {"group_a", "group_b"}) SetEnableUI(&FindCustomId_Safety(panel), true);
  m_infoA.ChangeFellowSelection(&fellow);
  m_infoB.ChangeFellowSelection(&next);
}

void Breakthrough_Target_UI::Confirmed(const CFellowData* selected) {
  // The picker stays open if the screen does not take the fellow.
  if (inputTargetFellow(UIFileCID::Breakthrough, selected)) close();
}

// --- The step ---

void Breakthrough_Info_UI::InitializedCall() {
  SetUseItemDetailView();
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  onClick("btn_close", [this] { close(); });
}

void Breakthrough_Info_UI::show(std::uint32_t uid, int step) {
  // Both values are kept even when nothing can be drawn, so that redraw can try again with them. A
  // step of -1 means that none is known.
  m_fellow = uid;
  m_step = step;
  const CFellowData* const fellow = kv_UserDB::FellowModel().GetFellowData(uid);
  if (!fellow || step == -1) return;
  SetFellowInfo(this, fellow);
  SetBreakthroughComparisonInfo({this, "breakthrough_"}, fellow, step);
}
