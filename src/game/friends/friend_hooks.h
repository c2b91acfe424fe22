#pragma once

#include <string>

class kv_DefClientPacket;

// Friends, and the strangers whom the server proposes.
namespace SOCKET_FRIEND {

void registerHooks(kv_DefClientPacket& packets);

// Asks for a player whose profile shall not open: for whoever only wants to know whether there is one of that name.
void askWhetherExists(const std::string& name);

}  // namespace SOCKET_FRIEND
