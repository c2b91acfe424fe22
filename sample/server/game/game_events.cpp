/*
 * Sends each session the world's game events and then its banners once loading is complete,
 * without being asked.
 */
#include "protocol/messages/login_messages.h"
#include "server/game/features.h"

namespace {

void tellEvents(Session& session) {
  const World& world = session.server().world();
  session.send(CPacket_GAME_EVENT_NOTIFY{world.m_vecGameEvent});
  session.send(CPacket_GAME_BANNER_NOTIFY{world.m_vecBanner});
}

}  // namespace

void serveGameEvents(GameServer& server) { server.atLoadComplete.push_back(tellEvents); }
