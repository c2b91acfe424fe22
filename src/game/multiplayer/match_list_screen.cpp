/*
 * Lists the missions that can be played together and leads from one of them through its brief to
 * the wait room. Activation fills the list anew, ViewMultiBrief opens the brief, and the brief's
 * buttons come back through onViewReady. From there the way runs through a check of the gear, a
 * check of the partner and ActivateMultiWaitRoom; a refusal at either check closes the brief.
 * m_eMode records how far the player has got, and m_PlatForm carries the matching choice across
 * the questions, which answer by callback.
 */
#include "game/multiplayer/match_list_screen.h"

#include "base/lists/collections.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "game/items/worn_items.h"
#include "game/menu/back_home.h"
#include "game/menu/hud_manager.h"
#include "game/multiplayer/match_brief_screen.h"
#include "game/multiplayer/multi_tile.h"
#include "game/multiplayer/partner_check.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/scenes/panel.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "rules/missions/mission_helper.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using Row = kv_TileMulti::Row;
using TID = kv_ConstTIDs;

namespace {

int weightOf(const Row& row) {
  if (!row.eventData) return 0;
  return row.eventData->m_bIsEmergency ? 3 : 2;
}

// The button lies below whatever has opened since.
void raiseChatButton() { HudManager::INSTANCE().ActiveHUDItem(HudItemId::CHAT); }

}  // namespace

MultiMatch_UI::MultiMatch_UI() {
  SetBackKey(kv_BackKey_BackHome::INST());
  kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::MultiReady);
}

void MultiMatch_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  Set_UILabelText("ID_title", localText(TID::MULTIMATCH_TITLE));
  bind("ID_list_mission", m_list);
  m_list->setItemRendererClass<kv_TileMulti>();
}

void MultiMatch_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  fillMissions();
  SetModal(true);
  m_PlatForm = true;
  HudManager::INSTANCE().ActiveHUD(HUDCID::Metropolis_Content);
}

void MultiMatch_UI::DeActivatingCall() {
  m_list->DataProvider().removeAll();
  // Closes whatever the list may have opened without looking at the mode, which also leaves the
  // room on the server if its screen is awake.
  onDeActiveBrief();
  onDeActiveReady();
  onDeActiveInvite();
  m_PlatForm = true;
  SetModal(false);
  kv_CoreLayerUI::DeActivatingCall();
}

void MultiMatch_UI::SetModal(bool isModal) { modeless = isModal; }

// --- The missions: first those with an event, the urgent ones before the others ---

bool MultiMatch_UI::offers(const kv_MissionExInfoType& mission) {
  const auto* const zone = kv_DataFactory::ZoneEx().Get(mission.m_cidZone);
  // The zone's presence is tested first because its type is read next; a mission without a known
  // zone is not offered.
  return zone && zone->m_eType == ZoneType::Mission && mission.m_eMultiPlay == MissionPlayType::Multi &&
         kv_MissionHelper::isUnlocked(mission);
}

void MultiMatch_UI::fillMissions() {
  std::vector<Row> rows;
  // A mission of the Schedule type gets in only through an event below. Any other offered mission
  // has a plain row here and a further one for each of its open events.
  for (const kv_MissionExInfoType& mission : kv_DataFactory::MissionEx())
    if (mission.m_Condition.m_eRepeatable_Type != MissionRepeatableType::Schedule && offers(mission))
      rows.push_back({&mission, {}});
  for (const CGameEventData* event : kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::MULTI_MISSION)) {
    const auto* const mission = kv_DataFactory::MissionEx().Get(event->m_EventCID);
    if (mission && !event->m_bIsClosed && offers(*mission)) rows.push_back({mission, *event});
  }
  // The comparison is a difference of weights: an urgent event against a plain mission gives 3 - 0
  // = 3, against another event 3 - 2 = 1, and equal weights give 0.
  qd_ArrayHelper::ShellSort(rows, [](const Row& a, const Row& b) { return weightOf(a) - weightOf(b); });
  m_list->setVerticalScrollPosition(0);
  m_list->DataProvider().Set(rows);
}

// --- The brief ---

void MultiMatch_UI::ViewMultiBrief(const kv_MissionExInfoType& mission, const CGameEventData* event) {
  // While a brief is open, a call for another mission also just closes it; it takes a second call
  // to open the other.
  if (m_eMode == E_MODE_SELECT) return closeBrief();
  kv_UIMgr::INST->ckey_active<MultiMissionBrief_UI>(
      UIFileCID::MultiMissionBrief, this,
      [&mission, event](MultiMissionBrief_UI& brief) { brief.SetMissionInfo(mission, event); });
  m_eMode = E_MODE_SELECT;
  raiseChatButton();
}

void MultiMatch_UI::closeBrief() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiMissionBrief);
  m_eMode = E_MODE_NONE;
}

void MultiMatch_UI::onDeActiveBrief() {
  // closeBrief alone serves the way on to the wait room; a player who returns to the list also
  // needs its HUD back.
  closeBrief();
  backToList();
}

// --- Into the wait room ---

void MultiMatch_UI::onViewReady(const kv_MissionExInfoType& mission, int waitMode, bool platform) {
  // Stored before any question, since the callbacks carry only the mission and the wait mode, and
  // ActivateMultiWaitRoom reads this at the end. They hold the mission by reference, so it must
  // still exist when the answer comes.
  m_PlatForm = platform;
  if (!wearsBluntItem(ItemCategoryType::Equipment)) return checkPartner(mission, waitMode);
  kv_DialogCloser::ask(localText(TID::WORLDMAP_SHARPNESS_ALERT), localText(TID::BTN_OK),
                       {this, [this, &mission, waitMode] { checkPartner(mission, waitMode); }},
                       localText(TID::BTN_CANCEL), {this, [this] { closeBrief(); }});
}

void MultiMatch_UI::checkPartner(const kv_MissionExInfoType& mission, int waitMode) {
  enterWithPartner({this, [this, &mission, waitMode] { ActivateMultiWaitRoom(mission, waitMode); }},
                   {this, [this] { closeBrief(); }});
}

void MultiMatch_UI::ActivateMultiWaitRoom(const kv_MissionExInfoType& mission, int waitMode) {
  // Has to come before the mode is set below: closeBrief resets it to E_MODE_NONE and would wipe
  // out E_MODE_READY.
  closeBrief();
  kv_UIMgr::INST->ckey_active<Multi_WaitRoom_UI>(
      UIFileCID::MultiReady, this,
      [this, &mission, waitMode](Multi_WaitRoom_UI& room) { room.SetMissionInfo(mission, waitMode, m_PlatForm); });
  m_eMode = E_MODE_READY;
  raiseChatButton();
}

// --- Back from it ---

void MultiMatch_UI::leaveRoom() {
  // The server's room is left first, while its screen is still active, and only then is the screen
  // taken down.
  if (auto* const room = kv_AwakeScreen<Multi_WaitRoom_UI>(UIFileCID::MultiReady)) room->leaveServerRoom();
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiReady);
  m_eMode = E_MODE_NONE;
}

void MultiMatch_UI::onDeActiveReady() {
  leaveRoom();
  backToList();
}

void MultiMatch_UI::onDeActiveTimeOut() {
  leaveRoom();
  kv_DialogCloser::tell("", localText(TID::MULTIREADY_TIMEOVER), localText(TID::BTN_OK));
}

void MultiMatch_UI::onDeActiveInvite() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiFriend);
  m_eMode = E_MODE_NONE;
}

// A guest's room also ends here after an error, over a place that has a HUD of its own.
void MultiMatch_UI::backToList() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::MultiMatch))
    HudManager::INSTANCE().ActiveHUD(HUDCID::Metropolis_Content);
}
