#pragma once

class kv_DefClientPacket;

// The server has heard of the volumes.
namespace SOCKET_OPTION {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_OPTION

// A visit to the campaigns: whether codes may be entered, the list, a campaign's page, its present.
namespace SOCKET_CAMPAGINCODE {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_CAMPAGINCODE
