#pragma once

#include <map>

#include "support/fights/battle_view.h"

// What holds in every fight; a breach fails the test.
//   No notice names an actor before it has appeared, or acts with one that has left.
//   Hit points add up, follow their swing, and are the server's. Each death and each skill's end comes once.
//   Nobody stands in a wall. Each request that locks is released in time.
class BattleRules {
 public:
  explicit BattleRules(BattleView& view) : m_view(view) {}

  void sent(kv_MessageView request);
  void check(kv_MessageView packet);  // before the view hears it
  void checkServer();                 // after all packets of a step

  bool isOn = true;
  bool countsHitPoints = true;  // off for tests that set stats by hand

 private:
  void checkNames(kv_MessageView packet);
  void checkHitPoints(kv_MessageView packet);
  void checkEnds(kv_MessageView packet);
  void release(kv_MessageView packet);
  void expect(bool holds, std::string_view what, std::uint32_t uid, std::string_view packet = "");

  BattleView& m_view;
  std::map<int, std::int64_t> m_lockedSince;  // by the request's number
  int m_breaches = 0;
};
