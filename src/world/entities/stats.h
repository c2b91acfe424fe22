#pragma once

#include <cmath>
#include <vector>

#include "base/maths/numbers.h"

// The numbers of an actor, by slot. All begin as 0; one that was set to not-a-number counts as empty. A slot that there
// is not is an error.
class kv_Parameter {
 public:
  explicit kv_Parameter(int count) : m_slots(std::size_t(count)) {}

  int count() const { return int(m_slots.size()); }
  double Get(int slot) const { return m_slots.at(std::size_t(slot)); }
  void Set(int slot, double value) { m_slots.at(std::size_t(slot)) = value; }
  void Add(int slot, double value) { Set(slot, GetFloat(slot) + value); }
  void Sub(int slot, double value) { Add(slot, -value); }

  double GetFloat(int slot) const {  // 0 for an empty one
    const double value = Get(slot);
    return std::isnan(value) ? 0 : value;
  }
  int GetInt(int slot) const { return kv_ToInt(Get(slot)); }                           // likewise
  void SetFloat(int slot, double value) { Set(slot, kv_Round(value * 1e10) / 1e10); }  // to ten decimals

 private:
  std::vector<double> m_slots;
};

// The slots of a place where monsters spawn.
struct kv_EStatsSpawner {
  enum : int { RALLY_POINT, SPAWN_CYCLE_MS, SPAWN_LIMIT_POPULATION, SPAWN_GEN_RATE, SPAWN_GEN_LV, MAX };
};
