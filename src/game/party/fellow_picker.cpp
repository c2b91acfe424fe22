/*
 * Lists the player's fellows for a popup, sorts them and keeps track of the selected one. Each
 * change goes through UpdateFellowList(), which rebuilds the rows from the model by the picker's
 * rules, sorts them and hands them to the list control. The selection is kept as a uid, with 0 for
 * nobody, so it outlives the rows and is looked up afresh when needed. Party_FellowChange_UI adds
 * a second uid for the fellow to be replaced and shows both side by side.
 */
#include "game/party/fellow_picker.h"

#include <algorithm>
#include <array>

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/text_l10n.h"
#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/screens/screen_helper.h"

namespace {

using Picker = Party_FellowSelect_UI;

// Must follow the order of SortType, which is its index. It holds addresses, so the text id itself
// is read when the label is set.
constexpr std::array<const std::uint32_t*, Picker::E_SORT_TYPE_COUNT> SORT_TEXTS{
    &kv_ConstTIDs::PARTYFELLOWSELECT_SORT_GRADE, &kv_ConstTIDs::PARTYFELLOWSELECT_SORT_BASELVEL,
    &kv_ConstTIDs::PARTYFELLOWSELECT_SORT_CLASS, &kv_ConstTIDs::PARTYFELLOWSELECT_SORT_ELEMENT,
    &kv_ConstTIDs::PARTYFELLOWSELECT_SORT_CLSLEVEL};

// What a row is sorted by: the chosen key, then all others.
using Keys = std::pair<int, FellowRank>;

// The chosen value leads and the whole rank breaks ties. Sorted by level, two fellows of level 40
// are ordered by grade, then by the rest of the rank down to the uid, so two different fellows
// never tie. A row without a fellow gets keys of zero.
Keys keysOf(const db_FellowData& row, int sortType) {
  const CFellowData* const fellow = row.fellow();
  if (!fellow) return {};
  const FellowRank rank = rankOf(*fellow);
  const std::array chosen{rank.grade, rank.level, rank.classCid, rank.element, rank.classLevel};  // by SortType
  return {chosen[std::size_t(sortType)], rank};
}

}  // namespace

bool isInFormation(const CFellowData& fellow) {
  return kv_UserDB::FellowModel().GetCurrentFormationFellow(fellow.m_FellowUID) != nullptr;
}

bool isOutOfFormation(const CFellowData& fellow) { return !isInFormation(fellow); }

// Without partner data nobody is the partner, so isSpare() then depends on the formation alone.
bool isPartner(const CFellowData& fellow) {
  const CPartnerData* const partner = kv_UserDB::FellowModel().GetPartnerData();
  return partner && partner->m_PartnerData.m_FellowUID == fellow.m_FellowUID;
}

bool isSpare(const CFellowData& fellow) { return isOutOfFormation(fellow) && !isPartner(fellow); }

// A fellow or class without a table row counts as 0 in the value taken from there, and so still
// has a place in the order.
FellowRank rankOf(const CFellowData& fellow) {
  const auto* const kind = kv_DataFactory::Fellow().Get(fellow.m_FellowCID);
  const auto* const itsClass = kv_DataFactory::Class().Get(fellow.m_ClassCID);
  return {.grade = kind ? int(kind->m_eFellow_Rarity) : 0,
          .level = fellow.m_sLevel,
          .element = itsClass ? int(itsClass->m_Class_Battle.m_eClass_Elemental_Type) : 0,
          .classCid = fellow.m_ClassCID,
          .classLevel = fellow.m_sClassLevel,
          .uid = fellow.m_FellowUID};
}

Party_FellowSelect_UI::Party_FellowSelect_UI(Rules rules) : m_rules(std::move(rules)) {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void Party_FellowSelect_UI::dispose() {
  // Emptied before the base is disposed of; the list control was given this same collection by
  // reference.
  m_dbFellow->items.clear();
  Popup_UI::dispose();
}

void Party_FellowSelect_UI::InitializedCall() {
  SetUseItemDetailView();
  bind("list_fellow", m_ListFellow);
  bind("btn_sort", m_BtnSort);
  m_BtnSort->countsEachTap = true;
  // Layouts may lack these two buttons, so their members can stay null and every use has to check.
  bindOptional("btn_close", m_BtnClose);
  bindOptional("btn_confirm", m_BtnConfirm);
  m_ListFellow->setItemRendererClass<Party_Fellow_Tile>();
  m_ListFellow->DataProvider().SetReference(m_dbFellow);
  on("list_fellow", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { OnChangeSelectionList(); });
  onClick("btn_sort", [this] { OnClickBtnSort(); });
  if (m_BtnClose) onClick("btn_close", [this] { OnClickBtnClose(); });
  if (m_BtnConfirm) onClick("btn_confirm", [this] { Confirmed(GetSelectedFellow()); });
}

void Party_FellowSelect_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // Forgets the last opening's choice before the rows are built, so that none is marked. A picker
  // that starts with NOTHING stays like this until a tap.
  m_selectedUid = 0;
  UpdateFellowList();
  if (m_rules.startsWith == FIRST) InitSelection();
}

void Party_FellowSelect_UI::DeActivatingCall() {
  Popup_UI::DeActivatingCall();
  m_selectedUid = 0;
}

// --- The selection ---

const CFellowData* Party_FellowSelect_UI::GetSelectedFellow() const {
  return m_selectedUid != 0 ? kv_UserDB::FellowModel().GetFellowData(m_selectedUid) : nullptr;
}

// The uid is set before the rebuild, because the rows compare themselves with it to get their
// mark. Picked() comes last and finds the list up to date. Null clears the selection without a
// call.
void Party_FellowSelect_UI::select(const CFellowData* fellow) {
  m_selectedUid = fellow ? fellow->m_FellowUID : 0;
  UpdateFellowList();
  if (fellow) Picked(*fellow);
}

void Party_FellowSelect_UI::InitSelection() {
  if (!m_dbFellow->items.empty()) select(m_dbFellow->items.front()->fellow());
}

void Picker::redraw() {
  UpdateFellowList();
  if (m_rules.startsWith == NOTHING) return;
  const auto uidOf = [](const auto& row) { return row->uid; };
  // Looks among the rows and not in the model, since a fellow may still exist but no longer pass
  // the picker's rule. If the selected one has dropped out, the first row takes over; with an
  // empty list the selection stays at 0 and Picked() isn't called.
  if (std::ranges::count(m_dbFellow->items, m_selectedUid, uidOf) > 0) return Picked(*GetSelectedFellow());
  m_selectedUid = 0;
  InitSelection();
}

// The event comes late: the list may have other rows by then, and no selection.
void Party_FellowSelect_UI::OnChangeSelectionList() {
  const auto* const row = m_ListFellow->DataProvider().getItemAt<db_FellowData>(m_ListFellow->selectedIndex());
  if (const CFellowData* const tapped = row ? row->fellow() : nullptr) select(tapped);
}

// --- The rows ---

void Party_FellowSelect_UI::OnClickBtnSort() {
  // Wraps around after the last type: (4 + 1) % 5 = 0 goes from class level back to grade. The
  // value is static, so all pickers share it.
  ms_SortType = (ms_SortType + 1) % E_SORT_TYPE_COUNT;
  UpdateFellowList();
}

// Sorting has to follow the rebuild, which leaves the rows in the model's order. Neither step
// changes the selected uid.
void Party_FellowSelect_UI::UpdateFellowList() {
  UpdateFellowListCall();
  SortFellowList();
  m_ListFellow->DataProvider().SetReference(m_dbFellow);
  qd_UIDataSettingHelper::Panel(this).show("label_nobody", m_dbFellow->items.empty());
}

void Party_FellowSelect_UI::UpdateFellowListCall() {
  m_dbFellow->items.clear();
  for (const auto& [uid, fellow] : kv_UserDB::FellowModel().FellowInfos()) {
    if (m_rules.lists && !m_rules.lists(fellow)) continue;
    const auto row = kv_Make<db_FellowData>(fellow);
    row->selected = uid == m_selectedUid;
    // The badges are bits: FORMATION is 1, PARTNER is 2 and BOTH_BADGES is 3, so 3 & 2 is not zero
    // and shows the partner. Without its bit the lookup is skipped.
    row->formation = (m_rules.badges & FORMATION) && isInFormation(fellow);
    row->partner = (m_rules.badges & PARTNER) && isPartner(fellow);
    // Runs after the row's own flags are set, so a rule can read or override them.
    if (m_rules.mark) m_rules.mark(*row);
    m_dbFellow->items.push_back(row);
  }
}

// Computes the keys once per row instead of at each comparison. Only the keys are compared,
// highest first, and the rows are then written back over the same number of items.
void Party_FellowSelect_UI::SortFellowList() {
  std::vector<std::pair<Keys, kv_Ref<db_FellowData>>> sorted;
  sorted.reserve(m_dbFellow->items.size());
  for (const auto& row : m_dbFellow->items) sorted.emplace_back(keysOf(*row, ms_SortType), row);
  std::ranges::sort(sorted, std::greater(), &decltype(sorted)::value_type::first);
  std::ranges::transform(sorted, m_dbFellow->items.begin(), &decltype(sorted)::value_type::second);
  qd_UIHelper::SetTextAll(*m_BtnSort, kv_TextL10N::INST().Get(*SORT_TEXTS[std::size_t(ms_SortType)]));
}

void FellowInfoPicker::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  m_info.InitializedCall();
}

// --- One in the place of another ---

Party_FellowChange_UI::Party_FellowChange_UI(Rules rules)
    : Party_FellowSelect_UI({std::move(rules.lists), rules.badges, NOTHING, std::move(rules.mark)}) {}

// Only the uid is kept, as the fellow's data may be replaced while the popup is open.
void Party_FellowChange_UI::SetBaseFellowData(const CFellowData* replaced) {
  m_replacedUid = replaced ? replaced->m_FellowUID : 0;
  showReplaced();
}

void Party_FellowChange_UI::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  m_infoA.InitializedCall();
  m_infoB.InitializedCall();
}

void Party_FellowChange_UI::ActivedCall() {
  Party_FellowSelect_UI::ActivedCall();
  // The base selects nobody here, as the constructor passes NOTHING, so the candidate's side
  // starts out empty and the confirm button off.
  showCandidate(false);
}

void Party_FellowChange_UI::DeActivatingCall() {
  Party_FellowSelect_UI::DeActivatingCall();
  // Cleared on closing, not on opening, because SetBaseFellowData() has already run when
  // ActivedCall() comes.
  m_replacedUid = 0;
}

void Party_FellowChange_UI::redraw() {
  // With NOTHING the base only rebuilds the list and returns, so both sides are refreshed here. A
  // candidate who is gone from the model gives null and empties that side.
  Party_FellowSelect_UI::redraw();
  showReplaced();
  if (const CFellowData* const candidate = GetSelectedFellow()) Picked(*candidate);
  else showCandidate(false);
}

void Party_FellowChange_UI::Picked(const CFellowData& fellow) {
  showCandidate(true);
  // The second argument is the fellow to compare with; it is looked up at each call, so the
  // comparison uses current data.
  m_infoB.ChangeFellowSelection(&fellow, replaced());
}

const CFellowData* Party_FellowChange_UI::replaced() const {
  return kv_UserDB::FellowModel().GetFellowData(m_replacedUid);
}

void Party_FellowChange_UI::showReplaced() {
  qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety("group_a"), replaced());
  m_infoA.ChangeFellowSelection(replaced());
}

// Exactly one of the two groups is enabled at a time, and confirming is possible only with a
// candidate.
void Party_FellowChange_UI::showCandidate(bool isThere) {
  qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety("group_unselected"), !isThere);
  qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety("group_b"), isThere);
  if (m_BtnConfirm) m_BtnConfirm->SetEnable(isThere);
}
