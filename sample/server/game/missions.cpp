/*
 * Answers a request for the mission history with the cleared missions that are kept on the
 * player's account.
 */
#include "protocol/messages/login_messages.h"
#include "server/game/features.h"

namespace {

void listClearedMissions(Session& session, const CPacket_MISSION_HISTORY_REQ&) {
  session.send(CPacket_MISSION_HISTORY_RES{.m_HistoryVec = session.account().m_vecClearedMission});
}

}  // namespace

void serveMissions(GameServer& server) { server.on(listClearedMissions); }
