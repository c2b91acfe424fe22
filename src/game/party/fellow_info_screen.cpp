/*
 * Shows the player's fellows with one of them in detail, and how many there is room for. The base
 * class keeps the list and the selection and calls Picked() for whoever is to be shown; this class
 * fills the panels from that. As the base calls nothing for an empty list, ActivedCall() and
 * redraw() check for that afterwards and show an empty, dimmed page.
 */
#include "game/party/fellow_info_screen.h"

#include "data/constants/const_tids.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/info_tab_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/menu/back_home.h"
#include "game/party/fellow_room.h"
#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "ui/core/ui_helper.h"
#include "ui/screens/screen_helper.h"

using namespace qd_UIDataSettingHelper;

// The base constructor has already set a back key that closes the popup; this one replaces it, so
// it must be set here, after the base.
FellowInfo_UI::FellowInfo_UI() : Party_FellowSelect_UI({.badges = BOTH_BADGES}) {
  SetBackKey(kv_BackKey_BackHome::INST());
}

void FellowInfo_UI::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  modeless = true;  // the menu's bar stays within reach
  SetFullScreen(true);
  isPatternBG = true;
  m_info.InitializedCall();
  bind("btn_extend", m_extend);
  onClick("btn_extend", offerFellowRoom);
  const Panel stats = Panel(this).skin("skin_stat");
  stats.show("fellow_image_bonusstat", true);
  stats.show("pc_image_bonusstat", false);
}

void FellowInfo_UI::ActivedCall() {
  Party_FellowSelect_UI::ActivedCall();
  // The base has just tried to select the first row. Still nobody here means that the list is
  // empty.
  if (!GetSelectedFellow()) showNobody();
  UpdateStorageInfo();
}

void FellowInfo_UI::redraw() {
  Party_FellowSelect_UI::redraw();
  if (!GetSelectedFellow()) showNobody();
  UpdateStorageInfo();
}

// --- The fellow ---

void FellowInfo_UI::Picked(const CFellowData& fellow) {
  // Undoes what showNobody() did, for the case that the first fellow arrives while the page is
  // open.
  setDimmed(false);
  m_info.ChangeFellowSelection(&fellow);
  const Panel panel = this;
  SetFellowFullStatInfo(panel.skin("skin_stat"), &fellow);
  SetFellowInfo(panel, &fellow);
  SetFellowInfoEx(panel, &fellow);
  SetFellowSkillInfo(panel, &fellow);
  SetFellowExpInfo(panel, &fellow);
  SetFellowFullStatInfo(panel, &fellow);
}

// Every field that would still show the last fellow is emptied by hand, since Picked() isn't
// called without one. A field newly filled in Picked() may need its counterpart here.
void FellowInfo_UI::showNobody() {
  const Panel panel = this;
  m_info.ChangeFellowSelection(nullptr);
  qd_UIDataSettingHelper_Tab::SetStat_Portrait(panel, nullptr);
  for (const char* id : {"icon_element", "icon_class"}) panel.icon(id, IconType::None, 0);
  for (const char* id : {"label_name", "label_exp", "label_exp_percent"}) panel.text(id, "");
  panel.picture("img_grade_big_text", "None");
  panel.halves("img_exp_left", "img_exp_right", 0);
  setDimmed(true);
}

void FellowInfo_UI::setDimmed(bool isDimmed) {
  for (const char* id : {"group_left", "group_right"}) qd_UIHelper::SetDimmed(&FindCustomId_Safety(id), isDimmed);
  Panel(this).skin("skin_role").show("skin_rolelabel", !isDimmed);
}

// --- Room for more ---

void FellowInfo_UI::UpdateStorageInfo() {
  const int most = kv_UserDB::UserStatusModel().MaxFellowSlot();
  // The count is capped at the limit: with 32 fellows and room for 30 the label gets 30 and 30. A
  // new limit shows at the next redraw or opening.
  const int count = std::min(kv_UserDB::FellowModel().GetFellowNum(), most);
  qd_UIHelper::SetTextAll(
      *m_extend, std::to_string(count) + localText(kv_ConstTIDs::FELLOWINFO_UPDATESTORAGE) + std::to_string(most));
}

// The lock begins when the request goes out and ends with its answer in OnRecvExtend(), so the two
// must stay paired.
void FellowInfo_UI::OnSendExtend(const CPacket_UPGRADE_FELLOW_SLOT_REQ&) { m_lock->begin(); }

void FellowInfo_UI::OnRecvExtend(const CPacket_UPGRADE_FELLOW_SLOT_RES& answer) {
  // Released before the error is looked at, so that a refusal doesn't leave the screen locked.
  m_lock->end();
  PopupHelper::refused(answer.m_sErrorCode);
}
