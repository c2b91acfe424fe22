#pragma once

#include <cstdint>

class kv_DefClientPacket;
struct CFormationData;

// Fellows join the party and leave it.
namespace SOCKET_FORMATION {

// There is no request for it: the one who stands there goes first, and when that is done the other comes, whatever the
// player has opened meanwhile.
void changeFellow(const CFormationData& place, std::uint32_t comingFellow);

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FORMATION
