/*
 * Passes chat lines on between the sessions of the server. Talk goes to the sender and to the
 * sessions that areTogether accepts, a whisper to a logged-in player with the given name. Both
 * drop a line that isTooLong rejects, without an answer.
 */
#include "base/string_helper.h"
#include "data/constants/const_vars.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/system_messages.h"
#include "server/game/features.h"
#include "server/game/metropolis.h"
#include "server/game/refusals.h"

// What players say to each other. The server answers for the name, and passes over lines that no client lets through.

namespace {

bool isTooLong(std::string_view text) {
  return int(qd_StringHelper::unitLength(text)) > kv_ConstVars::CHATTINGMGR_CHAT_MESSAGE_MAX;
}

const std::string& nameOf(const Session& session) { return session.account().m_User.m_UserBasicInfo.m_wstrUserName; }

void talk(Session& session, const CPacket_CHAT_MESSAGE_REQ& request) {
  if (isTooLong(request.m_wstrMessage)) return;
  const CPacket_CHAT_MESSAGE_RES line{
      .m_UserUID = session.account().uid(), .m_wstrNickName = nameOf(session), .m_wstrMessage = request.m_wstrMessage};
  for (Session& other : session.server().sessions())
    if (&other == &session || areTogether(session, other)) other.send(line);
}

void whisper(Session& session, const CPacket_WHISPER_MESSAGE_REQ& request) {
  if (isTooLong(request.m_wstrMessage)) return;
  for (Session& other : session.server().sessions()) {
    // The login check comes first, so names are compared for logged-in sessions only. The first
    // match ends the search, and the whisperer gets the answer before the other player gets the
    // line.
    if (!other.loggedIn() || nameOf(other) != request.m_wstrRecieverName) continue;
    session.send(CPacket_WHISPER_MESSAGE_RES{});
    return other.send(CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY{nameOf(session), request.m_wstrMessage});
  }
  session.send(CPacket_WHISPER_MESSAGE_RES{NO_SUCH_USER});
}

// Registered with an empty body, so the request is taken without any effect or answer.
void ignoreCommand(Session&, const CPacket_BUILDER_COMMAND_REQ&) {}

}  // namespace

void serveChat(GameServer& server) { server.on(talk, whisper, ignoreCommand); }
