#include "gallery/small_game.h"
#include "measure.h"
#include "platform/clock.h"
#include "support/stages/plain_actor.h"
#include "world/action_events/action_key_gen.h"
#include "world/action_events/battle_event_factory.h"
#include "world/action_events/battle_event_helper.h"

// The bookkeeping of hits alone: no animation, nothing drawn.

namespace {

using namespace kv_BattleEventHelper;

// Each hit is an action of its own, which is the worst case: notices that name the attacker by id, a blow, the end.
void hit(kv_ActorEntity& attacker, int key, kv_ActorEntity& target) {
  const std::uint32_t attackerId = attacker.ID(), targetId = target.ID();
  AddEvent(&attacker, attackerId, key, targetId, kv_ActionPriority::DISPLAY, false, [=](const kv_ActionEvent& event) {
    const kv_ActionBlackboard* board = GetBlackboard(nullptr, attackerId, key, targetId);
    benchmark::DoNotOptimize(board->ReadData(kv_EActionData::DMG_ATTACK) * event.fDamageRatio);
  });
  WriteBlackboard(nullptr, attackerId, key, targetId).AddValue(kv_EActionData::DMG_ATTACK, 10);
  RefreshInvokeProgress(&attacker, key, kv_ActionPriority::DISPLAY);
  AddEvent(nullptr, attackerId, key, targetId, kv_ActionPriority::RESULT, false,
           {&target, [&target](const kv_ActionEvent& event) {
              target.Stats().Sub(kv_EStatsBasic::HP, 10 * event.fDamageRatio);
            }});
  DoInvoke(&attacker, key, 1);
  EndAction(&attacker, key);
}

// Goal: under 0.03 ms a frame, without allocation.
void HundredFightersWithTenHitsASecond(benchmark::State& state) {
  constexpr int FIGHTERS = 100, FRAME_MS = 17, FRAMES_A_HIT = 6;
  platform::TestClock clock;
  SmallGame game;
  game.scene().openEmpty(2048, 2048);
  std::vector<kv_Ref<PlainActor>> fighters;
  for (std::uint32_t id = 1; id <= FIGHTERS; ++id)
    game.scene().EntityFactory()->Register(fighters.emplace_back(kv_MakeEntity<PlainActor>(id)));

  kv_ActionKey keys;
  std::size_t frames = 0;
  const auto frame = [&] {
    clock.set(platform::nowMs() + FRAME_MS);
    for (std::size_t i = ++frames % FRAMES_A_HIT; i < FIGHTERS; i += FRAMES_A_HIT)
      hit(*fighters[i], keys.MainGen(), *fighters[(i + 1) % FIGHTERS]);
    for (const auto& fighter : fighters) fighter->BattleEventProc().GarbageInvokeCollect();
  };
  for (int i = 0; i < 3000; ++i) frame();  // many garbage passes
  measure(state, frame);
}
BENCHMARK(HundredFightersWithTenHitsASecond)->Unit(benchmark::kMillisecond);

}  // namespace
