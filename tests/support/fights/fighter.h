#pragma once

#include <functional>
#include <map>

#include "support/fights/battle_view.h"

struct kv_ZoneExInfoType;
struct vs_Party;

// Plays one user as a client would: it knows the tables, the maps and what it hears, and only sends requests. It
// attacks the nearest enemy, casts what is ready, collects, turns dragon at a full gauge, and takes portals.
class Fighter {
 public:
  using Send = std::function<void(kv_MessageView)>;

  Fighter(const vs_Party& party, const kv_ZoneExInfoType& zone, const BattleView& view, Send send);

  void hear(kv_MessageView packet);  // after the view
  void act();                        // once a frame

  std::uint32_t uid() const { return m_uid; }

  bool fights = true, casts = true, transforms = true, takesPortals = true;

 private:
  std::uint32_t nearestEnemy() const;
  bool transform();
  bool cast(std::uint32_t enemy);
  void attack(std::uint32_t enemy);
  bool travel();
  void hearPortal(kv_MessageView packet);

  const std::uint32_t m_uid;
  const int m_maxLimitPoints;
  const kv_ZoneExInfoType& m_zone;
  const BattleView& m_view;
  const Send m_send;

  std::int64_t m_now = 0, m_busyUntil = 0, m_repeatAttackAt = 0;
  std::uint32_t m_target = 0;
  std::map<int, std::int64_t> m_skillReadyAt;
  int m_link = -1;              // of the sector, to which it walks
  std::int64_t m_loadedAt = 0;  // the next sector
};
