#pragma once

#include "base/events/message_dispatcher.h"

// Brings messages to the entities of the running mission, and those for the stage or a sector to the stage. It works
// while the server is stopped. The root makes the one that there is, and empties it when a mission ends.
class vs_MessageDispatcher final : public kv_MessageDispatcher {
 public:
  static inline vs_MessageDispatcher* INST = nullptr;

  vs_MessageDispatcher() { INST = this; }
  void dispose() override;

 private:
  kv_IMessageReceiver* GetReceiver(std::uint32_t uid) override;
};
