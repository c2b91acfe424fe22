/*
 * Shows a small popup about another user and sends what its buttons ask for: the user's details, a
 * private chat or a guild invitation. SetUser keeps the name and fills the labels; the buttons
 * work from that name alone, so the user object may go meanwhile. An invitation takes two steps:
 * the server checks the name first, and its answer closes this popup and opens the confirmation.
 */
#include "game/town/metropolis/user_info_screen.h"

#include "game/actors/players/metropolis/metro_user.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/guild/guild_invite_popups.h"
#include "game/guild/guild_manager.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/documents/data_forms.h"

namespace {

bool canInvite(const Metro_User& user) {
  const kv_GuildModel& guild = kv_UserDB::GuildModel();
  // A guild with 29 of 30 places taken passes, one with 30 does not.
  return qd_GuildManager::isLeader() && guild.MemberCount() < guild.MemberCountMax() && user.GuildName().empty();
}

}  // namespace

UserInfoMini_UI::UserInfoMini_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void UserInfoMini_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  Set_UIEnable("ID_invite_guild", false);
  // Nothing happens before SetUser has given a name. The action gets a copy, which outlives m_name
  // should it close the popup.
  const auto withName = [this](auto act) {
    return kv_UIHandler{this, [this, act] {
                          if (!m_name.empty()) act(std::string(m_name));
                        }};
  };
  DataFormContainer().setEventFormSource(
      {withName([](const std::string& name) {
         kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{name, false});
       }),
       withName([](const std::string& name) { Chatting_Mgr::INST().SetPrivateChattingMode(name); }),
       {this, [this] { close(); }},
       withName([](const std::string& name) {
         kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_CHECK_INVITE_REQ{name});
       })});
}

void UserInfoMini_UI::SetUser(const Net_User& user) {
  m_name = user.Name();
  const qd_UIDataSettingHelper::Panel panel(this);
  panel.text("ID_user_lv", qd_UIDataSettingHelper::shortLevelText(user.Stats().GetInt(kv_EStatsBasic::LEVEL)));
  panel.foreignText("ID_user_name", m_name);
  auto* const button = FindCustomId("ID_invite_guild");
  // Only a Metro_User has its guild looked at; for another kind of user the button is left as it
  // is.
  if (const auto* const neighbour = dynamic_cast<const Metro_User*>(&user); neighbour && button)
    button->SetEnable(canInvite(*neighbour));
}

void UserInfoMini_UI::OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES& answer) {
  close();  // which ends the lock, once it is gone
  GuildInviteConfirm_UI::openFor(answer);
}
