/*
 * Takes the player from one place to another: a step runs behind the loading screen, the old place
 * is cleared away before the next is built, and the guild's marks are brought up to date once a
 * town stands.
 */
#include "game/town/place_change.h"

#include "engine/core_engine.h"
#include "game/guild/guild_manager.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

void changePlace(kv_Call<> step, int missionCid) {
  // Emptied before the step runs, so that a way out begun by the step itself is kept.
  kv_MissionHelper::wayOut().clear();
  const auto takeStep = [step = std::move(step)] {
    // Asked when the step is due, not when it is queued: the connection may be lost in between.
    const bool isCutOff = kv_UIMgr::_existApplicationExit() || Step_RestoreDisconnecting::DoingRestoreDisconnecting();
    isCutOff ? qd_LoadingBarHelper::EndLoading() : step();
  };
  qd_LoadingBarHelper::StartLoading(takeStep, nullptr, missionCid);
}

void leavePlace() {
  kv_EngineINST->LeaveRunning();
  kv_EngineINST->DestoryResourceAll();
  NaviManager::INSTANCE().Restore();
  HudManager::Restore();
  kv_NetworkUtil::SwitchRealServer();
}

void showGuildNews() {
  for (const int id : {HudItemId::GUILD, HudItemId::GUILD_INVITATION})
    if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(id)) item->Update();
  qd_GuildManager::UpdateNewMemberNoti();
  qd_GuildManager::tellExpulsion();
}
