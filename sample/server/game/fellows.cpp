/*
 * Sends the player's fellows in as many parts as sendInParts makes, each with the count still to
 * come.
 */
#include "protocol/messages/login_messages.h"
#include "server/game/features.h"

namespace {

void listFellows(Session& session, const CPacket_FELLOW_INFO_REQ&) {
  const Account& account = session.account();
  session.sendInParts(account.m_vecFellow, [&](auto part, int left) {
    CPacket_FELLOW_INFO_RES answer{.m_FellowDataVec = part, .m_sRemainCount = left};
    // The formations go with the last part, when the client has all fellows.
    if (left == 0) answer.m_FormationDataVec = account.m_vecFormation;
    return answer;
  });
}

}  // namespace

void serveFellows(GameServer& server) { server.on(listFellows); }
