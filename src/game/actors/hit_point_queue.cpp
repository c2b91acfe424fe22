/*
 * Spreads announced hit point changes over the time their blows take. Registering queues the step
 * from the last server value to the new one; advancing moves one change on and works out HP anew
 * from HP_DONE and the whole queue.
 */
#include "game/actors/hit_point_queue.h"

#include <algorithm>
#include <ranges>

#include "world/actors/stat_slots.h"

using Stat = kv_EStatsBasic;

HitPointQueue::Ticket HitPointQueue::RegistHPData(kv_Parameter& stats, int newHp, int actionKey, int reason,
                                                  std::uint32_t causerId) {
  // Changes still queued under the same key are numbered from 0, so a third one gets 2.
  const auto subKey = std::ranges::count(m_changes, actionKey, [](const Change& one) { return one.data.actionKey(); });
  m_changes.push_back(
      {++m_lastTicket, {stats.GetInt(Stat::HP_SERVER), newHp, actionKey, int(subKey), reason}, causerId});
  stats.Set(Stat::HP_SERVER, newHp);
  return m_lastTicket;
}

std::optional<HitPointQueue::Blow> HitPointQueue::lastBlow(std::optional<int> actionKey) const {
  for (const Change& one : m_changes | std::views::reverse)
    if (!actionKey || one.data.actionKey() == *actionKey) return Blow{one.causerId, one.data.actionKey()};
  return std::nullopt;
}

std::optional<int> HitPointQueue::advance(kv_Parameter& stats, Ticket ticket, double progress) {
  const auto change = std::ranges::find(m_changes, ticket, &Change::ticket);
  if (change == m_changes.end()) return std::nullopt;
  change->data.Update(progress);

  int shown = stats.GetInt(Stat::HP_DONE);
  // With 100 done and queued parts of -30 and 10 so far, 80 is shown.
  for (const Change& one : m_changes) shown = kv_ToInt(shown + one.data.calcultedHP());

  const int reason = change->data.reasonType();
  if (change->data.isComplete()) {
    // The sum above already holds this part, so moving it to HP_DONE makes no jump.
    stats.Add(Stat::HP_DONE, change->data.calcultedHP());
    m_changes.erase(change);
  }
  // A heal may land before the blow that made room for it, or after the one that it outweighs.
  if (!m_changes.empty()) shown = std::clamp(shown, 0, std::max(stats.GetInt(Stat::MAXHP), 0));
  stats.Set(Stat::HP, shown);
  return reason;
}
