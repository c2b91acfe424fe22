#pragma once

#include <cstdint>

// Counts the hits of an actor that follow each other closely. Times are those of the game clock.
class vs_Combo {
 public:
  explicit vs_Combo(int limit) : m_limit(limit) {}

  void addHit(std::int64_t now);
  int count() const { return m_count; }
  int damagePercent() const;  // of the highest row of the combo table that it has reached; 100 below all

 private:
  const int m_limit;
  int m_count = 0;
  std::int64_t m_lastHit = 0;
};
