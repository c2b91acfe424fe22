/*
 * Shows the player and the places of the party, and turns clicks into requests. Opening a picker
 * stores the place in m_SelectedSlot, because the picker later hands back only a fellow. The
 * requests don't touch the picture: redraw builds it anew from the player's database, one row and
 * one model for each place.
 */
#include "game/party/formation/formation_screen.h"

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/menu/back_home.h"
#include "game/party/fellow_picker.h"
#include "game/party/formation/formation_hooks.h"
#include "game/party/formation/formation_pickers.h"
#include "game/party/formation/formation_slot_tile.h"
#include "player/status_model.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/entity_renderer.h"
#include "ui/ui_mgr.h"

namespace {

// Null means an empty place, also when there is no current formation at all.
const CFormationData* placeOf(int slot) {
  const auto* const places = kv_UserDB::FellowModel().CurrentFormationInfo();
  return places ? kv_FirstWith(*places, &CFormationData::m_sSlot, slot) : nullptr;
}

bool canAddSomebody() {
  const auto& fellows = kv_UserDB::FellowModel().FellowInfos();
  return std::ranges::any_of(fellows, [](const auto& entry) { return isOutOfFormation(entry.second); });
}

}  // namespace

Formation_UI::Formation_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void Formation_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  bind("list_fellow_slot", m_ListFellowSlot);
  m_ListFellowSlot->setItemRendererClass<Formation_Slot_Tile>();
  // The controls count from 0 and the places from 1, so place 1 has fellow_entity_model_0. The
  // number of entries made here also sets how many places showSlots goes through.
  for (int i = 0; i < kv_ConstVars::FORMATION_FORMATION_SLOT_MAX; ++i) {
    bind("fellow_entity_model_" + std::to_string(i), m_EntityFellow.emplace_back());
    m_EntityFellow.back()->setVisible(false);
  }
  onClick("btn_player_info", [] { NaviHandler::INSTANCE().OnUI_PCInfo(); });
}

void Formation_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  // Places start at 1, so -1 can't be mistaken for one.
  m_SelectedSlot = -1;
  redraw();
}

void Formation_UI::redraw() {
  showPlayer();
  showSlots();
}

// --- What the player wants ---

void Formation_UI::OpenFellowInput(int slot) {
  // Stored before the picker opens, since InputFellow reads it once a fellow is confirmed.
  m_SelectedSlot = slot;
  kv_UIMgr::INST->ckey_active(UIFileCID::Formation_Input);
}

void Formation_UI::OpenFellowChange(int slot, std::uint32_t fellowUID) {
  m_SelectedSlot = slot;
  kv_UIMgr::INST->ckey_active<Formation_Change_UI>(
      UIFileCID::Formation_Change, this, [fellowUID](Formation_Change_UI& picker) {
        // Only the uid is carried into the callback; the record is looked up when the picker is
        // set up.
        picker.SetBaseFellowData(kv_UserDB::FellowModel().GetFellowData(fellowUID));
      });
}

void Formation_UI::OutputFellow(int slot) {
  if (const CFormationData* const place = placeOf(slot))
    kv_NetworkUtil::PhysicalSocket().Send(
        CPacket_REMOVE_FELLOW_FORMATION_REQ{place->m_FellowUID, place->m_sNumber, place->m_sSlot});
}

// Needs a place stored by OpenFellowInput or OpenFellowChange since the screen was last activated,
// as m_SelectedSlot goes into the request unchecked.
void Formation_UI::InputFellow(const CFellowData& fellow) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_ADD_FELLOW_FORMATION_REQ{
      fellow.m_FellowUID, kv_ConstVars::FORMATION_FORMATION_ACTIVE_INDEX, m_SelectedSlot});
}

void Formation_UI::ChangeFellow(const CFellowData& fellow) {
  // Looked up now and not at the click, so the one asked to leave is whoever stands there at this
  // moment.
  if (const CFormationData* const place = placeOf(m_SelectedSlot))
    SOCKET_FORMATION::changeFellow(*place, fellow.m_FellowUID);
  else InputFellow(fellow);  // that one has left meanwhile
}

// --- The picture ---

void Formation_UI::showPlayer() {
  qd_UIDataSettingHelper::SetPlayerInfo({this, "player_"});
  const int itsClass = kv_UserDB::UserStatusModel().ClassCID();
  qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(this, kv_DataFactory::Class().Get(itsClass));
}

void Formation_UI::showSlots() {
  // Worked out once, as the answer is the same for every row.
  const bool canAdd = canAddSomebody();
  std::vector<kv_Ref<FormationSlot>> rows;
  for (int slot = 1; slot <= std::ssize(m_EntityFellow); ++slot) {
    const CFormationData* const place = placeOf(slot);
    // A place whose fellow has no record any more is treated like an empty one and gets uid 0.
    // With fellow 7 alone in place 2 of three, the rows carry 0, 7 and 0.
    const CFellowData* const fellow = place ? kv_UserDB::FellowModel().GetFellowData(place->m_FellowUID) : nullptr;
    showModel(slot, fellow);
    rows.push_back(kv_Make<FormationSlot>(slot, fellow ? fellow->m_FellowUID : 0, canAdd));
  }
  m_ListFellowSlot->DataProvider().Set(rows);
}

void Formation_UI::showModel(int slot, const CFellowData* fellow) {
  // Place 1 uses the fields with the suffix _0 and the first renderer.
  const std::string place = std::to_string(slot - 1);
  qd_UIDataSettingHelper::SetFellowInfo({this, "fellow_", "_" + place}, fellow);
  m_EntityFellow[std::size_t(slot - 1)]->setVisible(fellow != nullptr);
}
