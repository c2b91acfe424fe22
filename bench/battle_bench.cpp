#include <ctime>

#include "measure.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "support/fights/battle_ground.h"
#include "world/paths/world_helper.h"

// The virtual server alone: its steps, its late calls, and its notices through the queue.

namespace {

constexpr int MONSTERS = 100, SIDE = 2048, CELL = kv_CollisionGrid::CELL;

// Short walls, across and along, with wide gaps.
kv_CollisionGrid walls() {
  kv_CollisionGrid grid({SIDE, SIDE});
  for (int row = 2; row < grid.rows(); row += 8)
    for (int column = 2; column < grid.columns(); column += 8)
      for (int i = 0; i < 4; ++i)
        (row + column) / 8 % 2 ? grid.setCell(column + i, row, 1) : grid.setCell(column, row + i, 1);
  return grid;
}

double threadMs() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

// Goal: 0.2 ms a step, 2 ms at worst, without allocation.
void HundredMonstersAndAPartyOfFour(benchmark::State& state) {
  BattleGround ground;
  vs_VirtualServer& server = ground.server();
  ground.makeArena(walls(), {SIDE / 2, SIDE / 2});
  ground.create(ground.ARENA, ground.party(8, {"bram", "odile", "tamsin"}));
  server.Loaded_Event();
  std::vector<std::uint32_t> monsters;
  for (int i = 0; i < MONSTERS; ++i) {  // in the lanes between the walls, all within sight of the party
    const int x = SIDE / 2 + (i % 10 - 5) * 2 * CELL, y = SIDE / 2 + (i / 10 % 5 - 2) * 4 * CELL - CELL / 2;
    const kv_Vector3D place = qd_WorldHelper::Conv_OutOfCollision(walls(), {double(x), double(y)}, 3 * CELL);
    monsters.push_back(ground.addMonster(i % 4 ? "wolf" : "bog_sprite", int(place.x), int(place.y), 8).ID());
  }
  server.EntityFactory()->forEachActor([](vs_ActorEntity& actor) { actor.SetUndying(true); });
  ground.frame(300);
  server.MissionTimerStart();
  server.Start();

  std::size_t steps = 0, notices = 0, swings = 0;
  double worst = 0;
  const auto step = [&] {
    // Every two seconds the party turns on another, so that all keep finding their ways.
    if (++steps % 125 == 0)
      server.Socket().SendC2S(CPacket_ATTACK_FOR_READER_REQ{monsters[steps / 125 * 37 % MONSTERS]});
    if (steps % 500 == 60)
      server.Socket().SendC2S(CPacket_MOVE_FOR_READER_REQ{.m_vDestPos = {steps % 1000 < 500 ? 750.0 : 1260.0, 1010}});
    const double start = threadMs();
    ground.frame();
    while (const auto notice = server.Socket().ReadS2C())
      ++notices, swings += notice->as<CPacket_ATTACK_BEGIN_NOTIFY>() != nullptr;
    worst = std::max(worst, threadMs() - start);
  };
  for (int i = 0; i < 20000; ++i) step();
  notices = swings = 0, worst = 0;
  const std::size_t warm = steps;
  measure(state, step);
  const double seconds = double(steps - warm) * ground.STEP_MS / 1000;
  state.counters["worst_ms"] = worst;
  state.counters["notices_a_second"] = double(notices) / seconds;
  state.counters["swings_a_second"] = double(swings) / seconds;
}
BENCHMARK(HundredMonstersAndAPartyOfFour)->Unit(benchmark::kMillisecond)->Iterations(10000);

}  // namespace
