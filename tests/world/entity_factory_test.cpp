/*
 * Registers small probe entities in an empty map and checks who is told what, in which order, and
 * what ends up on the screen. Probes append words to one shared string; Registry's frame empties
 * it, runs one step and returns the words of that step, so event order is compared as plain text.
 * One-shot hooks let a probe remove, add or dispose of entities from inside a notice, while the
 * registry is walking through them. The later tests read pixels instead, for depth, see-through
 * houses, outlines, the limit on players and shadows.
 */
#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <sstream>

#include "engine/core_engine.h"
#include "platform/loop.h"
#include "platform/system/facts.h"
#include "render/render_stacks.h"
#include "support/stages/map_game.h"
#include "world/maps/shadow_renderer.h"

namespace {

// Shared by the probes, so that the order between entities shows. It outlives a test; call take()
// before comparing if earlier words may be left in it.
std::string heard;

// Tells what it hears, and is a square of 40 pixels above its foot.
struct Probe final : PlainEntity {
  Probe(std::string name, int entityType) : PlainEntity(entityType, 0), name(std::move(name)) {}

  void tell(std::string_view what, std::function<void()>* then = nullptr) {
    heard += fmt::format("{}{}.{}", heard.empty() ? "" : " ", name, what);
    // The hook is emptied before it runs, so it fires once and can cause the same notice again
    // without recursion. The moved-out function also survives the end of its probe.
    if (then && *then) std::exchange(*then, nullptr)();
  }
  // Tells first, so that the hook runs before the base class has ended the entity; SetInBound does
  // it the other way round.
  void dispose() override { tell("dispose", &onDispose), PlainEntity::dispose(); }
  void SetInBound(bool inView) override { PlainEntity::SetInBound(inView), tell(inView ? "in" : "out", &onView); }
  void OnEnteringCall() override { tell("come"); }
  void OnLeavingCall() override { tell("go", &onLeaving); }
  void OnOverlap_Enter(kv_CoreEntity&) override { tell("covers"); }
  void OnOverlap_Leave() override { tell("uncovers"); }
  void InUpdate(double) override {
    if (tellsUpdates) tell("update", &onUpdate);
  }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    // Counts passes, not frames: an outline draws the same entity several times in one picture.
    ++drawn;
    // Map y grows up the screen, so a foot at {200, 200} covers x 180 to 220 and y 200 to 240, and
    // a smaller y stands further in front.
    renderer.FillRect(-20, -40, 40, 40, colour, true);
  }
  void RenderGUI(kv_IRenderer&, const kv_IRenderableArgs*) override { ++guis; }
  void RenderShadowCall(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override {
    ++shadows;
    PlainEntity::RenderShadowCall(renderer, args);
  }

  std::string name;
  std::uint32_t colour = 0;
  bool tellsUpdates = true;
  int drawn = 0, guis = 0, shadows = 0;
  std::function<void()> onUpdate, onView, onDispose, onLeaving;
};

constexpr const char* MAN = "media/model/man.bin.xml";

struct Registry : MapGame {
  Registry() {
    scene.openEmpty(4096, 1024);
    world().OnSetMove(100, 100);  // it shows 100 to 420 by 100 to 356
  }
  static kv_Ref<Probe> make(const std::string& name, const kv_Vector3D& at, int type = EntityType::NPC) {
    const auto probe = kv_MakeEntity<Probe>(name, type);
    probe->ResetPos(at);
    return probe;
  }
  // A forced probe is updated out of view too, the others while they are in view.
  kv_Ref<Probe> add(const std::string& name, const kv_Vector3D& at, bool forced = false, int type = EntityType::NPC) {
    const auto probe = make(name, at, type);
    EXPECT_TRUE(entities().Register(probe, forced));
    return probe;
  }
  // Updates are silent and the shadow is off, so the words of a frame and the pixels show just
  // what a test is about.
  kv_Ref<Probe> addSquare(std::uint32_t colour, const kv_Vector3D& at, int type = EntityType::NPC) {
    const auto probe = add(fmt::format("{:06x}", colour & 0xFFFFFF), at, false, type);
    probe->colour = colour, probe->tellsUpdates = false;
    probe->setVisibleShadow(false);
    return probe;
  }
  static std::string take() { return std::exchange(heard, {}); }
  // The commas fix the order: drop old words, run the step, return the new ones.
  std::string frame() { return take(), step(), take(); }
  std::string sortedFrame() {  // for those in view, whose order is the tree's
    std::istringstream words(frame());
    std::vector<std::string> all(std::istream_iterator<std::string>(words), {});
    std::ranges::sort(all);
    return fmt::format("{}", fmt::join(all, " "));
  }
  static std::string names(const kv_EntityFactory::List& list) {
    std::string text;
    for (const auto& entity : list) text += static_cast<Probe&>(*entity).name;
    return text;
  }
  // Draws a new picture on every call, which also raises the probes' counters.
  std::uint32_t colourAt(const kv_Vector3D& onMap) { return MapGame::colourAt(*game.picture(), onMap); }
};

const auto any = [](auto&&...) { return true; };

TEST_F(Registry, EntitiesHearOfTheMovingCameraBeforeAnyIsUpdated) {
  const auto near = add("near", {200, 200}), far = add("far", {1000, 200}), forced = add("forced", {3000, 200}, true);
  // Three refusals: one already registered, a null, and one that belongs to another factory.
  EXPECT_FALSE(entities().Register(near) || entities().Register(nullptr) || kv_Make<kv_EntityFactory>()->Register(far));
  EXPECT_EQ(frame(), "near.in forced.update near.update");
  EXPECT_EQ(frame(), "forced.update near.update");

  // The view is 320 wide, so its right edge comes to 967, one short of far's bounds, which begin
  // at 1000 - 32 = 968.
  world().OnSetMove(1000 - 32 - WIDTH - 1, 100);
  EXPECT_EQ(frame(), "near.out forced.update");
  world().OnMove(1, 0);  // its edge touches the view's
  EXPECT_EQ(frame(), "far.in forced.update far.update");
  world().OnSetMove(2900, 100);
  EXPECT_EQ(frame(), "far.out forced.in forced.update");
  near->ResetPos({3000, 200});
  EXPECT_EQ(frame(), "near.in forced.update near.update");

  // Coming back does not repeat "near.in": the entity keeps its view state while it is away.
  entities().Register(entities().Remove(near->ID()));
  EXPECT_EQ(take(), "near.go near.come");
  EXPECT_EQ(frame(), "forced.update near.update");
  // Moved while unregistered, it learns that it is out of view in the first step after its return.
  entities().Remove(near->ID())->ResetPos({200, 200});
  entities().Register(near);
  EXPECT_EQ(frame(), "near.out forced.update");
}

TEST_F(Registry, ABrokenEntityLeavesTheOthersTheirTurn) {
  // Of forced entities the one registered later goes first, so b throws before a has had its turn.
  add("a", {200, 200}, true), add("b", {200, 200}, true)->onUpdate = [] { throw std::runtime_error("broken"); };
  int errors = 0;
  platform::setUncaughtHandler([&](const std::exception_ptr&) { ++errors; });
  EXPECT_EQ(frame(), "b.in a.in b.update a.update");
  // The handler refers to the local counter and has to be taken off before that goes out of scope.
  platform::setUncaughtHandler(nullptr);
  EXPECT_EQ(errors, 1);
}

TEST_F(Registry, EntitiesRemoveAndAddThemselvesAndEachOtherInAnUpdate) {
  const kv_Vector3D away{3000, 200};
  const auto a = add("a", away, true), b = add("b", away, true), c = add("c", away, true);
  Probe* d = add("d", away, true).get();  // nobody else holds it
  // The registry must keep d alive until its update returns, although d has just removed itself;
  // "lives" is told after that.
  d->onUpdate = [&] { entities().Remove(d->ID()), add("e", away, true), d->tell("lives"); };
  c->onUpdate = [&] { entities().Remove(a->ID()); };
  // The turns run d, c, b, a. Since a is removed by c before its own turn, it hears "go" and no
  // update, and e, added on the way, waits for the next frame.
  EXPECT_EQ(frame(), "d.update d.go e.come d.lives c.update a.go b.update");
  c->onUpdate = [&] { b->dispose(); };
  EXPECT_EQ(frame(), "e.update c.update b.dispose");
  EXPECT_FALSE(entities().Get(b->ID()) || entities().GetMsgReceiver(b->ID()));
  EXPECT_EQ(entities().TotalLength(), 2u);
  EXPECT_EQ(names(entities().Find_All(any)), "ce");

  // Removes c again from within its own removal: "go" must be told once, and the outer call must
  // still return c.
  c->onLeaving = [&] { entities().Remove(c->ID()); };
  EXPECT_EQ(entities().Remove(c->ID()).get(), c.get());
  EXPECT_EQ(take(), "c.go");
  entities().Register(c, true);
  // Reset ends c and e in the middle of the walk, so e loses its turn, while a, registered after
  // Reset has returned, stays and is updated from the next frame on.
  c->onUpdate = [&] { entities().Reset(512, 512), entities().Register(a, true); };
  EXPECT_EQ(frame(), "c.update c.dispose e.dispose a.come");
  EXPECT_EQ(frame(), "a.update");
}

TEST_F(Registry, SoTheyDoInANoticeInAVisitAndWhileAllAreDisposedOf) {
  const auto a = add("a", {200, 200}), b = add("b", {200, 200}), c = add("c", {3000, 200});
  // The tree decides which of the two is told first. That one removes the other and clears its
  // hook, so that the other can be registered again later without striking back.
  a->onView = [&] { entities().Remove(b->ID()), b->onView = nullptr; };
  b->onView = [&] { entities().Remove(a->ID()), a->onView = nullptr; };
  const std::string oneOfThem = sortedFrame();
  EXPECT_TRUE(oneOfThem == "a.in a.update b.go" || oneOfThem == "a.go b.in b.update") << oneOfThem;

  // One of them is still registered, and for that one the call changes nothing.
  entities().Register(a), entities().Register(b);
  int visits = 0;
  EXPECT_TRUE(entities().ForEach_All([&](kv_IEntity& entity) {
    // Taking out and putting back what is being visited must not bring it round again: three
    // entities give three visits. The limit of 100 ends an endless walk and makes the result
    // false.
    entities().Register(entities().Remove(entity.ID()));
    return ++visits < 100;
  }));
  EXPECT_EQ(visits, 3);

  const auto gone = add("gone", {200, 200}), last = add("last", {200, 200});
  gone->dispose(), take();
  // The last registered is disposed of first, so its hook meets a, b and c still waiting. What it
  // removes hears "go", what it disposes of is not ended twice, and a newcomer is refused until
  // Reset is done.
  last->onDispose = [&] {
    entities().Remove(last->ID()), entities().Remove(a->ID()), b->dispose();
    EXPECT_FALSE(entities().Register(make("late", {})));
  };
  entities().Reset(512, 512);
  EXPECT_EQ(take(), "last.dispose a.go b.dispose c.dispose");
  EXPECT_EQ(entities().TotalLength(), 0u);
}

TEST_F(Registry, TheFrontmostIsDrawnLastAndPickedFirst) {
  // Red has the smaller y and so stands in front, although green was registered later.
  const auto red = addSquare(RED, {200, 190}), green = addSquare(GREEN, {200, 200}, EntityType::MONSTER);
  red->name = "r", green->name = "g";
  step();
  EXPECT_EQ(colourAt({200, 220}), RED);
  EXPECT_EQ(names(*entities().Picking({}, any)), "rg");
  // The priority is added to y: 200 - 11 = 189 comes before red's 190, while -10 further down
  // gives 190 and a tie.
  green->setDepthPriority(-11);
  EXPECT_EQ(colourAt({200, 220}), GREEN);
  EXPECT_EQ(names(*entities().Picking({}, any)), "gr");
  red->setEnabled(false);
  EXPECT_EQ(names(*entities().Picking({}, any, EntityType::MONSTER)), "");
  EXPECT_FALSE(entities().Picking({}, [](auto&&...) { return false; }));

  green->setDepthPriority(-10);  // at equal depth, the later one, however the tree has them
  for (int i = 0; i < 4; ++i) {
    (i % 2 ? red : green)->ResetPos({200.0 + i, i % 2 ? 190.0 : 200.0});
    step();
    EXPECT_EQ(colourAt({200, 220}), GREEN);
  }
}

TEST_F(Registry, TheTargetShinesThroughTheHouseThatItStandsBehind) {
  const auto house = addSquare(BLUE, {200, 200}, EntityType::BUILDINGLEVEL_PROP), hero = addSquare(RED, {200, 210});
  house->name = "house", hero->name = "hero";
  house->Load(MAN);
  entities().SetOverlap(hero.get());
  game.waitForAll();
  // The house covers y 200 to 240 and the hero 210 to 250, so 230 lies in both and 204 in the
  // house alone.
  const kv_Vector3D both{200, 230}, houseAlone{200, 204};
  EXPECT_EQ(sortedFrame(), "hero.in house.covers house.in");
  // Half red, half blue: the hidden hero is blended over the house.
  EXPECT_TRUE(isColour(colourAt(both), 0xFF800080));
  EXPECT_EQ(colourAt(houseAlone), BLUE);

  // 210 - 20 = 190 puts the hero in front of the house, so he is drawn in full colour, without a
  // blend.
  hero->setDepthPriority(-20);
  EXPECT_EQ(frame(), "");
  EXPECT_EQ(colourAt(both), RED);
  hero->setDepthPriority(0);
  entities().Remove(hero->ID());  // it is not drawn, and the house must not wait for it
  EXPECT_EQ(frame(), "");
  EXPECT_EQ(colourAt(both), BLUE);

  // The hero is still the target while unregistered: the house lets go of him when it leaves the
  // view and covers him again when it returns, until he is disposed of.
  world().OnSetMove(1000, 100);
  EXPECT_EQ(frame(), "house.out house.uncovers");
  world().OnSetMove(100, 100);
  EXPECT_EQ(frame(), "house.in house.covers");
  hero->dispose();
  EXPECT_EQ(frame(), "house.uncovers");
  EXPECT_EQ(colourAt(both), BLUE);
}

TEST_F(Registry, WhatIsUnderThePointerGetsAnOutlineUnlessItIsThePlayer) {
  const auto villager = addSquare(RED, {200, 200});
  entities().SetMouseOver(villager.get());
  // The hero does not take the outline over; the villager keeps it.
  entities().SetMouseOver(scene.addHero({330, 200}).get());
  step();
  EXPECT_EQ(colourAt({200, 220}), RED);
  // One pass for the villager and eight for the outline. This has to be read before the next
  // colourAt, which draws again.
  EXPECT_EQ(villager->drawn, 1 + 8);
  // The square ends at x 220, so 221 lies in the outline and 224 beyond it.
  EXPECT_EQ(colourAt({221, 220}), YELLOW);
  EXPECT_EQ(colourAt({224, 220}), BLACK);
  entities().setVisibleMouseOver(false);
  EXPECT_EQ(colourAt({221, 220}), BLACK);
  villager->dispose();
  EXPECT_EQ(entities().GetMouseOver(), nullptr);
}

TEST_F(Registry, APhoneDrawsAThinnerOutline) {
  const auto villager = addSquare(RED, {200, 200});
  entities().SetMouseOver(villager.get());
  step();
  // The facts and the quality are global; the facts are put back at the end so that later tests do
  // not run as a phone.
  const platform::Facts before = platform::facts();
  platform::setFacts({.runtimeVersion = "AND 1,0"});
  for (const auto [quality, passes] : {std::pair{1, 4}, {0, 2}}) {
    GameOption::setRenderingQuality(quality);
    villager->drawn = 0, game.picture();
    EXPECT_EQ(villager->drawn, 1 + passes);
  }
  platform::setFacts(before);
}

TEST_F(Registry, OneThatIsRemovedAfterItsEndHearsNothing) {
  const auto gone = add("gone", {200, 200});
  gone->dispose();
  // Drops "come" and "dispose", so that a "go" from Remove would stand alone.
  heard.clear();
  entities().Remove(gone->ID());
  EXPECT_EQ(heard, "");
}

TEST_F(Registry, OfTooManyPlayersTheFarthestIsLeftOutUntilTheNextUpdate) {
  GameOption::setLimitRenderingUser(30);
  // With the 29 below and the hero there are 31 players, one over the limit. This one is 100 from
  // the hero; the monster is farther off at 130 but does not count as a player.
  const auto farthest = add("far", {300, 200}, false, EntityType::USER), monster = add("monster", {330, 200});
  for (int i = 0; i < 29; ++i) add("", {200, 200}, false, EntityType::USER);
  const auto hero = scene.addHero({200, 200});
  // Drawing is what leaves the farthest out, so the picture has to come before the checks.
  step(), game.picture();
  EXPECT_EQ(farthest->drawn + farthest->guis + farthest->shadows, 0);
  EXPECT_EQ(monster->drawn + monster->guis + monster->shadows, 3);
  EXPECT_TRUE(entities().IsExist_Viewport(*hero) && !entities().IsExist_Viewport(*farthest));
  kv_EntityFactory::List all;
  entities().GetEntitiesInViewport(any, all);
  // This list still holds all 31 players and the monster, while Picking passes over the one left
  // out. The next step puts him back.
  EXPECT_EQ(all.size(), 32u);
  EXPECT_EQ(entities().Picking({}, any)->size(), 31u);
  EXPECT_NE(frame().find("far.update"), std::string::npos);
  EXPECT_TRUE(entities().IsExist_Viewport(*farthest));
}

TEST_F(Registry, RealShadowsThatOverlapAreNoDarkerThanOneAlsoAfterALostContext) {
  openWhiteMap();
  const auto addUnseenMan = [&] {
    // Colour 0 is fully transparent, so the shadow is the one thing that can darken the white map.
    const auto man = addSquare(0, {200, 120});
    man->Load(MAN), man->setVisibleShadow(true);
    return man;
  };
  // The darkest colour; all of the picture is opaque.
  const auto darkest = [&] {
    game.waitForAll(), step(0), game.picture();  // a shadow follows the alpha that its entity was last drawn with
    const auto picture = game.picture();
    std::uint32_t least = WHITE;
    for (int y = 0; y < HEIGHT; ++y)
      for (int x = 0; x < WIDTH; ++x) least = std::min(least, picture->pixel(x, y));
    return least;
  };
  EXPECT_EQ(darkest(), WHITE);
  const auto first = addUnseenMan();
  const std::uint32_t one = darkest();
  EXPECT_EQ(kv_ShadowRenderer::Mode(), kv_ShadowRenderer::MODE_REAL);
  // Four bits give steps of 255 / 15 = 17, so a stored value can be off by up to 8.5; hence the
  // tolerance of 9.
  EXPECT_TRUE(isColour(one, 0xFF9F9F9F, 9));  // the texture has four bits a channel
  const auto second = addUnseenMan();
  EXPECT_EQ(darkest(), one);
  game.loseContext();
  step(250);  // for 200 ms the client shows nothing
  EXPECT_EQ(darkest(), one);
  for (const double zoom : {0.5, 1.0}) {
    scene.setSceneScale(zoom);
    // A point 40 above the foot casts its shadow 0.45 * 40 = 18 to the left and 0.25 * 40 = 10 up
    // the map, at {182, 130}.
    EXPECT_EQ(colourAt({200 - 0.45 * 40, 120 + 0.25 * 40}), one) << zoom;
    EXPECT_EQ(colourAt({260, 130}), WHITE);
  }

  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_MEDIUM);
  const std::uint32_t twoBlots = darkest();
  EXPECT_EQ(kv_ShadowRenderer::Mode(), kv_ShadowRenderer::MODE_SIMPLE);
  // Simple shadows do add up: without the second blot the darkest pixel must become lighter, yet
  // not white.
  second->setVisibleShadow(false);
  EXPECT_TRUE(twoBlots < darkest() && darkest() < WHITE);
  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_HIGH);
  // With the second shadow switched off and the first man gone, nothing may be left of the shadows
  // drawn before.
  first->dispose();
  EXPECT_EQ(darkest(), WHITE);
}

TEST(RealShadows, LieAtTheFeetAtAnyScaleOfTheScreen) {
  for (const kv_Point scale : {kv_Point{0.75, 0.75}, {1.5, 1.5}, {2, 1.25}}) {
    platform::TestClock clock;
    SmallGame game({.width = 480, .height = 300, .scale = scale});
    game.engine().setBackgroundColor(MapGame::WHITE);
    game.scene().openEmpty(2048, 2048);
    game.scene().setSceneScale(1.25);
    game.scene().addHero({1000, 1000});
    game.settle();
    const auto picture = game.picture();
    const auto colourAt = [&](kv_Vector3D place) {
      const kv_Point screen = *game.scene().World()->ConvLogicToScreen(place);
      // From map to picture takes both the zoom of 1.25 and the screen's own scale, which may
      // differ between x and y.
      return picture->pixel(int(screen.x * 1.25 * scale.x), int(screen.y * 1.25 * scale.y));
    };
    EXPECT_TRUE(isColour(colourAt({1000 - 0.45 * 85, 1000 + 0.25 * 85}), 0xFF9F9F9F, 9)) << scale.x;  // of his head
    // The head's shadow falls at about {962, 1021}. These points lie 13 above, 21 below and 42 to
    // the left of it, so a shadow that is shifted or too large would reach one of them.
    for (const kv_Vector3D beside : {kv_Vector3D{962, 1034}, {962, 1000}, {920, 1021}})
      EXPECT_EQ(colourAt(beside), MapGame::WHITE) << scale.x;
  }
}

}  // namespace
