/*
 * Passes the server's notices about game events and banners straight to the player's game event
 * model, keeping nothing here; registerHooks() ties both handlers to the packet dispatcher, and
 * they do nothing until it has run.
 */
#include "game/quests/game_event_hooks.h"

#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"

namespace SOCKET_GAMEEVENT {
namespace {

void Recv_GAME_EVENT_NOTIFY(const CPacket_GAME_EVENT_NOTIFY& notice) {
  kv_UserDB::GameEventModel().UpdateGameEvent(notice);
}

void Recv_GAME_BANNER_NOTIFY(const CPacket_GAME_BANNER_NOTIFY& notice) {
  kv_UserDB::GameEventModel().UpdateGameBanner(notice);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_GAME_EVENT_NOTIFY, Recv_GAME_BANNER_NOTIFY); }

}  // namespace SOCKET_GAMEEVENT
