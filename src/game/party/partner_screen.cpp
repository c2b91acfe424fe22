/*
 * Shows the chosen partner and manages the pickers and the countdown, which are layers of their
 * own. The fellow on show is a copy in m_SelectedFellow. A picker overwrites it through
 * SetSelectedFellow before the server has answered, and showKnownFellow sets it back to what the
 * fellow model holds, when the screen opens and on redraw. Both paths end in OnChangeMultiFellow,
 * which fills the controls. Messages to the server share one cached request.
 */
#include "game/party/partner_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/info_tab_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/party/partner_pickers.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// One that fades out is not: the countdown would come back over it, and stay.
bool isActive(const kv_CoreLayerUI& layer) {
  return kv_UIMgr::INST->IsExistActivated(layer.GetID()) && !kv_UIMgr::INST->isLeaving(layer.GetID());
}

void setAvailable(kv_CoreControl& button, bool isAvailable) {
  button.LocalColor().setAlpha(isAvailable ? 1 : 0.5);
  button.SetEnable(isAvailable);
}

// The request keeps the fellow that it last carried, also when it begins or stops a choice.
void send(int command, std::optional<std::uint32_t> fellowUid = {}) {
  // After send(2, 7) a send(3) still carries fellow 7, because only the command is overwritten.
  auto& request = kv_DefClientPacket::INST().Cached<CPacket_SELECT_PARTNER_REQ>();
  request.m_sCmd = command;
  if (fellowUid) request.m_FellowUID = *fellowUid;
  kv_NetworkUtil::PhysicalSocket().Send(request);
}

}  // namespace

void FellowSwitch_Main_UI::SendPartnerChangeStart() { send(1); }
void FellowSwitch_Main_UI::SendPartnerChangeComplete(std::uint32_t fellowUid) { send(2, fellowUid); }
void FellowSwitch_Main_UI::SendPartnerChangeCancel() { send(3); }

// The three layers are made together with the screen, since the methods below use them without a
// null check.
FellowSwitch_Main_UI::FellowSwitch_Main_UI()
    : m_SelectUI(kv_UIMgr::INST->CreateUI_Immediately<FellowSwitch_Select_UI>(V::FELLOWSWITCHMAIN_SELECT_POPUP,
                                                                              UILayerGroup::TOP)),
      m_ChangeUI(kv_UIMgr::INST->CreateUI_Immediately<FellowSwitch_Change_UI>(V::FELLOWSWITCHMAIN_CHANGE_POPUP,
                                                                              UILayerGroup::TOP)),
      m_NoticeRemainTime(kv_UIMgr::INST->CreateUI_Immediately(V::FELLOWSWITCHMAIN_NOTICE_MISSION_WAIT_TIME, nullptr,
                                                              UILayerGroup::TOP)) {}

void FellowSwitch_Main_UI::dispose() {
  // The manager may be gone before the screen is, and the layers can only be destroyed through it.
  if (kv_UIMgr::INST)
    for (kv_CoreLayerUI* const owned :
         std::initializer_list<kv_CoreLayerUI*>{m_SelectUI.get(), m_ChangeUI.get(), m_NoticeRemainTime.get()})
      kv_UIMgr::INST->Destroy(owned);
  kv_CoreLayerUI::dispose();
}

void FellowSwitch_Main_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  bind("group_fellow_stat_empty", m_GrpFellowStatEmpty);
  bind("group_fellow_stat", m_GrpFellowStat);
  bind("group_skill_info_disable", m_GrpFellowSkillDisable);
  bind("group_skill_info_enable", m_GrpFellowSkillEnable);
  bind("btn_target_input", m_select);
  bind("btn_target_change", m_change);
  m_SkillScrollPageController = pageThroughSkills(FindCustomId_Safety<kv_ListControl>("list_skill"));
  // The first source opens the picker with nobody to call back. The second asks for the shown
  // fellow at the click, not now, so it compares with the partner of that moment.
  DataFormContainer().setEventFormSource(
      {{this, [this] { ActivateSelectFellowUI(nullptr); }}, {this, [this] { ActivateChangeFellowUI(shownFellow()); }}});
}

void FellowSwitch_Main_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  // Drops a choice left over from an earlier opening in favour of the model's partner.
  showKnownFellow();
}

void FellowSwitch_Main_UI::DeActivedCall() {
  // The notice is a separate layer and would not go away with this screen by itself.
  DeactivateMissionStartRemainTime();
  kv_CoreLayerUI::DeActivedCall();
}

// --- The partner ---

unsigned FellowSwitch_Main_UI::shownData() const { return kv_UserDB::changes(kv_UserDB::FellowModel); }

void FellowSwitch_Main_UI::showKnownFellow() {
  const kv_FellowModel& fellows = kv_UserDB::FellowModel();
  // Emptied first, so that a player without a partner gets the empty groups instead of the last
  // fellow.
  m_SelectedFellow.reset();
  if (fellows.HasPartnerData()) m_SelectedFellow = fellows.GetPartnerData()->m_PartnerData;
  OnChangeMultiFellow();
}

void FellowSwitch_Main_UI::SetSelectedFellow(const CFellowData& fellow) {
  // The screen keeps its own copy, so it doesn't depend on the caller's record afterwards.
  m_SelectedFellow = fellow;
  OnChangeMultiFellow();
}

void FellowSwitch_Main_UI::OnChangeMultiFellow() {
  const CFellowData* const partner = shownFellow();
  // In both pairs exactly one group is on: the empty one without a partner, the filled one with a
  // partner.
  SetEnableUI(m_GrpFellowStatEmpty.get(), !partner);
  SetEnableUI(m_GrpFellowSkillDisable.get(), !partner);
  SetEnableUI(m_GrpFellowStat.get(), partner);
  SetEnableUI(m_GrpFellowSkillEnable.get(), partner);
  // Without a partner the fields keep their old contents, but the groups for stats and skills are
  // switched off.
  if (partner) {
    SetFellowInfo(this, partner);
    qd_UIDataSettingHelper_Tab::SetTabRoleBase(this, partner);
    qd_UIDataSettingHelper_Tab::SetSkillListAuto_Partner(this, partner);
    SetFellowExpInfo(this, partner);
    SetFellowFullStatInfo(this, partner);
  }
  // Changing needs a second fellow to change to. With none owned both buttons are off, with one
  // only m_select is on, and from two on both are.
  const int owned = kv_UserDB::FellowModel().GetFellowNum();
  setAvailable(*m_select, owned >= 1);
  setAvailable(*m_change, owned >= 2);
}

// --- Choosing ---

void FellowSwitch_Main_UI::ActivateSelectFellowUI(kv_Call<> onSelect) {
  // Set on each call, also to null, so a callback from an earlier call is replaced. It has to come
  // before the activation, as the picker clears it when it goes down.
  m_SelectUI->SetOnSelectFunction(std::move(onSelect));
  kv_UIMgr::INST->Active(m_SelectUI->GetID());
}

void FellowSwitch_Main_UI::ActivateChangeFellowUI(const CFellowData* partner) {
  // Given before the activation, so the picker already has its fellow for comparison when it
  // opens.
  m_ChangeUI->SetImportFellowData(partner);
  kv_UIMgr::INST->Active(m_ChangeUI->GetID());
}

bool FellowSwitch_Main_UI::IsActivatedSelectFellowUI() const { return isActive(*m_SelectUI); }
bool FellowSwitch_Main_UI::IsActivatedChangeFellowUI() const { return isActive(*m_ChangeUI); }
void FellowSwitch_Main_UI::DeactivateSelectFellowUI() { m_SelectUI->close(); }
void FellowSwitch_Main_UI::DeactivateChangeFellowUI() { m_ChangeUI->close(); }

// --- The countdown ---

void FellowSwitch_Main_UI::ActivateMissionStartRemainCount() {
  // Undoes the hiding in DeactivateMissionStartRemainTime; without it a second countdown would be
  // active but invisible.
  m_NoticeRemainTime->SetVisible_NoAnim(true);
  kv_UIMgr::INST->Active(m_NoticeRemainTime->GetID());
}

void FellowSwitch_Main_UI::SetMissionStartRemainCount(int seconds) {
  // The number is wrapped in markup before it goes into the text: 5 seconds become "{#1 5 #}".
  m_NoticeRemainTime->Set_UILabelText(
      "label_count",
      kv_TextL10N::INST().GetFormat(kv_ConstTIDs::FELLOWSWITCHMAIN_REMAIN, "{#1 " + std::to_string(seconds) + " #}"));
}

bool FellowSwitch_Main_UI::IsActivatedMissionStartRemainTimeUI() const { return isActive(*m_NoticeRemainTime); }

void FellowSwitch_Main_UI::DeactivateMissionStartRemainTime() {
  m_NoticeRemainTime->close();
  // A closed layer may still be fading out, so it is also hidden at once.
  m_NoticeRemainTime->SetVisible_NoAnim(false);
}
