/*
 * Checks that a hit's damage shows on the target in the right shares and at the right frames.
 * run() starts the attack of a Fight, lets notice() report a total of 90 at some moment, and after
 * each frame from then on compares the shown hit points and the number of shares with the plan.
 * Each fight is repeated with the notice at several moments, since the damage may be known before,
 * between or after the blows. At the end the whole 90 must be gone, with no action or missile left
 * over.
 */
#include <fmt/format.h>

#include <map>
#include <set>

#include "base/events/event_helper.h"
#include "support/stages/figure_stage.h"
#include "support/stages/shown_fighter.h"
#include "world/action_events/battle_event_factory.h"
#include "world/action_events/battle_event_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/states/core_fsm_mgr.h"
#include "world/states/core_state.h"

// The whole way of a hit: a state, its animation's signals, real missiles, and the target's hit points.

namespace {

constexpr std::uint32_t ATTACK = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);  // 600 ms
constexpr int FRAME_MS = 20, ARROW = 9002, UNKNOWN = 8999;
constexpr double DISTANCE = 270;  // 20 frames at a speed of 5

kv_Signal hit(int ms, bool trigger = false) {
  return {.dir = kv_eDIR::ALL, .OffsetMs = ms, .Trigger = trigger, .body = kv_Signal_DamageEvent()};
}

// What is not given stays unset, as in a file that leaves it out.
kv_Signal missile(int ms, std::optional<double> speed, int effect = ARROW, bool isGuided = false) {
  kv_Signal signal = hit(ms);
  kv_Signal_Missile& missile = std::get<kv_Signal_DamageEvent>(signal.body).m_pSignal.emplace();
  if (speed) missile.m_fVeloc = *speed;
  missile.m_doing_effect = effect;
  missile.m_bGuidedType = isGuided;
  return signal;
}

struct Fight {
  const char* name;
  std::vector<kv_Signal> signals;
  // The sums are running totals. Two entries with the same time are two shares in one frame, such
  // as {520, 45} and {520, 90}, which a plain map would merge.
  std::multimap<int, int> lost;  // hit points, from the end of the frame at that time on
  int twistAt = -1;
  std::function<void()> twist;
  bool needsNet = false;  // for the rest, some seconds later
};

struct WholeHits : FigureStage {
  ~WholeHits() override {
    scene.openEmpty(64, 64);
    kv_BattleEventHelper::reset();
  }

  std::string modelFor(const Fight& fight) {
    return model(fmt::format("fighter{}.bin.xml", ++models), [&](kv_ModelFile& file) {
      kv_ModelFile::Action& attack = actionOf(file, ATTACK);
      attack = {.key = ATTACK, .links = attack.links, .signals = fight.signals};
      // A fight that begins with a trigger also gets a dash, so its list of signals must not be
      // empty.
      if (!fight.signals.front().Trigger) return;
      attack.blocks = {{0, 100}, {100, 200, -1}, {200, 600}};
      attack.mover = {1, {}, MoverLinearData{400}};
    });
  }

  kv_Ref<ShownFighter> stand(const std::string& path, const kv_Vector3D& place) {
    const auto fighter = kv_MakeEntity<ShownFighter>(EntityType::MONSTER);
    fighter->Load(path);
    fighter->ResetPos(place);
    entities().Register(fighter, true);
    return fighter;
  }

  void run(const Fight& fight, const std::string& path, int noticeAt) {
    scene.openEmpty(2048, 2048);
    kv_BattleEventHelper::reset();
    attacker = stand(path, SPOT);
    target = stand(MAN, SPOT + kv_Vector3D{DISTANCE});
    settle();
    key = attacker->newKey();
    attacker->act(ATTACK, target->ID(), key);
    if (noticeAt < 0) notice();
    qd_EventHelper::ForceFlush();

    int lost = 0, expectedShares = 0;
    for (int ms = 0; ms <= std::max({noticeAt, fight.twistAt, fight.lost.rbegin()->first}); ms += FRAME_MS) {
      if (ms > 0) step(FRAME_MS);
      // The twist comes after the step to its time and before the comparison, so its effect must
      // show in that same frame.
      if (ms == fight.twistAt) fight.twist(), qd_EventHelper::ForceFlush();
      for (const auto& [at, sum] : fight.lost)
        if (at == ms) lost = sum, ++expectedShares;
      // Shares that fell due before the notice are paid together, as one. With three hits and the
      // notice at 500, the first two give a single share of 60, and the third follows at 520 as
      // the second share.
      if (ms == noticeAt) notice(), expectedShares = lost > 0;
      if (ms < noticeAt) continue;
      ASSERT_NEAR(target->shownHp(), ShownFighter::FULL_HP - lost, 0.001) << ms;
      ASSERT_EQ(shares, expectedShares) << ms;
    }
    for (int second = 0; second < 11; ++second) step(1000);
    EXPECT_EQ(target->shownHp(), ShownFighter::FULL_HP - 90);
    // An action that was not ended pays its rest as one more share during these eleven seconds.
    EXPECT_EQ(shares, expectedShares + fight.needsNet);
    EXPECT_EQ(attacker->BattleEventProc().actionCount(), 0);
    EXPECT_EQ(kv_BattleEventFactory::rescuedEvents > 0, fight.needsNet);
    EXPECT_EQ(kv_EntityEffectPool::INST->GetAliveCounter(), 0);
  }

  void notice() {
    shares = 0;
    target->takeDamage(attacker->ID(), key, 90);
    kv_BattleEventHelper::AddEvent(nullptr, attacker->ID(), key, target->ID(), kv_ActionPriority::DISPLAY, false,
                                   [this] { ++shares; });
  }

  kv_Ref<ShownFighter> attacker, target;
  int key = 0, shares = 0, models = 0;
};

TEST_F(WholeHits, AddUpEachInItsFrame) {
  const std::vector three = {hit(100), hit(219), hit(500)};
  const auto interrupt = [&] { attacker->FSM()->TryChangeState(kv_FsmType::IDLE); };
  const auto dispose = [&] { attacker->dispose(); };
  const auto forget = [&] { entities().Remove(attacker->ID())->dispose(); };
  // The state gets a new key before it is broken off, so its end no longer concerns the fight's
  // own action, which stays open.
  const auto stopSilently = [&] {
    static_cast<fsm_Core_State*>(attacker->FSM()->Current())->ResetActionKey(attacker->newKey()), interrupt();
  };
  const auto dashThrough = [&] {
    attacker->ResetPhysMover(SPOT, SPOT + kv_Vector3D{400}, true);
    attacker->RegistMoverCollider(target->ID(), key);
  };
  // A blow shows at the end of the frame that holds it: 100 at 120, and 219 at 220. A refused
  // missile still pays its share at once. The trigger at 150 waits until 760 when a contact is
  // registered, and strikes at 160 when none is. After an interruption the rest is paid in that
  // frame, unless a missile is still flying: then both shares of 45 come with its impact at 520.
  const Fight fights[] = {
      {"three hits", three, {{120, 30}, {220, 60}, {520, 90}}},
      {"a blow and two missiles", {hit(0), missile(100, 5), missile(300, 5)}, {{20, 30}, {520, 60}, {720, 90}}},
      {"guided missile", {missile(100, 5, ARROW, true)}, {{500, 90}}},
      {"slow missile", {missile(100, 0.3)}, {{6640, 90}}},
      {"missile whose values are unset", {missile(100, {})}, {{10120, 90}}},
      {"refused launch", {missile(100, 5, UNKNOWN), hit(300)}, {{120, 45}, {320, 90}}},
      {"contact", {hit(150, true)}, {{760, 90}}, 0, dashThrough},
      {"trigger that awaits nobody", {hit(150, true)}, {{160, 90}}},
      {"interrupted", three, {{120, 30}, {160, 90}}, 160, interrupt},
      {"interrupted before any blow", three, {{40, 90}}, 40, interrupt},
      {"interrupted behind a missile", {missile(100, 5), hit(300)}, {{520, 45}, {520, 90}}, 160, interrupt},
      {"attacker disposed behind a missile", {hit(0), missile(100, 5)}, {{20, 45}, {200, 90}}, 200, dispose},
      {"attacker unknown", three, {{0, 90}}, 0, forget},
      {"never ended", three, {{120, 30}}, 160, stopSilently, true},
  };
  for (const Fight& fight : fights) {
    const std::string path = modelFor(fight);
    std::set<int> notices = {-1};  // before the state begins, before each share, and after all
    // For a share at 0 this gives -20, which run() treats like -1. Shares at the same time give
    // one notice, as the set drops duplicates.
    for (const auto& [ms, lost] : fight.lost) notices.insert(ms - FRAME_MS);
    notices.insert(fight.lost.rbegin()->first + 800);
    for (const int noticeAt : notices) {
      SCOPED_TRACE(fmt::format("{}, notice at {}", fight.name, noticeAt));
      run(fight, path, noticeAt);
    }
  }
}

TEST_F(WholeHits, AnOrderThatComesToNothingStillEndsItsAction) {
  attacker = stand(MAN, SPOT), target = stand(MAN, SPOT + kv_Vector3D{DISTANCE});
  const auto order = [&] { attacker->act(ATTACK, target->ID(), key = attacker->newKey()), notice(); };
  order(), qd_EventHelper::ForceFlush();  // its model is still loading
  EXPECT_EQ(shares, 1);
  settle();
  target->refill();
  // The second act() replaces the first under a new key before a frame has passed, so the order
  // just noticed must be paid in full at once, in one share.
  order();
  attacker->act(ATTACK, target->ID(), attacker->newKey());
  EXPECT_EQ(shares, 1);
}

}  // namespace
