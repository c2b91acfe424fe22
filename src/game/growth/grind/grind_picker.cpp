/*
 * Lets the player fill the mill's slots by tapping fellows or with the automatic choice. The page
 * calls begin with its slots before it opens this picker, and opening redraws from them. Each
 * change ends in redraw, which brings the fellow list, the slot list, the total and the confirm
 * button in line with m_GrindFellowData. Confirmed gives the result to the page and closes.
 */
#include "game/growth/grind/grind_picker.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/text_l10n.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/grind/grind_tile.h"
#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/fellow_growth.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using V = kv_ConstVars;

namespace {

// Those that help others to grow are better used so.
bool isNoHelper(const CFellowData& fellow) {
  // A fellow without a table row counts as a helper here and so is left out of the automatic
  // choice.
  const auto* const row = kv_DataFactory::Fellow().Get(fellow.m_FellowCID);
  return row && row->m_eFellowSpecificType == FellowSpecificType::None;
}

// Those that the player will miss the least: of low grades, and of each grade the highest levels first.
std::vector<CFellowData> sparesInOrder() {
  std::vector<CFellowData> spares;
  for (const auto& [uid, fellow] : kv_UserDB::FellowModel().FellowInfos())
    if (isSpare(fellow) && isNoHelper(fellow)) spares.push_back(fellow);
  // Sorted from greatest to least, with the grade negated: grade 1 gives -1 and grade 3 gives -3,
  // so grade 1 comes first. Within a grade the pairs tie on that number and the greater rank comes
  // first.
  std::ranges::sort(spares, std::greater(), [](const CFellowData& fellow) {
    const FellowRank rank = rankOf(fellow);
    return std::pair(-rank.grade, rank);
  });
  return spares;
}

std::int64_t pointsOf(const CFellowData& fellow) { return grindPoints({&fellow, 1}).points; }

void tellLimit() {
  constexpr std::uint32_t LIMIT_TID = 7120856;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  kv_DialogCloser::tell("", texts.GetFormat(LIMIT_TID, V::FELLOW_POINT_MAX), texts.Get(kv_ConstTIDs::BTN_OK_02));
}

}  // namespace

// The mark function reads m_GrindFellowData, which is constructed after the base class, so the
// base must not call it from its constructor. It gives each row the slot its fellow is in, or -1.
FellowGrind_Select_UI::FellowGrind_Select_UI()
    : Party_FellowSelect_UI({.lists = isSpare,
                             .startsWith = NOTHING,
                             .mark = [this](db_FellowData& row) { row.consume = m_GrindFellowData.slotOf(row.uid); }}),
      m_GrindFellowData(V::FELLOW_GRIND_COUNT_MAX) {
  SetBackKey(BackKeyHelper::BackKeyBreakNone());
}

void FellowGrind_Select_UI::begin(const MaterialSlots& chosen, int selectedSlot) {
  m_GrindFellowData = chosen;
  m_SelectedSlot = selectedSlot;
}

void FellowGrind_Select_UI::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  bind("list_grind_fellow", m_slotList);
  m_slotList->setItemRendererClass<FellowGrind_Tile>();
  onClick("btn_auto", [this] { OnClickBtnAuto(); });
}

void FellowGrind_Select_UI::ActivedCall() {
  Party_FellowSelect_UI::ActivedCall();
  redraw();
}

void FellowGrind_Select_UI::redraw() {
  // Comes first, since the marks, the rows, the total and the button below are all drawn from what
  // is left in the slots.
  m_GrindFellowData.leaveOutPartyAndPartner();
  UpdateFellowList();
  m_slotList->DataProvider().Set(grindRows(m_GrindFellowData, true));
  qd_UIDataSettingHelper::Panel(this).text("label_fellow_point_total",
                                           std::to_string(grindPoints(m_GrindFellowData.fellows()).points));
  FindCustomId_Safety("btn_confirm").SetEnable(!m_GrindFellowData.isEmpty());
}

// --- One by one ---

void FellowGrind_Select_UI::Picked(const CFellowData& fellow) {
  const int slot = m_GrindFellowData.slotOf(fellow.m_FellowUID);
  // Putting 0 empties the slot. This case comes before the limit, so a fellow can be taken out
  // even when the points are at their maximum.
  if (slot != -1) m_GrindFellowData.put(slot, 0);
  else if (isWithinLimit(fellow)) m_GrindFellowData.put(m_SelectedSlot, fellow.m_FellowUID);
  else tellLimit();
  selectFirstEmpty();
}

void FellowGrind_Select_UI::OuputFellow(std::uint32_t uid) {
  // Comes from a tile's output button, which grindRows leaves disabled for an empty slot.
  m_GrindFellowData.put(m_GrindFellowData.slotOf(uid), 0);
  selectFirstEmpty();
}

// Whoever would give way counts too, and the bonus does not.
bool FellowGrind_Select_UI::isWithinLimit(const CFellowData& another) const {
  const std::int64_t chosen = grindPoints(m_GrindFellowData.fellows()).points;
  // Reaching the maximum exactly is allowed. With a maximum of 1000, a balance of 700 and 200
  // chosen, a fellow worth 100 fits and one worth 101 does not.
  return kv_UserDB::UserStatusModel().FellowPoint() + chosen + pointsOf(another) <= V::FELLOW_POINT_MAX;
}

void FellowGrind_Select_UI::selectFirstEmpty() {
  // With no slot free the selection stays where it is, so the next fellow tapped replaces the one
  // there.
  if (const int free = m_GrindFellowData.firstEmpty(); free != -1) m_SelectedSlot = free;
  redraw();
}

// --- All at once ---

void FellowGrind_Select_UI::OnClickBtnAuto() {
  // Starts from empty slots, so what was picked by hand is given up.
  m_GrindFellowData = MaterialSlots(V::FELLOW_GRIND_COUNT_MAX);
  std::int64_t total = kv_UserDB::UserStatusModel().FellowPoint();
  int slot = 0;
  for (const CFellowData& fellow : sparesInOrder()) {
    total += pointsOf(fellow);
    // Ends the choice instead of skipping a fellow. The grades only rise in this order, so nobody
    // after the first one above Rare could qualify. For the points it means that nobody smaller is
    // tried: with a maximum of 1000, a balance of 900 and fellows worth 60, 50 and 30, only the
    // first is taken, as 960 fits and 1010 does not.
    if (rankOf(fellow).grade > int(FellowRarityType::Rare) || total > V::FELLOW_POINT_MAX) break;
    m_GrindFellowData.put(slot++, fellow.m_FellowUID);
  }
  redraw();
}

void FellowGrind_Select_UI::Confirmed(const CFellowData*) {
  if (auto* const mill = kv_WakeScreen<FellowGrind_UI>(UIFileCID::FellowGrind))
    mill->SelectGrindFellow(m_GrindFellowData);
  close();
}
