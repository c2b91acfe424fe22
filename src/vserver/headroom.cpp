#include "vserver/headroom.h"

#include <vector>

#include "objects/blocks.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "vserver/network/sending.h"

namespace {

constexpr std::size_t LAUNCHES_A_STEP = 16, STATES_A_NOTICE = 4;

// States, orders, paths and late calls. Blocks that are taken together and given back wait for the next taker.
void reserveBlocks() {
  constexpr std::size_t STEP = 32, LARGEST = 512, BYTES_OF_A_SIZE = 512 * vs_FULL_MAP;
  std::vector<void*> blocks;
  for (std::size_t size = STEP; size <= LARGEST; size += STEP) {
    blocks.resize(BYTES_OF_A_SIZE / size);
    for (void*& block : blocks) block = kv_Blocks::take(size);
    for (void* const block : blocks) kv_Blocks::give(block, size);
  }
}

template <class... Notices>
void reserveOneForEachActor(vs_Socket& socket) {
  (socket.reserveS2C(Notices{}, vs_FULL_MAP), ...);
}

// The one that is filled and the copies that are queued.
template <class Notice, class List>
void reserveWithList(vs_Socket& socket, std::size_t count, List Notice::*list, std::size_t length) {
  Notice& notice = vs_Cached<Notice>();
  (notice.*list).resize(length);
  socket.reserveS2C(notice, count);
  (notice.*list).clear();
}

}  // namespace

void vs_ReserveHeadroom(vs_Socket& socket) {
  using Launch = CPacket_SKILL_LAUNCH_NOTIFY;
  using Pump = CPacket_SKILL_PUMP_NOTIFY;
  using States = CPacket_STATE_EFFECT;
  reserveBlocks();
  reserveOneForEachActor<CPacket_MOVE_NOTIFY, CPacket_STOP_MOVE_NOTIFY, CPacket_ATTACK_BEGIN_NOTIFY,
                         CPacket_ATTACK_END_NOTIFY, CPacket_ATTACK_CANCEL_NOTIFY, CPacket_SKILL_END_NOTIFY,
                         CPacket_SKILL_CANCEL_NOTIFY, CPacket_ACTOR_IMMUNE_NOTIFY>(socket);
  socket.reserveS2C(CPacket_UPDATE_STATUS{}, 2 * vs_FULL_MAP);  // each strikes, and is hit by a skill
  reserveWithList(socket, vs_FULL_MAP, &States::m_StateEffectListVec, STATES_A_NOTICE);
  reserveWithList(socket, LAUNCHES_A_STEP, &Launch::m_AffectTargetListVec, vs_FULL_MAP);
  reserveWithList(socket, LAUNCHES_A_STEP, &Pump::m_AffectTargetListVec, vs_FULL_MAP);
}
