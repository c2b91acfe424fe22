#include "protocol/messages/chat_messages.h"
#include "protocol/messages/system_messages.h"
#include "server/game/features.h"
#include "server/game/metropolis.h"
#include "server/game/missions/rooms.h"
#include "server/game/people/players.h"
#include "server/game/people/words.h"
#include "server/game/refusals.h"

// What players say to each other. The server answers for the name, and passes over lines that no client lets through.

namespace {

// Those in a room speak to its members, also in the fight.
void talk(Session& session, const CPacket_CHAT_MESSAGE_REQ& request) {
  if (!canBeSaid(request.m_wstrMessage)) return;
  const auto tell = session.room ? tellRoom : tellAround;
  tell(session, CPacket_CHAT_MESSAGE_RES{.m_UserUID = session.account().uid(),
                                         .m_wstrNickName = nameOf(session.account()),
                                         .m_wstrMessage = request.m_wstrMessage});
}

// Those who never log in hear it, and say nothing.
void whisper(Session& session, const CPacket_WHISPER_MESSAGE_REQ& request) {
  if (!canBeSaid(request.m_wstrMessage)) return;
  const auto other = findProfile(session.server(), request.m_wstrRecieverName);
  if (!other) return session.send(CPacket_WHISPER_MESSAGE_RES{NO_SUCH_USER});
  session.send(CPacket_WHISPER_MESSAGE_RES{other->m_bIsOnline ? 0 : PLAYER_OFFLINE});
  if (Session* const client = sessionOfPlayer(session.server(), request.m_wstrRecieverName))
    client->send(CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY{nameOf(session.account()), request.m_wstrMessage});
}

void ignoreCommand(Session&, const CPacket_BUILDER_COMMAND_REQ&) {}

}  // namespace

void serveChat(GameServer& server) { server.on(talk, whisper, ignoreCommand); }
