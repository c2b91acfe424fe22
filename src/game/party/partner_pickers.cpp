/*
 * Runs the two partner pickers. Both tell the server of the start when they are activated; a
 * confirmed fellow goes through choose to the main screen and then to the server, while the close
 * button sends a cancel.
 */
#include "game/party/partner_pickers.h"

#include "data/enums/screen_ids.h"
#include "game/party/partner_screen.h"
#include "ui/ui_mgr.h"

namespace {

// False when there is nobody to choose, or nobody to tell.
bool choose(const CFellowData* fellow) {
  auto* const screen = kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  if (!screen || !fellow) return false;
  const std::uint32_t uid = fellow->m_FellowUID;
  screen->SetSelectedFellow(*fellow);
  FellowSwitch_Main_UI::SendPartnerChangeComplete(uid);
  return true;
}

}  // namespace

void FellowSwitch_Select_UI::ActivedCall() {
  FellowInfoPicker::ActivedCall();
  FellowSwitch_Main_UI::SendPartnerChangeStart();
}

void FellowSwitch_Select_UI::DeActivatingCall() {
  FellowInfoPicker::DeActivatingCall();
  // The callback belongs to one opening, so a later one can't run it again.
  m_OnSelect = nullptr;
}

void FellowSwitch_Select_UI::Confirmed(const CFellowData* fellow) {
  // Keeps this picker alive until close, as onSelect runs code from elsewhere in between.
  const kv_Ref held(this);
  if (!choose(fellow)) return;
  // A copy, because DeActivatingCall clears the member, and that could happen while the callback
  // is running.
  const kv_Call<> onSelect = m_OnSelect;
  onSelect();
  close();
}

void FellowSwitch_Select_UI::OnClickBtnClose() {
  FellowSwitch_Main_UI::SendPartnerChangeCancel();
  close();
}

FellowSwitch_Change_UI::FellowSwitch_Change_UI()
    : Party_FellowChange_UI(
          {.lists = [](const CFellowData& fellow) { return !isPartner(fellow); }, .badges = FORMATION}) {}

void FellowSwitch_Change_UI::ActivedCall() {
  Party_FellowChange_UI::ActivedCall();
  FellowSwitch_Main_UI::SendPartnerChangeStart();
}

// The countdown to the mission is for whoever is still choosing.
void FellowSwitch_Change_UI::DeActivatingCall() {
  Party_FellowChange_UI::DeActivatingCall();
  auto* const screen = kv_AwakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  if (screen) screen->DeactivateMissionStartRemainTime();
}

void FellowSwitch_Change_UI::Confirmed(const CFellowData* fellow) {
  // Without a screen or a fellow nothing was sent, so the picker stays open.
  if (choose(fellow)) close();
}

void FellowSwitch_Change_UI::OnClickBtnClose() {
  FellowSwitch_Main_UI::SendPartnerChangeCancel();
  close();
}
