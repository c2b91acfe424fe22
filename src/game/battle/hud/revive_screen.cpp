/*
 * Shows a fallen player the figure and number that its caller hands in, and turns two form events
 * into a call for help or a confirmed retirement. The setters write to controls that
 * InitializedCall binds, so they need it to have run. The modal flag follows activation, and the
 * question is closed both on deactivation and on disposal, so it does not outlive the screen.
 */
#include "game/battle/hud/revive_screen.h"

#include "data/constants/const_tids.h"
#include "data/enums/world_types.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/scenes/panel.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/entity_renderer.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

void Revive_UI::dispose() {
  m_question.close();
  Popup_UI::dispose();
}

void Revive_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  bind("entity_User", m_user);
  bind("label_char_number", m_number);
  DataFormContainer().setEventFormSource({{this, [this] { askToRetire(); }}, {this, [] { askForHelp(); }}});
}

void Revive_UI::SetCharNumber(int number) { m_number->setText(std::to_string(number) + "P"); }

void Revive_UI::SetUserRender(bool own, const kv_Ref<kv_FsmEntity>& user) {
  m_user->SetTargetEntity(own, user);
  m_user->SetUpdateState(kv_UIEntityRenderer::E_STATE_PLAYING);
}

void Revive_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  moveToMiddle();
  SetModal(true);
}

void Revive_UI::DeActivatingCall() {
  m_question.close();  // also one that has only just opened
  SetModal(false);
  Popup_UI::DeActivatingCall();
}

void Revive_UI::askForHelp() {
  if (Step_MissionPlay::running()) kv_NetworkUtil::CurrentSocket().Send(CPacket_RESURRECTION_SIGN_REQ{});
}

// --- Retiring ---

void Revive_UI::askToRetire() {
  // A second tap replaces the question that is still open, so there is one dialog at a time.
  m_question.close();
  m_question =
      kv_DialogCloser::ask(localText(kv_ConstTIDs::REVIVE_WARNING_01), localText(kv_ConstTIDs::REVIVE_WARNING_02),
                           retire, localText(kv_ConstTIDs::REVIVE_WARNING_03));
}

void Revive_UI::retire() {
  // The mission may have ended while the question stood open; then nothing is sent.
  if (const Step_CoreRunning* const place = Step_CoreRunning::running())
    kv_MissionHelper::Send_MISSION_RETIRE_REQ(place->DoingMissionCID(), MissionEndReasonType::PCGiveUp);
}
