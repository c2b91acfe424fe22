/*
 * Answers a request about the guild with the guild's name from the player's own record.
 */
#include "protocol/messages/guild_messages.h"
#include "server/game/features.h"

namespace {

void tellGuild(Session& session, const CPacket_GUILD_INFO_REQ&) {
  session.send(CPacket_GUILD_INFO_RES{.m_wstrGuildName = session.account().m_User.m_UserBasicInfo.m_wstrGuildName});
}

}  // namespace

void serveGuilds(GameServer& server) { server.on(tellGuild); }
