/*
 * Puts a popup with two choices over the ended mission: play it again for its energy cost, or go
 * home. OnEntering builds the popup and wires its buttons and the back key to playAgain and
 * goHome, which both do nothing while a loading screen is up. UpdateAPLabel can be called again at
 * any time to show the current energy.
 */
#include "game/results/step_mission_retry.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/town/place_change.h"
#include "game/town/town_departures.h"
#include "game/worldmap/mission_dialogs.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/missions/mission_helper.h"
#include "ui/screens/owned_screen.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

bool Step_MissionRetry::OnEntering() {
  const auto* const mission = kv_DataFactory::MissionEx().Get(m_missionCID);
  // The row is checked before the popup is made, so wherever m_popup exists the mission's row does
  // too.
  if (!mission || !MissionEndLayer::OnEntering()) return false;
  m_popup = kv_UIMgr::INST->CreateUI_Immediately(kv_ConstVars::MISSIONRESULT_RETRY_UI_RES, nullptr, UILayerGroup::TOP);
  m_popup->modeless = false;
  m_popup->Set_UILabelText("label_mission", kv_TextL10N::INST().Get(mission->m_Desc.m_nName_TID));
  m_popup->Set_UILabelText("label_cost", std::to_string(mission->m_Condition.m_nEntering_Ap));
  UpdateAPLabel();

  m_popup->onClick("btn_again", [this] { playAgain(); });
  m_popup->onClick("btn_home", [this] { goHome(); });
  // During the prologue there is no home to go to: the button is disabled, and the back key plays
  // again instead.
  const bool hasHome = !Step_Prologue::IsOnPrologue();
  qd_UIDataSettingHelper::Panel(m_popup.get()).enable("btn_home", hasHome);
  m_popup->SetBackKey(
      BackKeyHelper::BackKeyBreakFunction({this, [this, hasHome] { hasHome ? goHome() : playAgain(); }}));
  if (!hasHome) {
    kv_CoreControl &again = m_popup->FindCustomId_Safety("btn_again"), &home = m_popup->FindCustomId_Safety("btn_home");
    // With the buttons at 100 and 300, the remaining one moves to 200.
    again.MoveTo((again.local_x() + home.local_x()) / 2, again.local_y());  // alone, it stands in the middle
  }
  // Without a popup there would be no button to leave by, so the layer asks for home itself.
  if (!kv_UIMgr::INST->Active(m_popup->GetID())) goHome();  // its document is missing
  return true;
}

void Step_MissionRetry::OnLeaving() {
  kv_DestroyOwned(m_popup);
  MissionEndLayer::OnLeaving();
}

void Step_MissionRetry::UpdateAPLabel() {
  if (!m_popup) return;
  const int energy = kv_UserDB::UserStatusModel().Energy();
  const auto* const mission = kv_DataFactory::MissionEx().Get(m_missionCID);
  auto& label = m_popup->FindCustomId_Safety<kv_TextLabel>("label_ap");
  // The row needs no check here, as OnEntering found it. At a cost of 10, an energy of 9 takes
  // COLOR2 and 10 takes COLOR1.
  const std::uint32_t color = energy < mission->m_Condition.m_nEntering_Ap
                                  ? kv_ConstVars::MISSIONRESULT_RETRY_UI_AP_COLOR2
                                  : kv_ConstVars::MISSIONRESULT_RETRY_UI_AP_COLOR1;
  // The mask keeps the lower 24 bits, so 0xFF336699 becomes 0x336699.
  label.DefaultFormat().color = color & 0xFFFFFF;  // those have an alpha
  label.setText(std::to_string(energy));
}

// The loading screen comes with the first choice. Should it clear over this layer, since the connection was lost or the
// server has refused, the player may choose again.
void Step_MissionRetry::playAgain() {
  // Stops a second press during loading, and a start without enough energy, before the mission is
  // noted as the previous one.
  if (qd_LoadingBarHelper::NowLoading() || !kv_MissionHelper::CheckAPLack(m_missionCID)) return;
  kv_MissionHelper::SetPrevClearMission(m_missionCID);
  departForMission(m_missionCID, {kv_MissionHelper::offerRecharge, kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_BREM,
                                  kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_CONDITION});
}

void Step_MissionRetry::goHome() {
  if (!qd_LoadingBarHelper::NowLoading()) changePlace(kv_MissionHelper::Send_GotoHometown);
}
