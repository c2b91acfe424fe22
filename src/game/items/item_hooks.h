#pragma once

class kv_DefClientPacket;

// Items, equipment, coupons and buffs. Notices change the models; the answers of the stores go to their screen when it
// is open (item_receivers.h), and else show their error here.
namespace SOCKET_ITEM {

void registerHooks(kv_DefClientPacket& packets);
void registerStoreHooks(kv_DefClientPacket& packets);  // the half of them that stands in store_hooks.cpp

}  // namespace SOCKET_ITEM
