#include "data/enums/screen_ids.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/quests/interaction_manager.h"
#include "game/town/game_events.h"
#include "game/town/level_up_screen.h"
#include "game/town/place_change.h"
#include "game/town/step_hometown.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

// What the home town hears of the player's data and of the menu.

namespace {

constexpr int CRAFT_BUILDINGS[] = {3, 4};

HudItem* buildingsButton() { return HudManager::INSTANCE().GetHUDItem(HudItemId::BUILDINGS); }

bool hasNewRecipe(int building) {
  return qd_NotiArchive::GetNewNoti(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, building);
}

}  // namespace

// --- The town's level ---

void Step_Hometown::FUNC_HomeTownLevelUp() {
  if (auto* const open = kv_OpenScreen<HomeTownLevelUpUI>(UIFileCID::HomeTownLevelUp)) open->showLevel();
  kv_UIMgr::INST->ckey_active(UIFileCID::HomeTownLevelUp);
  HudItem* const buildings = buildingsButton();
  if (buildings && buildings->HUDItemUI()) buildings->setAlarm(std::ranges::any_of(CRAFT_BUILDINGS, hasNewRecipe));
}

void Step_Hometown::onLevelUp() {
  if (m_isLoaded) FUNC_HomeTownLevelUp();
  else ReserveOnEntered(FUNC_HomeTownLevelUp);
}

// --- Missions, visitors, the guild ---

void Step_Hometown::followPlayer() {
  const unsigned data = kv_UserDB::changes();
  if (!m_isPlaced || data == 0 || std::exchange(m_playerData, data) == data) return;
  // First: while a mission is urgent there is no alarm. A mark that the player has put out comes back with new events.
  const unsigned events = kv_UserDB::changes(kv_UserDB::GameEventModel);
  if (std::exchange(m_gameEvents, events) != events) GameEventHelper::Refresh_GameEventNpc();
  else InteractionMgr::INST().BindInteraction();
  _RefreshMissionNew();
  UpdateNotifyGuild();
}

void Step_Hometown::_RefreshMissionNew() { Worldmap_UI::refreshAlarm(); }
void Step_Hometown::UpdateNotifyGuild() { showGuildNews(); }

// --- The HUD's button of the buildings shows the alarm of their bar ---

void Step_Hometown::SetNotiChangeEvent(bool add) {
  NaviNode* const bar = NaviManager::INSTANCE().GetNode(NaviNodeId::BUILDINGS_BAR);
  if (!bar) return;
  if (add) bar->addEventListener<&Step_Hometown::OnChangeNoti>(kv_EventType_Navigation::CHANGE_ALARM, this);
  else bar->removeEventListener<&Step_Hometown::OnChangeNoti>(kv_EventType_Navigation::CHANGE_ALARM, this);
  if (add) OnChangeNoti();  // the button still has the alarm of its last town
}

void Step_Hometown::OnChangeNoti() {
  const NaviNode* const bar = NaviManager::INSTANCE().GetNode(NaviNodeId::BUILDINGS_BAR);
  HudItem* const button = buildingsButton();
  if (bar && button) button->setAlarm(bar->Alarm());
}
