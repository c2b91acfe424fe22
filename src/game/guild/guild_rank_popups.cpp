/*
 * Lets the master pick another rank for a member and sends it after a question. Making somebody
 * the master leads through a second popup, which lies over the first and has the first one send
 * the request. The chosen rank and a copy of the member stay in the first popup, so it has to be
 * open until then. Its answer closes it and, unless refused, leads to a new request for the
 * members.
 */
#include "game/guild/guild_rank_popups.h"

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/guild/guild_manager.h"
#include "game/scenes/popup_helper.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using Rank = GuildMemberLevelType;

namespace {

constexpr std::uint32_t MAKE_MANAGER_TID = 7120824, MAKE_REGULAR_TID = 7120825, RANK_CHANGED_TID = 7120826,
                        MASTER_CHANGED_TID = 7120829;

struct RankButton {
  const char* id;
  int rank;
};
// Serves both the binding of the taps and the state of the buttons in choose(), so the two cannot
// differ.
constexpr RankButton RANK_BUTTONS[] = {
    {"btn_member_normal", Rank::Regular}, {"btn_member_manager", Rank::Manager}, {"btn_member_master", Rank::Master}};

}  // namespace

void GuildMemberLevelManage_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  for (const RankButton& button : RANK_BUTTONS) onClick(button.id, [this, rank = button.rank] { choose(rank); });
  onClick("btn_close", [this] { close(); });
  onClick("btn_confirm", [this] { confirm(); });
}

void GuildMemberLevelManage_UI::setData(const CGuildMember& member) {
  m_member = member;
  // Starts with the rank that the member has, so confirming stays off until another one is chosen.
  m_rank = member.m_sGuildMemberLevel;
}

void GuildMemberLevelManage_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  if (m_member.m_GuildMemberId == 0) return;
  qd_UIDataSettingHelper::SetGuildMemberInfo(this, m_member);
  choose(m_rank);
}

// Ranks may have changed, and the member may have left.
void GuildMemberLevelManage_UI::redraw() {
  const kv_GuildModel& guild = kv_UserDB::GuildModel();
  if (guild.MemberLevel() != Rank::Master || !guild.MemberList().contains(m_member.m_GuildMemberId)) close();
}

void GuildMemberLevelManage_UI::choose(int rank) {
  m_rank = rank;
  // The button of the chosen rank is off and the others are on. For a regular member, a tap on the
  // manager button turns that one off and confirm on; going back to regular turns confirm off
  // again.
  for (const RankButton& button : RANK_BUTTONS) Set_UIEnable(button.id, button.rank != rank);
  Set_UIEnable("btn_confirm", rank != m_member.m_sGuildMemberLevel);
}

void GuildMemberLevelManage_UI::confirm() {
  // Nothing is sent yet. m_rank stays at Master, and the handover popup calls SendSetMemberLevel()
  // once the player has ticked and confirmed.
  if (m_rank == Rank::Master) {
    kv_UIMgr::INST->ckey_active(UIFileCID::GuildMasterHandover);
    return;
  }
  PopupHelper::confirm(localText(m_rank == Rank::Manager ? MAKE_MANAGER_TID : MAKE_REGULAR_TID),
                       {this, [this] { SendSetMemberLevel(); }});
}

void GuildMemberLevelManage_UI::SendSetMemberLevel() {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_SET_MEMBER_LEVEL_REQ{m_member.m_GuildMemberId, m_rank});
}

void GuildMemberLevelManage_UI::OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer) {
  close();  // which ends the lock, once it is gone
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // The text goes by the rank in the answer. The new request for the members follows the dialog
  // and also brings the player's own rank, which a handover changes.
  kv_DialogCloser::tell("", localText(answer.m_sMemberLevel == Rank::Master ? MASTER_CHANGED_TID : RANK_CHANGED_TID),
                        localText(kv_ConstTIDs::CONFIRM_OK), qd_GuildManager::SendGuildMemberList);
}

// --- Handing the guild over ---

void GuildMasterHandover_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  onClick("btn_check", [this] { tick(true); });
  onClick("btn_checked", [this] { tick(false); });
  onClick("btn_close", [this] { close(); });
  onClick("btn_confirm", [this] { confirm(); });
}

void GuildMasterHandover_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // The popup may be opened again, and a tick from the last time must not count.
  tick(false);
}

// Two buttons make up one tick box: just one of them is on at a time, and tapping it switches to
// the other.
void GuildMasterHandover_UI::tick(bool isTicked) {
  const qd_UIDataSettingHelper::Panel panel(this);
  panel.enable("btn_check", !isTicked);
  panel.enable("btn_checked", isTicked);
  Set_UIEnable("btn_confirm", isTicked);
}

void GuildMasterHandover_UI::confirm() {
  // The popup below closes itself when the member has left or the player is no longer the master.
  // Then it is not found and nothing is sent.
  if (auto* const popup = kv_OpenScreen<GuildMemberLevelManage_UI>(UIFileCID::GuildMemberLevelManage))
    popup->SendSetMemberLevel();
  close();
}
