/*
 * Connects the guild packets of the client with the guild model and the screens that wait for
 * them. A send hook tells the screen that a request is leaving, so that it can lock itself. An
 * answer goes to the model first where the model keeps something of it, then to the screen, and a
 * refusal is shown here if that screen is asleep. Notices about other players also change the
 * names over their heads and may cause a new request for the guild's data. registerHooks() is the
 * only way in.
 */
#include "game/guild/guild_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/chat/chat_manager.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_receivers.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/popup_helper.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

namespace SOCKET_GUILD {
namespace {

using Id = UIFileCID;

kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

// False when the screen is asleep.
template <class Receiver, class Message>
bool tell(int screen, void (Receiver::*operation)(const Message&), const Message& message) {
  // The screen must implement Receiver, which is deduced from the method passed in; a caller has
  // to pair the id with the right interface.
  Receiver* const receiver = kv_AwakeScreen<Receiver>(screen);
  if (receiver) (receiver->*operation)(message);
  return receiver;
}

// Without its screen a refusal is shown here.
template <class Receiver, class Answer>
bool hand(int screen, void (Receiver::*operation)(const Answer&), const Answer& answer) {
  const bool isTold = tell(screen, operation, answer);
  // Called just for the message it shows, so its result is dropped. When the screen is awake this
  // is left to its own method, or the player would see the refusal twice.
  if (!isTold) PopupHelper::refused(answer.m_sErrorCode);
  return isTold;
}

// --- Founding and disbanding ---

void Send_GUILD_CHECK_NAME_REQ(CPacket_GUILD_CHECK_NAME_REQ& request) {
  tell(Id::GuildCreate, &GuildCreateReceiver::OnSendCheckName, request);
}

void Recv_GUILD_CHECK_NAME_RES(const CPacket_GUILD_CHECK_NAME_RES& answer) {
  hand(Id::GuildCreate, &GuildCreateReceiver::OnRecvCheckName, answer);
}

void Send_GUILD_MAKE_REQ(CPacket_GUILD_MAKE_REQ& request) {
  tell(Id::GuildCreate, &GuildCreateReceiver::OnSendCreate, request);
}

// An open hall asks for the new guild's information once the player has read the news.
void Recv_GUILD_MAKE_RES(const CPacket_GUILD_MAKE_RES& answer) {
  // The model learns of it before the screen, so that whatever the screen opens or draws can
  // already read the new state.
  guild().OnRecvCreate(answer);
  hand(Id::GuildCreate, &GuildCreateReceiver::OnRecvCreate, answer);
  // This asks whether the hall is open at all, not whether it is awake as hand() does. An open
  // hall makes the request itself when the news popup closes, so asking here as well would double
  // it.
  const bool isHallOpen = kv_OpenScreen<GuildCreateReceiver>(Id::GuildCreate);
  if (answer.m_sErrorCode == 0 && !isHallOpen) qd_GuildManager::SendGuildInfo();
}

void Send_GUILD_BREAK_REQ(CPacket_GUILD_BREAK_REQ& request) {
  tell(Id::GuildDestroy, &GuildDestroyReceiver::OnSendDestroy, request);
}

void Recv_GUILD_BREAK_RES(const CPacket_GUILD_BREAK_RES& answer) {
  guild().OnRecvDestroy(answer);
  hand(Id::GuildDestroy, &GuildDestroyReceiver::OnRecvDestroy, answer);
}

// --- The guild and its members ---

void Send_GUILD_SET_MESSAGE_REQ(CPacket_GUILD_SET_MESSAGE_REQ& request) {
  tell(Id::GuildMenu, &GuildMenuReceiver::OnSendGuildMessage, request);
}

void Recv_GUILD_SET_MESSAGE_RES(const CPacket_GUILD_SET_MESSAGE_RES& answer) {
  guild().OnRecvGuildMessage(answer);
  hand(Id::GuildMenu, &GuildMenuReceiver::OnRecvGuildMessage, answer);
}

bool closeScreen(int screen) {
  // The manager may be gone, which counts as not open. The result tells the caller whether
  // anything was really closed.
  const bool isOpen = kv_UIMgr::INST && kv_UIMgr::INST->ckey_isActivated(screen);
  if (isOpen) kv_UIMgr::INST->ckey_deActive(screen);
  return isOpen;
}

void closeGuildScreens() {
  closeScreen(Id::GuildInviteConfirm);  // which the city opens too
  // Only leaving one of these two leads back to the root. The second is tried only if the first
  // wasn't open, and the popup above doesn't count.
  if (closeScreen(Id::GuildMenu) || closeScreen(Id::GuildDestroy)) NaviHandler::INSTANCE().OnUI_Root();
}

// A code here is no error to show, and fails no load: it says that the player has no guild.
void Recv_GUILD_INFO_RES(const CPacket_GUILD_INFO_RES& answer) {
  // Read before the model takes the answer, as the change can only be seen by comparing both
  // sides. From member to none closes the guild's screens, from none to member closes the
  // invitation, and no change closes nothing.
  const bool wasMember = qd_GuildManager::IsJoinedGuild();
  guild().OnRecvInfo(answer);
  const bool isMember = qd_GuildManager::IsJoinedGuild();
  if (wasMember && !isMember) closeGuildScreens();                 // sent away while the connection was down
  if (!wasMember && isMember) closeScreen(Id::GuildInviteNotify);  // the answer was lost with the connection
  qd_GuildManager::OnRecvGuildInfo(answer);
}

void Recv_GUILD_MEMBER_LIST_RES(const CPacket_GUILD_MEMBER_LIST_RES& answer) {
  // A failed answer leaves the old list in place.
  if (answer.m_sErrorCode != 0) return;
  guild().OnRecvMemberList(answer);
  qd_GuildManager::MarkNewMemberNoti();
}

void Send_GUILD_SET_MEMBER_LEVEL_REQ(CPacket_GUILD_SET_MEMBER_LEVEL_REQ& request) {
  tell(Id::GuildMemberLevelManage, &GuildRankReceiver::OnSendSetMemberLevel, request);
}

void Recv_GUILD_SET_MEMBER_LEVEL_RES(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer) {
  guild().OnRecvSetMemberLevel(answer);
  hand(Id::GuildMemberLevelManage, &GuildRankReceiver::OnRecvSetMemberLevel, answer);
}

// --- Inviting ---

int candidateScreen = Id::GuildInvite;

void Send_GUILD_CHECK_INVITE(CPacket_GUILD_CHECK_INVITE_REQ& request) {
  // Two screens can ask about a candidate. The choice is made when the question leaves and is kept
  // for the answer, because GuildInvite closes itself right after asking, and a second look could
  // then pick the other screen.
  candidateScreen = kv_OpenScreen<GuildCandidateReceiver>(Id::GuildInvite) ? Id::GuildInvite : Id::UserInfoMini;
  tell(candidateScreen, &GuildCandidateReceiver::OnSendCheckInvite, request);
}

void Recv_GUILD_CHECK_INVITE(const CPacket_GUILD_CHECK_INVITE_RES& answer) {
  hand(candidateScreen, &GuildCandidateReceiver::OnRecvCheckInvite, answer);
}

void Send_GUILD_INVITE_REQ(CPacket_GUILD_INVITE_REQ& request) {
  tell(Id::GuildInviteConfirm, &GuildInviteReceiver::OnSendInvite, request);
}

void Recv_GUILD_INVITE_RES(const CPacket_GUILD_INVITE_RES& answer) {
  hand(Id::GuildInviteConfirm, &GuildInviteReceiver::OnRecvInvite, answer);
}

// No screen is told here; the invitation popup reads the notice from the model when it opens.
void Recv_GUILD_INVITE_NOTIFY(const CPacket_GUILD_INVITE_NOTIFY& notice) { guild().OnRecvInviteNotify(notice); }

void Send_GUILD_INVITE_RESPONSE_REQ(CPacket_GUILD_INVITE_RESPONSE_REQ& request) {
  tell(Id::GuildInviteNotify, &GuildInvitationReceiver::OnSendInviteResponse, request);
}

void Recv_GUILD_INVITE_RESPONSE_RES(const CPacket_GUILD_INVITE_RESPONSE_RES& answer) {
  guild().OnRecvInviteResponse(answer);
  const bool isTold = hand(Id::GuildInviteNotify, &GuildInvitationReceiver::OnRecvInviteResponse, answer);
  // An awake popup asks for the guild itself after its message. Without it this line does so, but
  // only for an accepted invitation, since a "no" brings no guild.
  if (!isTold && answer.m_sErrorCode == 0 && answer.m_bIsYes) qd_GuildManager::SendGuildInfo();
}

// --- Whoever comes and goes ---

bool isPlayer(std::uint32_t uid) { return uid == kv_UserDB::UserStatusModel().UID(); }

// Null both for somebody who isn't in sight and for an entity that is no Metro_User.
Metro_User* neighbour(std::uint32_t uid) { return dynamic_cast<Metro_User*>(kv_EntityFactory::GetInRunning(uid)); }

void showGuildOver(std::uint32_t uid, const std::string& name) {
  // During the arrival the change is put off and run again later. The lambda copies uid and name,
  // because the notice they come from will be gone by then.
  if (CityArrival::isUnderWay()) return CityArrival::keep([=] { showGuildOver(uid, name); });
  Metro_User* const user = neighbour(uid);
  if (!user) return;
  // An empty name is how a player who has left loses theirs.
  user->setGuildName(name);
  user->Invalidate_HeaderText(true);
}

void Recv_GUILD_JOIN_GUILD_MEMBER_NOTIFY(const CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY& notice) {
  guild().OnRecvJoinNotify(notice);
  showGuildOver(notice.m_UserUID, notice.m_wstrGuildName);
  // The player's own joining is skipped, as the answer to the invitation already leads to a
  // request. For others the guild's name decides: a stranger who joins another guild in the same
  // city changes only the name over their head.
  if (!isPlayer(notice.m_UserUID) && notice.m_wstrGuildName == guild().GuildName())
    qd_GuildManager::SendGuildInfo(true);
}

void Send_GUILD_LEAVE_REQ(CPacket_GUILD_LEAVE_REQ& request) {
  tell(Id::GuildMenu, &GuildMenuReceiver::OnSendDropOut, request);
}

void Recv_GUILD_LEAVE_RES(const CPacket_GUILD_LEAVE_RES& answer) {
  guild().OnRecvDropOut(answer);
  hand(Id::GuildMenu, &GuildMenuReceiver::OnRecvDropOut, answer);
}

void Send_GUILD_KICK_GUILD_MEMBER(CPacket_GUILD_KICK_GUILD_MEMBER_REQ& request) {
  tell(Id::GuildMenu, &GuildMenuReceiver::OnSendKick, request);
}

void Recv_GUILD_KICK_GUILD_MEMBER(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer) {
  guild().OnRecvKick(answer);
  hand(Id::GuildMenu, &GuildMenuReceiver::OnRecvKick, answer);
  // Asks anew after a successful kick, so that the list no longer rests on the state before it.
  if (answer.m_sErrorCode == 0) qd_GuildManager::SendGuildInfo(true);
}

void Recv_GUILD_LEAVE_GUILD_MEMBER_NOTIFY(const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY& notice) {
  guild().OnRecvLeaveNotify(notice);
  // The player's own leaving ends here, since there is no guild left whose members could be
  // refreshed.
  if (isPlayer(notice.m_UserUID)) {
    if (notice.m_bisKick) closeGuildScreens();  // first: the town tells the player in a dialog, once the model knows
    guild().OnRecvKickNotify(notice);
    return;
  }
  // Outside the city only members are told, and nobody is in sight.
  const Metro_User* const user = neighbour(notice.m_UserUID);
  // Must be read before showGuildOver() clears the name. If the player's guild is "Wolf" and the
  // leaver's name still says "Bear", this is false and no request follows; after the clearing,
  // even a fellow member would look like a stranger. Somebody out of sight counts as one of the
  // player's guild.
  const bool isOwnGuild = !user || user->GuildName() == guild().GuildName();
  showGuildOver(notice.m_UserUID, "");
  if (isOwnGuild && qd_GuildManager::IsJoinedGuild()) qd_GuildManager::SendGuildInfo(true);
}

// --- Chat ---

void pushLine(const std::string& name, const std::string& message) {
  // Both the player's own lines and those of others pass through here, so ConvChat is applied to
  // every guild line before it is shown.
  Chatting_Mgr::INST().SetPushChattingMsg(name, EtcHelper::ConvChat(message), Chatting_Mgr::E_CHAT_TYPE_GUILD);
}

void Recv_GUILD_CHAT_RES(const CPacket_GUILD_CHAT_RES& answer) {
  // The player's own line is taken from the server's answer, so a refused message shows its error
  // and doesn't appear in the chat.
  if (!PopupHelper::refused(answer.m_sErrorCode)) pushLine(answer.m_wstrName, answer.m_wstrMessage);
}

void Recv_GUILD_CHAT_NOTIFY(const CPacket_GUILD_CHAT_NOTIFY& notice) {
  pushLine(notice.m_wstrName, notice.m_wstrMessage);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_GUILD_CHECK_NAME_REQ, Send_GUILD_MAKE_REQ, Send_GUILD_BREAK_REQ, Send_GUILD_SET_MESSAGE_REQ,
                  Send_GUILD_SET_MEMBER_LEVEL_REQ, Send_GUILD_CHECK_INVITE, Send_GUILD_INVITE_REQ,
                  Send_GUILD_INVITE_RESPONSE_REQ, Send_GUILD_LEAVE_REQ, Send_GUILD_KICK_GUILD_MEMBER);
  // The handlers are local to this unit, so a new one has no effect until it is listed here.
  // Notices stand among the answers, since they come from the server too.
  packets.onAnswers(Recv_GUILD_CHECK_NAME_RES, Recv_GUILD_MAKE_RES, Recv_GUILD_BREAK_RES, Recv_GUILD_SET_MESSAGE_RES,
                    Recv_GUILD_INFO_RES, Recv_GUILD_MEMBER_LIST_RES, Recv_GUILD_SET_MEMBER_LEVEL_RES,
                    Recv_GUILD_CHECK_INVITE, Recv_GUILD_INVITE_RES, Recv_GUILD_INVITE_NOTIFY,
                    Recv_GUILD_INVITE_RESPONSE_RES, Recv_GUILD_JOIN_GUILD_MEMBER_NOTIFY, Recv_GUILD_LEAVE_RES,
                    Recv_GUILD_KICK_GUILD_MEMBER, Recv_GUILD_LEAVE_GUILD_MEMBER_NOTIFY, Recv_GUILD_CHAT_RES,
                    Recv_GUILD_CHAT_NOTIFY);
}

}  // namespace SOCKET_GUILD
