/*
 * Connects the server's answer on a completed guide to the player's progress.
 */
#pragma once

class kv_DefClientPacket;

namespace SOCKET_INFORMATION {

void registerHooks(kv_DefClientPacket& packets);

}
