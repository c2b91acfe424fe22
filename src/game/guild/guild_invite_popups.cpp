/*
 * Covers an invitation from both ends. The inviting side types a name, the server checks it, and
 * the answer opens a second popup that shows the player's profile and sends the real invitation.
 * The invited side reads the pending invitation from the guild model, answers yes or no, and on
 * success asks for the guild it has joined. The popups lock themselves when their request leaves,
 * as the send hooks tell them.
 */
#include "game/guild/guild_invite_popups.h"

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/guild/guild_manager.h"
#include "game/menu/hud_item.h"
#include "game/menu/hud_manager.h"
#include "game/scenes/popup_helper.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::Panel;

namespace {

constexpr std::uint32_t INVITED_TID = 7120835, JOINED_TID = 7120841;

void send(kv_MessageRef request) { kv_NetworkUtil::PhysicalSocket().Send(request); }

kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

// As a member, whose profile shows the same.
CGuildMember profileOf(const CGuildInvitee& invitee) {
  CGuildMember profile;
  profile.m_wstrUserName = invitee.m_wstrUserName;
  kv_CopyProfile(profile, invitee);
  return profile;
}

}  // namespace

// --- By name ---

void GuildInvite_UI::dispose() {
  m_name->dispose();
  Popup_UI::dispose();
}

void GuildInvite_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  m_name->bind(*this, "input_name", "label_name",
               {this, [this](const std::string& name) { Set_UIEnable("btn_confirm", !name.empty()); }});
  onClick("btn_close", [this] { close(); });
  onClick("btn_confirm", [this] { confirm(); });
}

void GuildInvite_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // The field reports only changes, so the button has to be turned off by hand for a popup that
  // has just opened.
  Set_UIEnable("btn_confirm", false);
  m_name->open();
}

void GuildInvite_UI::DeActivedCall() {
  m_name->close();
  Popup_UI::DeActivedCall();
}

void GuildInvite_UI::confirm() {
  // The name is read before close(), because closing the popup also closes the field.
  send(CPacket_GUILD_CHECK_INVITE_REQ{m_name->name()});
  close();
}

void GuildInvite_UI::OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES& answer) {
  m_lock->end();
  GuildInviteConfirm_UI::openFor(answer);
}

// --- The invitee ---

void GuildInviteConfirm_UI::openFor(const CPacket_GUILD_CHECK_INVITE_RES& answer) {
  // A refused candidate gets a message and no popup.
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // The setup function owns a copy of the invitee, so it doesn't depend on how long the answer
  // lives.
  kv_UIMgr::INST->ckey_active<GuildInviteConfirm_UI>(
      UIFileCID::GuildInviteConfirm, kv_UIMgr::INST,
      [invitee = answer.m_Invitee](GuildInviteConfirm_UI& popup) { popup.setData(invitee); });
}

void GuildInviteConfirm_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  onClick("btn_close", [this] { close(); });
  onClick("btn_confirm", [this] { send(CPacket_GUILD_INVITE_REQ{m_invitee.m_wstrUserName}); });
}

void GuildInviteConfirm_UI::setData(const CGuildInvitee& invitee) {
  // Kept for the confirm button, which sends the name of whoever is shown at the time of the tap.
  m_invitee = invitee;
  qd_UIDataSettingHelper::SetGuildMemberInfo(this, profileOf(m_invitee));
}

void GuildInviteConfirm_UI::OnRecvInvite(const CPacket_GUILD_INVITE_RES& answer) {
  close();  // which ends the lock, once it is gone
  if (!PopupHelper::refused(answer.m_sErrorCode)) qd_GuildManager::tell(INVITED_TID);
}

// --- The invited player's side ---

void GuildInviteNotify_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  outlivesPages = true;
  // Declining doesn't close the popup by itself; that waits for the server's answer, just as
  // accepting does.
  onClick("btn_cancel", [] { send(CPacket_GUILD_INVITE_RESPONSE_REQ{false}); });
  onClick("btn_confirm", [this] { accept(); });
}

void GuildInviteNotify_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  m_bResetInvite = true;
  const CPacket_GUILD_INVITE_NOTIFY* const invitation = guild().InviteNotify();
  // The name is copied at opening, so accept() can compare what the player has read with what the
  // model holds later.
  m_guildName = invitation ? invitation->m_wstrGuildName : "";
  if (!invitation) qd_EventHelper::DispatchEvent(0, {this, [this] { close(); }});  // it is still opening
  Panel(this).foreignText("label_name", m_guildName);
}

// An answer holds for the latest invitation, which may be another guild's by now.
void GuildInviteNotify_UI::accept() {
  // Suppose the popup shows "Wolf" and "Bear" has invited the player since. The names differ, so
  // nothing is sent, the player is told that the invitation no longer holds, and the false flag
  // makes DeActivedCall keep the one from "Bear".
  m_bResetInvite = guild().CheckInviteGuildName(m_guildName);
  if (m_bResetInvite) return send(CPacket_GUILD_INVITE_RESPONSE_REQ{true});
  PopupHelper::OpenPopupStype1InputTextTID(0, std::uint32_t(kv_ConstVars::INVALID_GUILD_INVITE));
  close();
}

void GuildInviteNotify_UI::OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES& answer) {
  close();  // which ends the lock, once it is gone
  // A successful "no" needs no message and no request, so it ends here.
  if (PopupHelper::refused(answer.m_sErrorCode) || !answer.m_bIsYes) return;
  qd_GuildManager::tell(JOINED_TID, [] { qd_GuildManager::SendGuildInfo(); });
}

void GuildInviteNotify_UI::DeActivedCall() {
  // Must come before the item below is updated, or it would still find the old invitation.
  if (m_bResetInvite && kv_UserDB::exists()) guild().ClearInviteNotify();  // it also closes with the client
  // Which also shows whether there is an invitation.
  if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::GUILD)) item->Update();
  Popup_UI::DeActivedCall();
}
