#pragma once

#include "protocol/net_packet.h"

class kv_NetSendLocker;

// The requests that wait for their answer. No lock has a filter: a notice about any actor ends the player's own wait.
void kv_RegisterRequestLocks(kv_NetSendLocker& locker);

// A filter that would pass over the move and attack notices of others.
bool kv_IsAboutPlayer(int id, kv_MessageView message);
