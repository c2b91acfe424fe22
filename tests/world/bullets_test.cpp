/*
 * Fires missiles, shells, ground missiles and blizzards from a host on an empty map and checks
 * when and where they end, what they release and how they look. shot() reserves missile shares
 * under a new action key and counts in `hits` those that come back; landing() steps the clock
 * until the first one does and reads the place of the ground effect. The emitters and their
 * effects come from one pool, so many tests end by checking its counters. A bullet must release
 * its hit once, return to the pool once and carry nothing over to its next use.
 */
#include <fmt/format.h>

#include <numbers>

#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "support/stages/figure_stage.h"
#include "support/stages/plain_actor.h"
#include "world/action_events/battle_event_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/bullets/entity_emitter.h"
#include "world/effect_helper.h"

namespace {

using Type = kv_EntityEmitterType;
using Emitters = std::vector<kv_Ref<kv_CoreEntityEmitter>>;

constexpr int ARROW = 9002, FIREBALL = 9003, SHADOW = 9004, BLAST = 9005, SLASH = 9001, UNKNOWN = 8999;
constexpr double PI = std::numbers::pi, NOT_SET = std::numeric_limits<double>::quiet_NaN();
constexpr std::uint32_t HOST = 1, TARGET = 2;

struct Bullets : FigureStage {
  Bullets() {
    for (const int key : {ARROW, FIREBALL, SHADOW, BLAST, SLASH}) kv_EffectMgr::INST->RegistFromKey(key);
    settle();
  }
  // A new map clears away what still flies. This runs before the members are destroyed, which
  // matters because the handlers from shot() point to this fixture.
  ~Bullets() override { scene.openEmpty(64, 64); }

  kv_Ref<PlainActor> stand(std::uint32_t id, const kv_Vector3D& place) {
    const auto actor = kv_MakeEntity<PlainActor>(id);
    actor->ResetPos(place);
    actor->setVisibleShadow(false);
    entities().Register(actor, true);
    return actor;
  }
  static kv_Vector3D at(double x, double y = 0, double z = 0) { return SPOT + kv_Vector3D{x, y, z}; }

  // Under a new key, with more shares reserved than it can release: `hits` counts those that it does.
  kv_MissileLaunch shot(double speed, double force = 0, double damping = 0) {
    // Steps of 0x100 give each shot an action of its own, so that its shares do not mix with those
    // of the shot before.
    key += 0x100;
    hits = 0;
    for (int i = 0; i < 10; ++i) kv_BattleEventHelper::DoInvoke(host.get(), key, 0.01, 80, 0, true);
    // Only the newest shot counts. A late share of an earlier one fails own == key, and neither
    // hits nor onHit sees it.
    kv_BattleEventHelper::AddEvent(host.get(), HOST, key, TARGET, 100, false, [this, own = key] {
      if (own == key && ++hits && onHit) onHit();
    });
    return {.init_veloc = speed,
            .force = force,
            .dampping = damping,
            .eff_ing = ARROW,
            .eff_shadow = SHADOW,
            .eff_end = BLAST,
            .actionKey = key};
  }

  Emitters emitters(int type) {  // the oldest first
    Emitters found;
    for (const auto& entity : entities().Find_All([](auto&) { return true; }))
      if (auto* emitter = dynamic_cast<kv_CoreEntityEmitter*>(entity.get()))
        if (emitter->GetEmitterType() == type) found.push_back(emitter);
    return found;
  }
  static std::string where(const kv_CoreEntity& entity) {
    const kv_Vector3D place = entity.CurPos() - SPOT;
    return fmt::format("{},{},{}", kv_Round(place.x), kv_Round(place.y), kv_Round(place.z));
  }
  // When the hit came, and where the last effect on the ground lies.
  std::string landing() {
    int ms = 0;
    for (; hits == 0 && ms < 11000; ms += 20) step(20);
    const Emitters ends = emitters(Type::GROUND_EFFECT);
    // Has to be read before the long step, during which the ground effect runs out and its emitter
    // goes back to the pool.
    const std::string text = fmt::format("{} ms at {}", ms, ends.empty() ? "nowhere" : where(*ends.back()));
    step(1000);
    EXPECT_EQ(hits, 1);
    EXPECT_EQ(pool.GetAliveCounter(), 0);
    return text;
  }

  // The middle of what is drawn, from SPOT, and its colour.
  struct Blot {
    int pixels = 0;
    double x = 0, y = 0, red = 0, blue = 0;
  };
  Blot blot(int top = 0, int bottom = 300) {
    const auto picture = game.picture();
    Blot sum;
    for (int y = top; y < bottom; ++y)
      for (int x = 0; x < picture->width(); ++x)
        if (const std::uint32_t colour = picture->pixel(x, y); colour != BLACK)
          ++sum.pixels, sum.x += x, sum.y += y, sum.red += colour >> 16 & 0xFF, sum.blue += colour & 0xFF;
    // Without a coloured pixel the averages are 0 / 0 and mean nothing, so a test for an empty
    // picture may look at pixels only.
    return {sum.pixels, sum.x / sum.pixels - FOOT.x, sum.y / sum.pixels - FOOT.y, sum.red, sum.blue};
  }

  kv_EntityEffectPool& pool = *kv_EntityEffectPool::INST;
  const kv_Ref<PlainActor> host = stand(HOST, SPOT);
  int key = 0, hits = 0;
  std::function<void()> onHit;
};

// A metre is 130 pixels, so a speed of 5 makes 13 in a frame of 20 ms.
TEST_F(Bullets, FlightsEndWhereAndWhenTheyShould) {
  const auto target = stand(TARGET, at(300));
  const auto missile = [&](kv_Vector3D aim, double speed, double force = 0, double damping = 0) {
    return [=, this] { return pool.Fire_Missile(*host, aim, shot(speed, force, damping)); };
  };
  const auto shell = [&](kv_Vector3D aim, double angle) {
    return [=, this] { return pool.Fire_Howitzer(*host, aim, angle, shot(0)); };
  };
  struct Flight {
    const char* name;
    std::function<bool()> fire;
    const char* end;
  };
  // At speed 5, 20 frames make 260, which is 10 short of 270 and within 16; after 19 frames 23
  // were missing. Towards 0, 216, -162 the way is also 270 long, so the time is the same. At speed
  // 50 the first frame ends 20 before the aim at 150 and the second beyond it, which ends the
  // flight too. A bullet without speed lives 10000 ms. A shell whose angle allows no arc lands on
  // its aim in the first frame, and an aim above the ground counts as the ground below it.
  const Flight flights[] = {
      {"within 16 of its aim", missile(at(270), 5), "400 ms at 260,-1,0"},
      {"up the map and into the air", missile(at(0, 216, -162), 5), "400 ms at 0,207,-156"},
      {"from too near", missile(at(10), 0), "20 ms at 0,-1,0"},
      {"past its aim", missile(at(150), 50), "40 ms at 260,-1,0"},
      {"pushed", missile(at(270), 0, 10), "620 ms at 258,-1,0"},
      {"pushed less and less", missile(at(270), 0, 10, 4), "1080 ms at 255,-1,0"},
      {"without speed", missile(at(270), 0), "10000 ms at 0,-1,0"},
      {"at a speed that is no number", missile(at(270), NOT_SET), "20 ms at 0,-1,0"},
      {"off the map", missile(at(-400), 50), "60 ms at nowhere"},
      {"guided, within 32", [&] { return pool.Fire_GuidedMissile(*host, *target, shot(5)); }, "420 ms at 273,-1,0"},
      {"shell", shell(at(130), PI / 4), "440 ms at 121,-1,-3"},
      {"shell, from the ground to the ground", shell(at(0, 130, -80), PI / 4), "440 ms at 0,120,-3"},
      {"shell at no distance", shell(at(0), PI / 4), "20 ms at 0,-1,0"},
      {"flat shell", shell(at(130), 0), "20 ms at 130,-1,0"},
      {"upright shell", shell(at(130), PI / 2), "20 ms at 130,-1,0"},
      {"shell down and backwards", shell(at(130), -2), "20 ms at 130,-1,0"},
      {"shell at an angle that is no number", shell(at(130), NOT_SET), "20 ms at 130,-1,0"},
      {"along the ground", [&] { return pool.Fire_GroundMissile(*host, at(270), 40.9, 50, shot(5)); },
       "360 ms at 206,-1,0"},
      {"three steps in a frame", [&] { return pool.Fire_GroundMissile(*host, at(200), 0, 40, shot(50)); },
       "40 ms at 170,-1,0"},
  };
  for (const Flight& flight : flights) {
    SCOPED_TRACE(flight.name);
    ASSERT_TRUE(flight.fire());
    EXPECT_EQ(landing(), flight.end);
  }
}

TEST_F(Bullets, AGuidedMissileFollowsItsTargetWhileThereIsOne) {
  const auto target = stand(TARGET, at(300));
  pool.Fire_GuidedMissile(*host, *target, shot(5));
  play(200);
  // The missile is at 130 after ten frames and now turns straight down. 13 more frames make 169,
  // which is 31 from the target and within 32.
  target->ResetPos(at(130, 200));
  EXPECT_EQ(landing(), "260 ms at 130,168,0");

  target->ResetPos(at(300));
  pool.Fire_GuidedMissile(*host, *target, shot(5));
  play(200);
  // With the target gone the missile ends in the next frame, at the place it has reached.
  target->dispose();
  EXPECT_EQ(landing(), "20 ms at 130,-1,0");
}

TEST_F(Bullets, TheStartIsMirroredByTheFacingAndAShellsHeightsOrderIt) {
  for (const auto& [dir, missileStart, shellStart] : {std::tuple{kv_eDIR::LEFTDOWN, "-25,1,-40", "-25,1,0"},
                                                      {kv_eDIR::LEFTUP, "-25,1,-40", "35,1,0"},
                                                      {kv_eDIR::RIGHTDOWN, "35,1,-40", "35,1,0"}}) {
    host->setDIR(dir);
    // Only ld_offsetX is mirrored: -30 + 5 gives -25, and turned to the other side 30 + 5 gives
    // 35. For LEFTUP the missile and the shell choose different sides. The shell starts on the
    // ground, whatever height sourceOffset has.
    const kv_MissileLaunch launch{.ld_offsetX = -30, .sourceOffset = {5, 2, -40}, .eff_ing = ARROW, .eff_end = BLAST};
    pool.Fire_Missile(*host, at(200), launch);
    pool.Fire_Howitzer(*host, at(200, 0, -7), 1, launch);
    EXPECT_EQ(where(*emitters(Type::BULLET_MISSILE).back()), missileStart);
    EXPECT_EQ(where(*emitters(Type::BULLET_HOWITZER).back()), shellStart);
  }
  const auto shell = emitters(Type::BULLET_HOWITZER).back();
  // Heights order a shell without moving it: -190 is -150 and the -40 of its start, and the effect
  // at its end has -157, which is -150 and the -7 of the aim.
  EXPECT_EQ(shell->DepthPriority(), -190);
  shell->OnEndEmitter();
  EXPECT_EQ(emitters(Type::GROUND_EFFECT).at(0)->DepthPriority(), -157);
}

TEST_F(Bullets, ABlizzardFiresInTimeFromItsHostsSideAndReleasesOneHitMore) {
  // The missiles come from a point 200 away from the aim at 30 degrees: 400 - 200 * cos 30 is 227,
  // and the height is 200 * sin 30, or 100. Each starts 50 from that point, and three are fired
  // 300 ms apart.
  const kv_BlizzardLaunch blizzard{at(400, 400), 50, PI / 6, 200, 3, 300};
  host->setDIR(kv_eDIR::RIGHTDOWN);
  ASSERT_TRUE(pool.Fire_Blizzard(*host, blizzard, shot(5)));
  EXPECT_EQ(where(*emitters(Type::BULLET_BLIZZARD).at(0)), "227,400,-100");
  std::string log;
  for (int ms = 20; ms <= 10000; ms += 20) {
    const int before = hits;
    step(20);
    if (hits > before) log += fmt::format("hit@{} ", ms);
    for (const auto& missile : emitters(Type::BULLET_MISSILE)) {
      // Skips missiles from earlier frames, so that each one is logged only in the frame in which
      // it was fired.
      if (missile->GetElapsedMs() > 0) continue;
      log += fmt::format("fired@{} ", ms);
      EXPECT_EQ(missile->hostUid, HOST);
      EXPECT_NEAR(qd_Vector3DHelper::Dist(missile->CurPos(), at(226.8, 399, -100)), 50, 0.1);
    }
  }
  // Each missile hits 15 frames after its start. The blizzard's own share comes last, when its
  // time is up at 10000 ms.
  EXPECT_EQ(log, "fired@300 hit@600 fired@600 hit@900 fired@900 hit@1200 hit@10000 ");

  host->setDIR(kv_eDIR::LEFTUP);
  kv_MissileLaunch unknown = shot(5);
  unknown.eff_ing = UNKNOWN;
  pool.Fire_Blizzard(*host, blizzard, unknown);
  // Facing the other way puts the source on the other side of the aim: 400 + 173 is 573.
  EXPECT_EQ(where(*emitters(Type::BULLET_BLIZZARD).at(0)), "573,400,-100");
  play(900);
  EXPECT_EQ(hits, 3);  // missiles that cannot start keep no share
}

TEST_F(Bullets, ARefusedLaunchTakesNothing) {
  const auto gone = stand(TARGET, SPOT);
  gone->dispose();
  const kv_MissileLaunch launch = shot(5);
  EXPECT_FALSE(pool.Fire_Missile(*host, at(99), {.eff_ing = UNKNOWN, .eff_shadow = SHADOW}));
  EXPECT_FALSE(pool.Fire_GroundMissile(*host, at(99), 0, 10, {.eff_ing = UNKNOWN}));
  EXPECT_FALSE(pool.Fire_Missile(*host, at(NOT_SET), launch));
  EXPECT_FALSE(pool.Fire_Howitzer(*gone, at(99), 1, launch));
  EXPECT_FALSE(pool.Fire_GuidedMissile(*host, *gone, launch));
  EXPECT_FALSE(pool.Fire_Blizzard(*gone, {SPOT}, launch));
  EXPECT_FALSE(pool.Fire_Blizzard(*host, {{-1, 0}}, launch));
  // 2048 is already outside the map, while -0.5 at the end of this test is still accepted as a
  // point on it.
  EXPECT_FALSE(pool.Play_OnGround(0, BLAST, {2048, 0}, 0));
  EXPECT_FALSE(pool.Play_OnGround(0, UNKNOWN, SPOT, 0));
  EXPECT_EQ(pool.GetTotalCounter() + pool.effectCount(), 0);

  // An emitter that the registry turns away goes back with both effects, once.
  pool.Fire_Missile(*host, at(99), {.eff_ing = ARROW, .eff_shadow = SHADOW});
  const auto idle = emitters(Type::BULLET_MISSILE).at(0);
  idle->OnEndEmitter();
  // An idle emitter keeps its id for its next use. An actor registered under that id makes the
  // registry refuse the emitter when the pool hands it out again.
  const auto squatter = stand(idle->ID(), SPOT);
  EXPECT_FALSE(pool.Fire_Missile(*host, at(99), launch));
  EXPECT_EQ(pool.GetAliveCounter(), 0);
  squatter->dispose();
  // The first launch finds the two effects that the refusal gave back, the second needs two more.
  // Had they been returned twice, both missiles would share them and the count would stay at 2.
  for (const int effects : {2, 4}) {
    EXPECT_TRUE(pool.Fire_Missile(*host, at(99), launch));
    EXPECT_EQ(pool.effectCount(), effects);
  }
  EXPECT_EQ(hits, 0);
  EXPECT_TRUE(pool.Play_OnGround(0, BLAST, {-0.5, 0}, 0));
}

TEST_F(Bullets, ABulletEndsOnceWhateverItsHitDoes) {
  kv_Ref<kv_CoreEntityEmitter> bullet;
  // Deeds done from inside the hit, while the bullet is still ending. The last one sets key to 0
  // first, so that the reserved shares which the change of map sets free are not counted as hits.
  const std::function<void()> deeds[] = {
      [&] { bullet->OnEndEmitter(); },
      [&] { bullet->dispose(); },
      [&] { pool.Fire_Missile(*host, at(20), {.init_veloc = 5, .eff_ing = ARROW}); },
      [&] { pool.DestoryForce(); },
      [&] { key = 0, scene.openEmpty(2048, 2048); },
  };
  for (const auto& deed : deeds) {
    onHit = deed;
    // The aim is 20 away and a frame covers 13, so the bullet ends in the single step below.
    pool.Fire_Missile(*host, at(20), shot(5));
    bullet = emitters(Type::BULLET_MISSILE).at(0);
    step(20);
    bullet->OnEndEmitter();
    EXPECT_FALSE(entities().IsExist(bullet->ID()));
    // One effect at most, because some of the deeds sweep the effects away as well.
    EXPECT_LE(emitters(Type::GROUND_EFFECT).size(), 1u);
    step(1000);
    EXPECT_EQ(hits, 1);
    EXPECT_EQ(pool.GetAliveCounter(), 0);
  }
}

TEST_F(Bullets, OneWhoseHostHasLeftEndsWithoutAHitAndADisposedOneWithoutAnything) {
  const kv_MissileLaunch launch = shot(5);
  pool.Fire_Missile(*host, at(100), launch), pool.Fire_Missile(*host, at(100), launch);
  const auto disposed = emitters(Type::BULLET_MISSILE).at(0);
  disposed->dispose();
  // The disposal has already taken it out of the registry, so there is nothing left to remove.
  EXPECT_FALSE(entities().Remove(disposed->ID()));
  entities().Remove(HOST);
  play(200);
  EXPECT_EQ(hits, 0);
  // This effect belongs to the second missile. It ended where it was because its host is no longer
  // registered, and it released no share.
  EXPECT_EQ(emitters(Type::GROUND_EFFECT).size(), 1u);
  EXPECT_EQ(pool.GetTotalCounter(), 2);
  host->dispose();
}

TEST_F(Bullets, AreDrawnAlongTheirWayInTheirHueAboveTheirShadow) {
  const auto seen = [&](kv_Vector3D aim, double hue = 0) {
    pool.DestoryForce();
    // The speed is enough to give a direction but too small to move the picture, so blot() sees
    // the missile around its start.
    pool.Fire_Missile(*host, aim, {.init_veloc = 0.001, .eff_ing = ARROW, .ing_hue = hue});
    settle(), step();
    return blot();
  };
  // Feathers and trail outweigh the tip.
  EXPECT_LT(seen(at(100)).x, -5);
  EXPECT_GT(seen(at(-100)).x, 5);
  EXPECT_GT(seen(at(0, 100)).y, 5);
  const Blot diving = seen(at(-100, 0, 100));
  EXPECT_TRUE(diving.x > 3 && diving.y < -3);

  openWhiteMap();
  pool.DestoryForce();
  const auto shooter = stand(TARGET, SPOT);
  // Starts 80 above the ground, which separates the parts in the picture: the flame high up in its
  // new hue, the shadow on the ground at SPOT and clear white between them.
  pool.Fire_Missile(*shooter, at(100, 0, -80),
                    {.sourceOffset = {0, 0, -80}, .eff_ing = FIREBALL, .eff_shadow = SHADOW, .ing_hue = 1});
  settle(), step();
  const auto picture = game.picture();
  const std::uint32_t flame = colourAt(*picture, at(-24, 79));
  EXPECT_GT(flame & 0xFF, (flame >> 16 & 0xFF) + 60) << std::hex << flame;  // it is blue
  EXPECT_TRUE(isColour(colourAt(*picture, SPOT), 0xFFBCBABE, 4));
  EXPECT_EQ(colourAt(*picture, at(0, -20)), WHITE);
}

TEST_F(Bullets, AnEmitterThatIsUsedAgainKeepsOnlyItsId) {
  const auto end = [&](double way, double hue) {
    // An aim 10 away is within 16, so the missile ends in its first frame and what is seen is the
    // slash, turned the way the missile flew.
    pool.Fire_Missile(*host, at(way), {.init_veloc = 0.001, .eff_ing = ARROW, .eff_end = SLASH, .end_hue = hue});
    play(140);
    const Blot seen = blot();
    // Leaves a mirrored scale on the emitter before it returns to the pool. The next slash would
    // come out the wrong way round if the scale were kept.
    emitters(Type::GROUND_EFFECT).at(0)->setLocalScale({-1, 1});
    step(1000);
    return seen;
  };
  const Blot right = end(10, 1), left = end(-10, 0);
  EXPECT_TRUE(right.x > 20 && right.red > right.blue);
  EXPECT_TRUE(left.x < -20 && left.red < left.blue);

  end(10, 1);
  // Starts after half a second: nothing is drawn at 480 ms, and the slash is there at 600. It must
  // show neither the hue nor the direction of the effect before it.
  pool.Play_OnGround(0.5, SLASH, SPOT, 0);
  play(480);
  EXPECT_EQ(blot().pixels, 0);
  play(120);
  const Blot plain = blot();
  EXPECT_TRUE(plain.x < -20 && plain.red < plain.blue);
  play(200);
  EXPECT_EQ(pool.GetAliveCounter(), 0);
  // Four slashes and three missiles have gone by, yet two emitters and two effects were enough,
  // since those that ended are used again.
  EXPECT_EQ(pool.GetTotalCounter(), 2);
  EXPECT_EQ(pool.effectCount(), 2);
}

TEST_F(Bullets, AnEffectAtSomebodysFeetLiesBehindOrBeforeHim) {
  qd_EffectHelper::PlayOnGroundDepth(*host, BLAST, DepthType::back, false);
  qd_EffectHelper::PlayOnGroundDepth(*host, BLAST, DepthType::front, true);
  const Emitters both = emitters(Type::GROUND_EFFECT);
  // A greater depth lies further behind, so the first effect is drawn behind the host and the
  // second before him.
  EXPECT_GT(both.at(0)->Depth(), host->Depth());
  EXPECT_LT(both.at(1)->Depth(), host->Depth());
  EXPECT_EQ(both[1]->hostUid, HOST);
}

TEST_F(Bullets, WithoutItsFileABulletStillHitsAndAGroundEffectEnds) {
  constexpr int HEAL = 9006, GLOW = 9011;
  // Spoils the file of the effect that serves as both missile and shadow below. The one for the
  // end stays intact, so landing() can still read a place.
  write(kv_VcommonEffectTable::INST().Find(GLOW)->m_Resource, "damaged");
  kv_MissileLaunch launch = shot(5);
  launch.eff_ing = launch.eff_shadow = GLOW;
  pool.Play_OnGround(0, HEAL, SPOT, 0);  // nobody has loaded it
  // An effect on the ground that is not loaded ends with its first update instead of holding its
  // emitter.
  emitters(Type::GROUND_EFFECT).at(0)->Update(0.001);
  EXPECT_EQ(pool.GetAliveCounter(), 0);
  pool.Fire_Missile(*host, at(100), launch);
  settle();
  EXPECT_EQ(blot().pixels, 0);
  // The flight does not depend on the picture: seven frames of 13 make 91, which is within 16 of
  // the aim at 100.
  EXPECT_EQ(landing(), "140 ms at 91,-1,0");
}

}  // namespace
