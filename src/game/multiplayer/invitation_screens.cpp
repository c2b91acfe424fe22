/*
 * Shows an invitation to a wait room as an icon with a details popup, and sends the refusals.
 * Multi_Invite keeps the invitation while it is unanswered and gives Multi_InviteInfo a copy,
 * whose handlers decline or accept. An accepted one lives on in a shared Reply during the
 * questions about the partner, and then the player moves to the room, if need be through a logout
 * to the host's server. What the popup answers goes back to the icon through closeIconOf, which
 * forgets the invitation without refusing it again.
 */
#include "game/multiplayer/invitation_screens.h"

#include <memory>
#include <optional>

#include "base/events/event_helper.h"
#include "base/events/pending_request.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/login/invitation.h"
#include "game/login/server_login.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/partner_check.h"
#include "game/places/step_core_running.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/progress/game_event_model.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/login_session.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "rules/missions/game_event_helper.h"
#include "ui/core/input_hold.h"
#include "ui/documents/data_forms.h"
#include "ui/screens/owned_screen.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

void remember(const Invitation& to) {
  EtcHelper::SetInviteInfo(to.m_Mission, to.m_sDifficulty, to.m_WaitingRoom, to.m_sidHostServer, to.m_wstrHostName);
}

// Room and server count together: room 7 on another server is another invitation. Mission,
// difficulty and partner are not compared, so a repeated call from the same room passes as the
// same one.
bool isSame(const Invitation& a, const Invitation& b) {
  return a.m_WaitingRoom == b.m_WaitingRoom && a.m_sidHostServer == b.m_sidHostServer;
}

void closeIconOf(const Invitation& answered) {
  if (auto* const icon = kv_AwakeScreen<Multi_Invite>(UIFileCID::MultiInvite)) icon->onAnswered(answered);
}

// The player's word on an invitation, for which its host waits. Whoever leaves what is asked before it has declined.
struct Reply {
  explicit Reply(Invitation invitation) : to(std::move(invitation)) {}
  // A copy would have a destructor of its own and could send a second refusal.
  Reply(const Reply&) = delete;
  ~Reply() {
    // Runs when the last callback that shares the reply is dropped. Without the user's data, as
    // when the client shuts down, no answer goes out.
    if (!isGiven && kv_UserDB::exists()) answerInvitation(to, false);
  }
  const Invitation to;
  bool isGiven = false;
};

// Taken by value, so it stays whole while closing the icon changes the screens that held it.
void decline(Invitation invitation) {
  answerInvitation(invitation, false);
  closeIconOf(invitation);
}

// The present server hangs up.
kv_PendingRequest& farewell = *new kv_PendingRequest(kv_LeaveSilentServer);

// The login there joins the room once the player has come home.
void followToServer(int hostServer) {
  // The server and the wish to join are noted before the logout, so that they are in place for the
  // next login.
  EtcHelper::setReConnectServerID(hostServer);
  EtcHelper::setReConnectInvite(true);
  // The wait for the server to hang up begins only if the request could be sent.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_LOGOUT_REQ{})) farewell.begin();
  qd_LoadingBarHelper::StartLoading();
}

// Whoever has asked since hears that the player goes elsewhere.
void TryMoveToWaitRoom(const Invitation& invitation) {
  // This must come before the next step. It takes the accepted invitation off the icon, so
  // whatever the icon still holds belongs to someone else and is refused there. The other way
  // round, the accepted one would be refused.
  closeIconOf(invitation);
  if (auto* const later = kv_OpenScreen<Multi_Invite>(UIFileCID::MultiInvite)) later->onDeActiveSelf();
  // A newer invitation may have overwritten the stored one through SetInviteInfo, so this one is
  // stored again before either way to the room is taken.
  remember(invitation);
  if (invitation.m_sidHostServer != qd_LoginHelper::ServerConnectID())
    return followToServer(invitation.m_sidHostServer);
  EtcHelper::InviteMultiMission();
}

// Compares the whole name, and returns a copy that stays valid when the friend list changes. The
// callback yields false once it has a match.
std::optional<CFriendData> friendCalled(const std::string& name) {
  std::optional<CFriendData> found;
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& user) {
    if (user.m_wstrUserName == name) found = user;
    return !found;
  });
  return found;
}

// The last one that offers it.
const CGameEventData* eventFor(const kv_MissionExInfoType& mission) {
  const auto isForIt = [&](const CGameEventData& event) { return event.m_EventCID == mission.m_cidKey; };
  const auto events = kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::MULTI_MISSION, isForIt);
  // The list is checked for being empty first, so back() has an element. Without an event, or for
  // a mission that the match list doesn't offer, the result is null.
  return events.empty() || !MultiMatch_UI::offers(mission) ? nullptr : events.back();
}

}  // namespace

// --- The details ---

void Multi_InviteInfo::InitializedCall() {
  Popup_UI::InitializedCall();
  Set_UILabelText("ID_LvTitle", "Lv");
  DataFormContainer().setEventFormSource({{this, [this] { decline(m_invitation); }}, {this, [this] { accept(); }}});
}

void Multi_InviteInfo::ActivatingCall() {
  Popup_UI::ActivatingCall();
  redraw();
  moveToMiddle();
}

void Multi_InviteInfo::SetInviteInfo(const Invitation& invitation) {
  m_invitation = invitation;
  showMission();
  redraw();
}

// An unknown mission clears the level, name and element, so nothing of the previous invitation
// stays on the page. Without an event a general title stands in and the remaining time is empty.
void Multi_InviteInfo::showMission() {
  const auto* const mission = kv_DataFactory::MissionEx().Get(m_invitation.m_Mission);
  const CGameEventData* const event = mission ? eventFor(*mission) : nullptr;
  Set_UILabelText("ID_limit_level_b", mission ? localText(mission->m_nLevel) : "");
  Set_UILabelText("ID_mission_name", mission ? localText(mission->m_Desc.m_nName_TID) : "");
  Set_UIIcon_Index("ID_MissionElement", mission ? int(mission->m_eElemental) : 0);
  Set_UILabelText("ID_EventTitle",
                  event ? kv_TextMarkup::plain(event->m_wstrTitle) : localText(kv_ConstTIDs::TILEMULTI_EVENT_TITLE));
  Set_UILabelText("ID_EventremainTime", event ? GameEventHelper::GetRemainTimeString(event->m_nExpiredDate) : "");
}

// Its host. Only friends are known, and the list that the invitation has asked for may bring this one.
void Multi_InviteInfo::redraw() {
  const std::optional<CFriendData> known = friendCalled(m_invitation.m_wstrHostName);
  // A host who is no friend gets default values, so the lookups below need no second path. The
  // icons made from them are hidden, and levels and greeting stay empty.
  const CFriendData host = known.value_or(CFriendData{});
  const Looks looks = looksOf(host.m_nClass, host.m_sGender, host.m_nEquipWeaponItemCID);
  const Panel panel(this);
  panel.icon("ID_ClassIcon", IconType::CLASS, looks.classIcon);
  panel.icon("ID_DragonIcon", IconType::ELEMENTAL_DRAGON, looks.dragonIcon);
  panel.icon("ID_ElementIcon", IconType::ELEMENTAL, looks.elementIcon);
  for (const char* id : {"ID_ClassIcon", "ID_DragonIcon", "ID_ElementIcon"})
    Set_UIControlVisible(id, known.has_value());
  // The partner comes with the invitation itself, so it shows for strangers too. 0 means none, and
  // then the label takes the icon's place.
  panel.icon("ID_UserPartnerIcon", IconType::FELLOW, m_invitation.m_BattlePartner);
  Set_UIControlVisible("ID_UserPartnerIcon", m_invitation.m_BattlePartner != 0);
  Set_UIControlVisible("ID_UserLb_NoPartner", m_invitation.m_BattlePartner == 0);
  for (const auto& [id, level] : {std::pair{"ID_ClassLv", host.m_sClassLevel},
                                  {"ID_DragonLv", host.m_sDragonLv},
                                  {"ID_PlayerLv_1", host.m_sLevel}})
    Set_UILabelText(id, known ? std::to_string(level) : "");
  Set_UILabelText("ID_PlayerName", kv_TextMarkup::plain(m_invitation.m_wstrHostName));
  Set_UILabelText("ID_PlayerCommnet", known ? greetingOf(host.m_wstrComment) : "");
}

// The questions outlive both screens, and speak of this invitation whatever comes meanwhile.
void Multi_InviteInfo::accept() {
  // The callback shares ownership of the reply. If the questions are dropped without a yes, its
  // last owner goes and the destructor refuses the invitation.
  const auto reply = std::make_shared<Reply>(m_invitation);
  // The mark is set before the move, so the reply can no longer turn into a refusal.
  enterWithPartner([reply] { reply->isGiven = true, TryMoveToWaitRoom(reply->to); });
  // Takes reply->to instead of m_invitation, which may hold another by now. If the callback has
  // already run, the icon has forgotten this invitation and the call does nothing.
  closeIconOf(reply->to);
}

// --- The icon ---

Multi_Invite::Multi_Invite() { belongToPlace(); }

void Multi_Invite::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  // Made along with the icon, because SetInviteInfo writes to it before the player has opened it.
  m_detail = kv_UIMgr::INST->CreateUI_Immediately<Multi_InviteInfo>(kv_ConstVars::MULTIINVITE_RES, UILayerGroup::TOP);
  DataFormContainer().setEventFormSource({{this, [this] { kv_UIMgr::INST->Active(m_detail->GetID()); }}});
}

void Multi_Invite::dispose() {
  if (kv_UserDB::exists()) declineUnanswered();  // it goes with its place, but also with the client
  kv_DestroyOwned(m_detail);
  kv_CoreLayerUI::dispose();
}

void Multi_Invite::SetInviteInfo(int mission, int difficulty, std::uint32_t waitingRoom, int hostServer,
                                 const std::string& hostName, int partner) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_INFO_REQ{true});
  const Invitation invitation = {mission, difficulty, waitingRoom, hostServer, hostName, partner};
  // Another host pushes out the one before, who is refused at once. The same room again only
  // refreshes what is shown.
  if (m_invitation && !isSame(*m_invitation, invitation)) {
    declineUnanswered();
    const auto hold = std::make_shared<kv_InputHold>(*m_detail);  // a tap on its way was meant for the other host
    // The event's callback shares the hold and so keeps it alive after this method has returned.
    qd_EventHelper::DispatchEvent(kv_SecondTap::MOST_MS, [hold] { hold->release(); });
  }
  m_invitation = invitation;
  m_detail->SetInviteInfo(invitation);
  remember(invitation);
}

void Multi_Invite::declineUnanswered() {
  // The member is emptied before the answer goes out, so a second call sends nothing.
  if (const auto unanswered = std::exchange(m_invitation, {})) answerInvitation(*unanswered, false);
}

void Multi_Invite::onAnswered(const Invitation& answered) {
  // An answer to an earlier invitation leaves the present one alone.
  if (!m_invitation || !isSame(*m_invitation, answered)) return;
  // Must come before onDeActiveSelf(), which would refuse whatever is still held here.
  m_invitation.reset();
  onDeActiveSelf();
}

// The refusal goes out even if no fitting scene runs. Only the closing of the details and the icon
// needs one.
void Multi_Invite::onDeActiveSelf() {
  declineUnanswered();
  const auto scene = dynamic_cast<Step_CoreRunning*>(kv_RunningScene());
  if (!scene) return;
  m_detail->close();
  scene->OnDeActiveMulti_Invite();
}

// Unlike onDeActiveSelf(), this refuses nothing: an invitation that is still held brings the icon
// back.
void Multi_Invite::onDeActiveReady() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiReady);
  if (auto* const scene = dynamic_cast<Step_CoreRunning*>(kv_RunningScene())) scene->OnDeActiveMulti_Invite();
  if (m_invitation) kv_UIMgr::INST->ckey_active(UIFileCID::MultiInvite);  // somebody else has asked meanwhile
}
