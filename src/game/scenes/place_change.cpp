/*
 * Leaves the running scene before its resources are destroyed, then restores the navigation and
 * the HUD.
 */
#include "game/scenes/place_change.h"

#include "engine/core_engine.h"
#include "game/scenes/hud/hud_manager.h"
#include "game/scenes/navigation/navi_manager.h"

void leavePlace() {
  kv_EngineINST->LeaveRunning();
  kv_EngineINST->DestoryResourceAll();
  NaviManager::INSTANCE().Restore();
  HudManager::INSTANCE().Restore();
}
