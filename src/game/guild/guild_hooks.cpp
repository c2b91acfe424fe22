#include "game/guild/guild_hooks.h"

#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"

namespace SOCKET_GUILD {
namespace {

// A code here is no error to show, and fails no load: it says that the player has no guild.
void Recv_GUILD_INFO_RES(const CPacket_GUILD_INFO_RES& answer) { kv_UserDB::GuildModel().OnRecvInfo(answer); }

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_GUILD_INFO_RES); }

}  // namespace SOCKET_GUILD
