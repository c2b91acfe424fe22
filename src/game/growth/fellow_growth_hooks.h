#pragma once

class kv_DefClientPacket;

// Fellows grow, and the growth screens are told. The player's data changes by each successful answer once, whether a
// screen is open or not, and a refusal has been told: a screen ends its wait, and shows a success that it has waited
// for. The fellows that were used up are gone by then.
namespace SOCKET_FELLOW {

void registerGrowthHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FELLOW
