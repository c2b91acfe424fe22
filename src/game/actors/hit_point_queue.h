#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "objects/blocks.h"
#include "world/action_events/update_hp_data.h"

class kv_Parameter;

// The changes of an actor's hit points that the server has announced and whose blows have not all landed. It keeps the
// stats in step: HP_SERVER is the server's last word, HP_DONE has what is complete, and HP follows the blows.
class HitPointQueue {
 public:
  using Ticket = std::uint64_t;  // names one change; action keys do not, since each attacker counts its own

  Ticket RegistHPData(kv_Parameter& stats, int newHp, int actionKey, int reason, std::uint32_t causerId = 0);
  // Brings a change up to that progress, and gives its reason. None when it is no longer queued.
  std::optional<int> advance(kv_Parameter& stats, Ticket ticket, double progress);

  // Whose action, by which key, the last of them belongs to; with a key, the last of that key.
  struct Blow {
    std::uint32_t causerId;
    int actionKey;
  };
  std::optional<Blow> lastBlow(std::optional<int> actionKey = std::nullopt) const;

  bool isEmpty() const { return m_changes.empty(); }
  void clear() { m_changes.clear(); }

 private:
  struct Change {
    Ticket ticket;
    kv_UpdateHPData data;
    std::uint32_t causerId;
  };

  std::vector<Change, kv_Blocks::Allocator<Change>> m_changes;
  Ticket m_lastTicket = 0;
};
