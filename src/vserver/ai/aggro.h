#pragma once

#include <cstdint>
#include <vector>

#include "objects/ref.h"

class vs_ActorEntity;

// How much an actor has against one other. An empty entry has the host 0.
class vs_AggressiveData final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  static kv_Ref<vs_AggressiveData> fromPool(std::uint32_t host);
  static void toPool(kv_Ref<vs_AggressiveData> entry);

  void Initialize(std::uint32_t host) { m_host = host; }
  void Clear() { m_host = 0, AggroRate = 0; }
  void dispose() override;

  std::uint32_t Host() const { return m_host; }
  double AggroRate = 0;

 private:
  std::uint32_t m_host = 0;
};

// Whom an actor has been hurt by, and how much. It takes all its entries at the start, so that a fight allocates none;
// one attacker too many replaces the least.
class vs_Aggro {
 public:
  static constexpr int MAX_ATTACKERS = 8;

  vs_Aggro();
  void dispose();

  void add(std::uint32_t attackerUid, double points);
  void clear();
  vs_ActorEntity* mostHated(const vs_ActorEntity& owner) const;  // of those that it may attack; else null

 private:
  vs_AggressiveData& entryFor(std::uint32_t attackerUid);

  std::vector<kv_Ref<vs_AggressiveData>> m_entries;
};
