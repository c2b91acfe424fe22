#pragma once

#include <deque>

#include "protocol/sockets/virtual_socket.h"
#include "support/fights/battle_ground.h"
#include "support/fights/battle_rules.h"
#include "support/fights/fighter.h"
#include "support/reports.h"

// A mission under test. It keeps every packet of the server and holds them to the BattleRules; an error in the log that
// the test has not taken fails it too. See BattleGround for parties, rows, maps and monsters.
//   BattleStage stage;                                 BattleStage stage(seed);
//   stage.beginArena();                                stage.begin("forest_01", stage.party(2, {"bram"}));
//   auto& wolf = stage.addMonster("wolf", 600, 500);   stage.addFighter();
//   stage.send(CPacket_ATTACK_BEGIN_REQ{…});           EXPECT_EQ(stage.playOut(), MissionStateType::Success);
//   stage.run(2000);
//   stage.heard<CPacket_DIE_NOTIFY>()…
class BattleStage : public BattleGround {
 public:
  struct Heard {
    kv_NetPacket packet;
    std::uint32_t user;  // whom it was for, or vs_Socket::ALL_USERS
    std::int64_t tick;
  };

  using BattleGround::BattleGround;
  ~BattleStage();

  // As the client does it, up to the start of play. Throws when the mission cannot be created.
  void begin(std::string_view mission, vs_Party first = party(), std::vector<vs_Party> others = {});
  // On an empty map, the player at 500,500 unless said. Hit points are not counted, and what was heard is forgotten.
  void beginArena(vs_Party first = party(), const kv_CollisionGrid& grid = kv_CollisionGrid({2048, 1024}),
                  kv_Point start = {500, 500});

  void send(kv_MessageView request, std::uint32_t sender = vs_Socket::FIRST_USER);  // served by the next step
  Fighter& addFighter(std::uint32_t user = PLAYER);                                 // it acts at each step

  void step(int ms = STEP_MS);
  void run(int ms);
  bool runUntil(const std::function<bool()>& isSo, int limitMs = 60'000);
  int playOut(int limitMs = 600'000);  // until the mission has ended; gives its MissionStateType

  // What the server has said since forget(), also by direct calls since the last step.
  const std::vector<Heard>& all();
  template <kv_Message T>
  std::vector<T> heard() {
    std::vector<T> found;
    for (const Heard& one : all())
      if (const T* const packet = one.packet.as<T>()) found.push_back(*packet);
    return found;
  }
  std::string ids();    // "21 48 24"
  std::string bytes();  // with the times: alike for runs that are alike
  void forget();

  BattleView view;
  BattleRules rules{view};
  Reports reports;
  bool passesBytes = false;  // each packet is written and read on its way, as behind a game server

 private:
  void listen();
  kv_NetPacket carry(kv_MessageView packet) const;

  std::vector<Heard> m_heard;
  std::deque<Fighter> m_fighters;
};
