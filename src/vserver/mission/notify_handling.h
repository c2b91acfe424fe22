#pragma once

#include "base/events/message_dispatcher.h"
#include "vserver/mission/mission_condition.h"

class vs_MissionStage;

// Something has happened in a mission. The stage posts it to itself, through the server's dispatcher.
struct vs_MissionNotifyMsg final : kv_IMessage {
  vs_MissionNotifyMsg(int type, std::uint32_t sector, std::uint32_t origin, std::uint32_t sender,
                      std::uint32_t receiver, int param1, int param2)
      : type(type),
        sector(sector),
        origin(origin),
        sender(sender),
        receiver(receiver),
        param1(param1),
        param2(param2) {}

  std::uint32_t Receiver() const override { return receiver; }
  vs_MISSION_NOTIFY_KEY GetNotifyKey() const { return {type, sector, param1}; }

  const int type;              // a MissionNotifyType
  const std::uint32_t sector;  // of the condition that it is for; 0 for the whole mission
  const std::uint32_t origin;  // the sector where it happened: the party may have gone on since
  const std::uint32_t sender, receiver;
  const int param1, param2;
};

namespace vs_MISSION_HELPER {

// Counts the notify, tells the clients of it, and clears a sector or decides the mission when that meets the condition.
// False, and nothing done, for a condition that is met already or a mission that is over.
bool NotifyHandling(vs_MissionStage& stage, vs_MissionCondition& condition, const vs_MissionNotifyMsg& message);

}  // namespace vs_MISSION_HELPER
