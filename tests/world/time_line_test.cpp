/*
 * Plays animations and watches what their signals set off: blows, sounds, effects and camera work,
 * and also the movers that carry a figure through a dash, a leap or a lunge. For blows, attacker()
 * writes a model whose attack has just the given signals, act() starts it, play() or Update()
 * moves the time on, and the listener from listen() appends to log, which take() reads and
 * empties. Listeners are bound to an action key, so a blow is heard when the doll acts under that
 * same key. Places are given relative to SPOT; play() takes milliseconds, Update() seconds.
 */
#include <fmt/format.h>

#include "effect/effect_mgr.h"
#include "resource/resource_factory.h"
#include "sound/sound_manager.h"
#include "support/stages/doll.h"
#include "support/stages/figure_stage.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actions/action_setup.h"

namespace {

constexpr std::uint32_t ATTACK = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);  // 600 ms
constexpr std::uint32_t LEAP = kv_FsmType::MakeAnimationType(kv_FsmType::SKILL_LAUNCH, 1);
constexpr int KEY = 0x100;

using Action = kv_ModelFile::Action;

kv_Signal hit(int ms, std::uint32_t dir = kv_eDIR::ALL, bool trigger = false) {
  return {.dir = dir, .OffsetMs = ms, .Trigger = trigger, .body = kv_Signal_DamageEvent()};
}

struct TimeLine : FigureStage {
  // The doll is registered and its model loaded by the time this returns. A test that needs an
  // unfinished model has to call Load() once more.
  kv_Ref<Doll> stand(const std::string& path, const kv_Vector3D& place = SPOT) {
    const auto doll = kv_MakeEntity<Doll>();
    doll->SetActionKey(KEY);
    doll->Load(path);
    doll->ResetPos(place);
    entities().Register(doll, true);
    settle();
    return doll;
  }
  // A man whose attack has only these signals, and what the change adds.
  kv_Ref<Doll> attacker(std::vector<kv_Signal> signals, const std::function<void(Action&)>& change = nullptr) {
    return stand(model(fmt::format("doll{}.bin.xml", ++models), [&](kv_ModelFile& file) {
      Action& attack = actionOf(file, ATTACK);
      // The whole action is replaced, so its former blocks and mover are gone and just the links
      // are carried over. The change runs afterwards and can set new ones.
      attack = {.key = ATTACK, .links = attack.links, .signals = std::move(signals)};
      if (change) change(attack);
    }));
  }
  kv_Ref<Doll> targetOf(Doll& doll, const kv_Vector3D& place) {
    const auto target = stand(MAN, place);
    doll.SetLockOnTarget(target->ID());
    return target;
  }

  // Logs each share in percent, with the time at which the frame began.
  void listen(Doll& doll, std::uint32_t receiver = 1, std::function<void()> then = nullptr) {
    kv_BattleEventHelper::AddEvent(&doll, doll.ID(), KEY, receiver, kv_ActionPriority::RESULT, false,
                                   [this, &doll, then](const kv_ActionEvent& event) {
                                     // Once the animation is gone, a share is neither logged nor
                                     // followed by the deed in then, and tick() is not asked.
                                     if (!doll.CharTimeLine().TimeController()) return;
                                     log += fmt::format("{:.0f}@{} ", event.fDamageRatio * 100, doll.tick());
                                     if (then) then();
                                   });
  }
  std::string take() { return std::exchange(log, {}); }
  ~TimeLine() override { scene.openEmpty(64, 64); }

  std::string log;
  int models = 0;
};

TEST_F(TimeLine, EachSignalFiresOnceARound) {
  // Every firing reports a fiftieth, so the progress counts them.
  const auto firings = [&](Doll& doll, double frame, double speed, double playedMs) {
    static int key = KEY;
    kv_StateAniSetInfo info = kv_MakeAniSetInfo(doll, ATTACK);
    // Fifty shares are more than the 39 firings of the longest case, so the action is not used up
    // before the count ends.
    for (int index = 0; index < 50; ++index) info.ActKeyTimeline->addShare(index);
    doll.act(ATTACK, info, speed, true);
    doll.SetActionKey(key += KEY);
    const auto count = std::make_shared<int>();
    kv_BattleEventHelper::AddEvent(&doll, doll.ID(), key, 1, kv_ActionPriority::RESULT, false, [count] { ++*count; });
    // The time played is the animation's, so it is divided by the speed to get real seconds:
    // 1800.5 ms at speed 0.3 take about 6 s. The last step is cut to what is left.
    for (double left = playedMs / 1000 / speed; left > 0; left -= frame) doll.Update(std::min(frame, left));
    return *count;
  };
  const std::vector signals = {hit(0), hit(199), hit(200), hit(200), hit(299), hit(300), hit(599), hit(600)};
  const auto plain = attacker(signals);
  // One round lasts 200 + 3 * 100 + 300 = 800 ms. The expected counts fit blocks that hold their
  // start but not their end: both signals at 200 and the one at 299 fire three times, those at 0,
  // 199, 300 and 599 once, and the one at 600 not at all.
  const auto repeating = attacker(signals, [](Action& attack) { attack.blocks = {{0, 200}, {200, 300, 3}}; });
  // The longest frame at the highest speed covers 675 ms, more than a whole round of the plain
  // attack, so one Update() has to fire signals from two rounds.
  for (const double frame : {0.0004, 1 / 144.0, 0.0166, 0.1, 0.25})
    for (const double speed : {0.3, 1.0, 2.7}) {
      SCOPED_TRACE(fmt::format("{} s at speed {}", frame, speed));
      EXPECT_EQ(firings(*plain, frame, speed, 3 * 600 + 0.5), 3 * 7);
      EXPECT_EQ(firings(*repeating, frame, speed, 3 * 800 + 0.5), 3 * (4 + 3 * 3));
    }
}

TEST_F(TimeLine, BlowsShareTheirAction) {
  auto missile = hit(300);
  std::get<kv_Signal_DamageEvent>(missile.body).m_pSignal.emplace();
  const std::vector sided = {hit(100, kv_eDIR::LEFTDOWN), hit(200, kv_eDIR::RIGHTDOWN), hit(300)};
  struct Case {
    std::vector<kv_Signal> signals;
    std::uint32_t dir;
    const char* shares;
  };
  // The action is divided among the signals that count for the figure's direction: three blows
  // give 33 percent each. The time is the start of the frame, so the blow at 219 is logged at 200.
  // Of the sided signals one alone counts: that of the figure's own direction or, for RIGHTUP,
  // which has none, the one for ALL.
  const Case cases[] = {
      {{hit(100), hit(219), hit(500)}, kv_eDIR::LEFTDOWN, "33@100 33@200 33@500 "},
      {{hit(40, kv_eDIR::ALL, true), hit(100), hit(200)}, kv_eDIR::LEFTDOWN, "100@40 "},  // nobody awaits a contact
      {{hit(100), missile}, kv_eDIR::LEFTDOWN, "50@100 50@300 "},  // it has no target, and cannot start
      {sided, kv_eDIR::LEFTDOWN, "100@100 "},
      {sided, kv_eDIR::RIGHTDOWN, "100@200 "},
      {sided, kv_eDIR::RIGHTUP, "100@300 "},
  };
  for (const Case& c : cases) {
    const auto doll = attacker(c.signals);
    doll->setDIR(c.dir);
    doll->act(ATTACK);
    listen(*doll);
    play(700);
    EXPECT_EQ(take(), c.shares);
    EXPECT_EQ(doll->used, 0);
  }
}

TEST_F(TimeLine, AllBlowsCanBeForcedButNoneLandsOutsideOfAScene) {
  const auto doll = attacker({hit(100), hit(200)});
  doll->act(ATTACK);
  listen(*doll);
  entities().Remove(doll->ID());
  // This passes both blows while the doll is out of the scene. They are held back rather than
  // lost, and when forced later both are logged at tick 400.
  doll->Update(0.4);
  EXPECT_EQ(take(), "");
  entities().Register(doll);
  doll->CharTimeLine().ForceDoSignalAll();
  EXPECT_EQ(take(), "50@400 50@400 ");
}

TEST_F(TimeLine, ASignalMayPullTheGroundAway) {
  const std::function<void(Doll&)> deeds[] = {
      [](Doll& doll) { doll.act(IDLE); },
      [](Doll& doll) { doll.act(ATTACK); },
      [](Doll& doll) { doll.Load(MAN); },
      [](Doll& doll) { doll.dispose_resource(); },
      [](Doll& doll) { doll.dispose_resource(), doll.dispose(); },
      [](Doll&) { kv_ResourceFactory::DestoryForce(); },
  };
  for (const auto& deed : deeds) {
    const auto doll = attacker({hit(10), hit(11), hit(12)});
    doll->act(ATTACK);
    listen(*doll, 1, [&] { deed(*doll); });
    // The three blows lie within this one frame, so the deed strikes while the signals are still
    // being worked through. Just the first may be logged, even where the deed starts the same
    // attack again.
    doll->Update(0.02);
    EXPECT_EQ(take(), "33@0 ");
    EXPECT_TRUE(!doll->CharTimeLine().TimeController() || doll->tick() == 0);  // a new animation skips nothing
    doll->dispose_resource(), doll->dispose();
  }
}

TEST_F(TimeLine, AStateEnteredWhileTheModelLoadsFindsItsSignalsLater) {
  const auto doll = stand(MAN);
  doll->Load(model("late.bin.xml", [](kv_ModelFile& file) { actionOf(file, ATTACK).signals = {hit(100)}; }));
  // The state is entered before settle(), when the new model is not there yet, so the signals have
  // to be looked up again once it arrives.
  doll->act(ATTACK);
  listen(*doll);
  settle();
  play(200);
  EXPECT_EQ(take(), "100@100 ");
}

TEST_F(TimeLine, OutsideOfASceneOnlySoundsAndEffectsPlay) {
  constexpr int SWING = 131083;
  const auto sounds = kv_Make<kv_SoundManager>();
  const auto doll = attacker({{kv_eDIR::ALL, 0, false, kv_Signal_PlaySound{SWING}},
                              {kv_eDIR::ALL, 0, false, kv_Signal_PlayShaking{true, false, 4, 4}},
                              {kv_eDIR::ALL, 0, false, kv_Signal_CameraWorking{2, 0.1}}});
  const auto heard = [&] {
    std::string text;
    sounds->ForEachChannel(kv_SoundManager::SE, [&](int, auto& channel) { text += fmt::format("{} ", channel.cid); });
    return text;
  };
  entities().Remove(doll->ID());
  doll->act(ATTACK);
  doll->Update(0.02);
  settle(), step();
  EXPECT_EQ(heard(), "131083 ");
  EXPECT_EQ(scene.LocalMatrix(), kv_Matrix3D());

  entities().Register(doll, true);
  doll->act(ATTACK);
  // Now the shaking moves the scene, and the doll's own matrix is shifted by the opposite amount,
  // so the two offsets cancel out.
  play(60);
  EXPECT_NE(scene.LocalMatrix().origin()[0], 0);
  EXPECT_EQ(doll->LocalMatrix().origin()[0], -scene.LocalMatrix().origin()[0]);
  play(200);
  EXPECT_EQ(scene.LocalMatrix(), kv_Matrix3D());
  EXPECT_EQ(scene.SceneScale(), 1);  // it is not the player
  sounds->dispose();
}

TEST_F(TimeLine, AnEffectIsMirroredForTheRightWhereAPartnerTakesItsPlace) {
  constexpr int SLASH = 9001, UNKNOWN = 8999;
  const auto effect = [](std::uint32_t dir, int key, bool mirroring, int depth = DepthType::front) {
    return kv_Signal{dir, 0, false, kv_Signal_PlayEffect{.effect = key, .depth = depth, .mirroring = mirroring}};
  };
  // On which side of a hidden man more is drawn.
  const auto side = [&](std::vector<kv_Signal> signals, std::uint32_t dir) {
    const auto doll = attacker(std::move(signals));
    qd_ResourceHelper::RegistCaching_Signals(*doll, doll->Model());
    settle();
    // With the figure and its shadow hidden, what is drawn comes from the effect. The attack is
    // then started twice, and a single effect must remain.
    doll->setLocalAlpha(0), doll->setVisibleShadow(false), doll->setDIR(dir);
    for (int round = 0; round < 2; ++round) doll->act(ATTACK), play(80);
    EXPECT_EQ(kv_EffectMgr::INST->Length(), 1);
    const auto picture = game.picture();
    // Pixels left of the foot count down and the others up; a surplus of 50 or less is taken as
    // neither side.
    int balance = 0;
    for (int y = 0; y < picture->height(); ++y)
      for (int x = 0; x < picture->width(); ++x)
        if (picture->pixel(x, y) != BLACK) balance += x < FOOT.x ? -1 : 1;
    doll->dispose();
    return std::string(balance < -50 ? "left" : balance > 50 ? "right" : "neither");
  };
  EXPECT_EQ(side({effect(kv_eDIR::ALL, SLASH, true, DepthType::top)}, kv_eDIR::LEFTDOWN), "left");
  EXPECT_EQ(side({effect(kv_eDIR::ALL, SLASH, true)}, kv_eDIR::RIGHTDOWN), "right");
  EXPECT_EQ(side({effect(kv_eDIR::ALL, SLASH, false)}, kv_eDIR::RIGHTDOWN), "left");
  // The signal for the figure's own direction names UNKNOWN, so the one for LEFTDOWN has to stand
  // in for it, and it is mirrored to the right.
  EXPECT_EQ(
      side({effect(kv_eDIR::LEFTDOWN, SLASH, true), effect(kv_eDIR::RIGHTDOWN, UNKNOWN, true)}, kv_eDIR::RIGHTDOWN),
      "right");
}

TEST_F(TimeLine, ThePlayersSignalZoomsTheScene) {
  // The hero is what makes the difference: the same camera signal on an ordinary doll leaves the
  // scale at 1.
  const auto hero = scene.addHero(SPOT);
  hero->Load(model("zooming.bin.xml", [](kv_ModelFile& file) {
    actionOf(file, IDLE).signals = {{kv_eDIR::ALL, 100, false, kv_Signal_CameraWorking{2, 0.1}}};
  }));
  settle();
  play(300);
  EXPECT_EQ(scene.SceneScale(), 2);
}

TEST_F(TimeLine, ADashStrikesEachWhomItTouchesOnce) {
  const auto doll = attacker({hit(150, kv_eDIR::ALL, true), hit(400, kv_eDIR::ALL, true)}, [](Action& attack) {
    attack.blocks = {{0, 100}, {100, 200, -1}, {200, 600}};
    attack.mover = {1, {}, MoverLinearData{500}};
  });
  const auto near = stand(MAN, SPOT + kv_Vector3D{95, 0}), far = stand(MAN, SPOT + kv_Vector3D{245, 40}),
             aside = stand(MAN, SPOT + kv_Vector3D{150, 50}), gone = stand(MAN, SPOT + kv_Vector3D{200, 0});
  kv_StateAniSetInfo info = kv_MakeAniSetInfo(*doll, ATTACK, SPOT + kv_Vector3D{400, 0});
  info.FuncMoverComplete = [&] { log += "arrived"; };
  doll->act(ATTACK, info);
  // The near target is registered twice and must still be struck once.
  for (const auto& target : {near, far, aside, gone, near}) doll->RegistMoverCollider(target->ID(), KEY);
  for (const auto& target : {near, far, aside, gone})
    kv_BattleEventHelper::AddEvent(
        doll.get(), doll->ID(), KEY, target->ID(), kv_ActionPriority::RESULT, false,
        [&, x = target->CurPos().x - SPOT.x] { log += fmt::format("{}@{:.0f} ", x, doll->CurPos().x - SPOT.x); });
  // It is disposed after it was registered, so the dash carries the ID of an entity that is gone
  // and must pass over it.
  gone->dispose();
  play(1500);
  // The first number is the target's distance, the second how far the doll had come. The blow
  // waits for the contact, not for its time of 150 ms. A target 40 beside the line is still
  // touched, one 50 beside it is not.
  EXPECT_EQ(take(), "95@100 245@250 arrived");
  EXPECT_NEAR(doll->OrgPos().x, SPOT.x + 400, 1e-6);
  EXPECT_EQ(doll->tick(), 600);
  doll->dispose();
}

TEST_F(TimeLine, TheSamplesLeapLandsBeforeItsTargetAndThenStrikes) {
  const auto man = stand(MAN);
  const auto target = targetOf(*man, SPOT + kv_Vector3D{-200, 0});
  man->act(LEAP);
  listen(*man, 1, [&] { log += fmt::format("at height {}", kv_ToInt(man->CurPos().z)); });
  double highest = 0;
  // Height is negative z, hence the minus sign.
  for (int frame = 0; frame < 120; ++frame) step(), highest = std::max(highest, -man->CurPos().z);
  EXPECT_GT(highest, 50);
  EXPECT_TRUE(log.starts_with("100@") && log.ends_with("at height 0")) << log;
  EXPECT_NEAR(man->OrgPos().x, target->OrgPos().x + 48, 16);
  EXPECT_EQ(man->used, 0);

  const kv_Vector3D landed = man->OrgPos();
  man->act(LEAP, kv_MakeAniSetInfo(*man, LEAP, SPOT));
  play(400);
  game.picture();
  EXPECT_LT(man->CurPos().z, -30);
  EXPECT_EQ(man->ScreenPosition().y, FOOT.y);  // where its shadow is
  man->act(IDLE);
  step();
  EXPECT_EQ(man->CurPos(), landed);  // a leap that is broken off has not happened
}

TEST_F(TimeLine, ALeapThatNoMoverCarriesStillEnds) {
  const std::function<void(Doll&)> ways[] = {
      [&](Doll& doll) { doll.Load(model("late.bin.xml", [](kv_ModelFile&) {})), doll.act(LEAP), settle(); },
      [&](Doll& doll) { doll.act(LEAP), doll.EndPhysMover(); },
      [&](Doll& doll) { doll.act(LEAP), play(3000), doll.setDIR(doll.DIR() ^ kv_eDIR::ALL); },
  };
  // The leap is begun before its model is there, or loses its mover at once, or is over when the
  // doll turns round. In none of these may the clock wait for a landing: it has to reach the
  // animation's full length.
  for (const auto& begin : ways) {
    const auto man = stand(MAN);
    begin(*man);
    play(3000);
    EXPECT_EQ(man->tick(), man->GetAnimationTotalTick(LEAP));
  }
}

TEST_F(TimeLine, ALungeGoesByTheAnimationsClockAndEndsWhereItBegan) {
  const auto wolf = stand("media/model/wolf.bin");
  const auto target = targetOf(*wolf, SPOT + kv_Vector3D{0, 168});  // 100 between the bodies
  for (const double speed : {1.0, 0.5}) {
    wolf->act(ATTACK, speed);
    // Dividing by the speed puts the animation at 250 ms both times, and at 350 ms after the next
    // step, so the wolf must stand at 60 and 80 whatever the speed. CurPos() shows the lunge,
    // while OrgPos() stays where it was.
    wolf->Update(0.25 / speed);
    EXPECT_NEAR(wolf->CurPos().y - SPOT.y, 60, 0.01);
    wolf->Update(0.1 / speed);
    EXPECT_NEAR(wolf->CurPos().y - SPOT.y, 80, 0.01);
    EXPECT_EQ(wolf->OrgPos(), SPOT);
    wolf->Update(1);
    EXPECT_NEAR(wolf->CurPos().y, SPOT.y, 0.01);
  }
  wolf->act(ATTACK);
  wolf->Update(0.3);
  kv_ResourceFactory::DestoryForce();
  // The resources vanish in the middle of the lunge, and the next frame must put the wolf back
  // exactly, not leave it out in front.
  wolf->Update(0.01);
  EXPECT_EQ(wolf->CurPos(), SPOT);
}

}  // namespace
