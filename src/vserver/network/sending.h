#pragma once

#include "vserver/network/packet_table.h"

class vs_ActorEntity;

// How the server speaks: each of these queues a copy. A packet with lists or texts is best filled in the one that is
// kept for its kind, which allocates nothing and holds what its last user left.
//   vs_Answer(CPacket_ATTACK_BEGIN_RES{code});

template <kv_Message T>
T& vs_Cached() {
  return vs_DefVServerPacket::INST().TableS2C().Cached<T>();
}

// None can fail: each answers true.
bool vs_Notify(kv_MessageRef notice);                         // to all users
bool vs_Answer(kv_MessageView answer);                        // to the sender of the request that is being served
bool vs_AnswerTo(std::uint32_t user, kv_MessageView answer);  // for one that comes after its handler has returned
bool vs_AnswerFor(const vs_ActorEntity& actor,
                  kv_MessageView answer);  // the same, to whose actor it is; false if nobody's
