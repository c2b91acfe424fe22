#pragma once

#include <cstdint>

#include "objects/ref.h"

class fsm_IEntityFactory;

// What one entity tells the states of another, or its own. The states say what the numbers mean.
struct fsm_Message {
  std::uint32_t sender = 0, receiver = 0;  // ids of entities
  int id = 0;
  kv_Ref<kv_IBase> data;
};

namespace fsm_Dispatcher {

// Without a delay the message has arrived when this returns. The delay runs on the game clock, and the receiver is
// looked up when it is over: the message is dropped if that or its registry is gone by then.
void DispatchMsg(fsm_IEntityFactory& registry, fsm_Message message, int delayMs = 0);

void reset();  // drops what waits

}  // namespace fsm_Dispatcher
