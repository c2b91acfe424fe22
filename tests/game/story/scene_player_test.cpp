/*
 * Tests the player of story scenes on its own, without the windows that normally surround it. A
 * small scene passes the client's updates and rendering on to the controller, which the fixture
 * creates through the UI manager and activates before the scene is entered. Tests push pages, wait
 * until their resources are loaded, turn to a page by its number and then look at pixels or count
 * the callbacks of fades. Several of these callbacks change or destroy the player while it is
 * still calling them.
 */
#include "base/time/time_helper.h"
#include "data/tables/world/story_tables.h"
#include "game/scenes/core_scene.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "resource/resource_factory.h"
#include "support/robot/robot.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"

namespace {

using Effect = EPortraitEffectType;

// What the story layer does for its player.
struct Stage final : kv_CoreScene {
  int EPriority() const override { return kv_EScenePriority::HIGH; }
  void InUpdate(double elapsed) override { player->Update(elapsed); }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    player->Render(renderer, kv_UIMgr::INST->RendererArgs());
  }
  // Has to be set before the stage is entered, because updating and rendering use it without a
  // check.
  kv_Ref<PortraitController> player;
};

struct ScenePlayer : testing::Test {
  ScenePlayer() {
    robot.start();
    stage->player = dynamic_cast<PortraitController*>(
        kv_UIMgr::INST->DontDestoryCreateUI_Immediately("", makeScreen<PortraitController>, UILayerGroup::NORMAL)
            .get());
    player().OnActive();
    robot.client().Enter(stage);
  }
  PortraitController& player() const { return *stage->player; }
  void build(std::initializer_list<kv_StorySceneSequenceListType> pages) {
    player().StoryScenePortraitEntity_Push(std::vector(pages));
    // Waits until no resource is left to load, so that the time a test measures afterwards belongs
    // to the effects and not to the loading.
    robot.until([] { return kv_ResourceFactory::IsEmpty(); });
  }

  Robot robot{{.isSeen = true}};
  const kv_Ref<Stage> stage = kv_Make<Stage>();
};

// For people: each effect of the sample's lines at a moment when it is seen.
TEST_F(ScenePlayer, ShowsWhatTheTagsAskFor) {
  player().SetBackground("media/story/brook.png");
  // The first value of a row is the number that NextPage() asks for, the second a background of
  // the page's own.
  build({{1}, {2}, {3}, {4}, {10, "media/story/spring.png"}, {11, "media/story/brook.png"}, {20}, {40}, {41}});
  const auto look = [&](int page, std::initializer_list<int> waits) {
    player().NextPage(page);
    // The waits add up: page 3 is pictured about 100 ms and then about 1000 ms after it was turned
    // to.
    for (const int ms : waits) robot.wait(ms), robot.picture("page" + std::to_string(page));
  };
  look(1, {500});       // fades in, as a shadow
  look(3, {100, 900});  // one slides in, the other shakes, and a picture interrupts
  look(4, {500});
  player().PlaySlideOut();
  player().PlayFadeOut(nullptr);
  robot.wait(400), robot.picture("end_of_page4");
  look(10, {100});
  look(11, {100});
  look(20, {300});
  look(40, {150});
  look(41, {100});
}

TEST_F(ScenePlayer, APagesOwnBackgroundStaysUntilTheNext) {
  player().SetBackground("media/story/brook.png");
  build({{30}, {50, "media/story/spring.png"}, {60}});
  const auto sky = [&](int page) {
    player().NextPage(page);
    return robot.picture("page" + std::to_string(page))->pixel(600, 10);
  };
  // The order matters: page 50 brings its own picture, and page 60, which has none, has to be
  // turned to after it to show that this picture stays.
  const auto brook = sky(30), spring = sky(50);
  EXPECT_NE(brook, spring);
  EXPECT_EQ(sky(60), spring);
}

// A fade has to end on every page, or the story would stand still.
TEST_F(ScenePlayer, FadesCallBackOnceWhateverThePageHas) {
  build({{30}});  // a speaker on the left
  struct Case {
    std::vector<std::pair<Effect, const char*>> tags;
    int fromMs, toMs;
  };
  // Values are seconds, the limits milliseconds. A text that is no number counts as no time at
  // all, and so does a fade of somebody who is not there. Fading only the background by 0.2 still
  // calls back after about one second.
  const Case cases[] = {
      {{}, 0, 50},
      {{{Effect::FADEOUTALL, "0.5"}}, 450, 600},
      {{{Effect::FADEOUTALL, "0"}}, 0, 50},
      {{{Effect::FADEOUTALL, "nonsense"}}, 0, 50},
      {{{Effect::FADEOUTBG, "0.2"}}, 950, 1100},
      {{{Effect::FADEOUT_LEFTCHA, "0.5"}}, 450, 600},
      {{{Effect::FADEOUT_RIGHTCHA, "0.5"}}, 0, 50},  // nobody stands there
  };
  for (const Case& fade : cases) {
    // Starts each case from an empty player, or the effects set for page 30 by the case before
    // would still apply.
    player().Init();
    build({{30}});
    for (const auto& [effect, value] : fade.tags) player().SetPortraitEffect(30, effect, value);
    player().NextPage(30);
    int calls = 0, ms = 0;
    player().PlayFadeOut([&] { ++calls; });
    // Time is counted in frames, so a callback made within PlayFadeOut() itself gives 0 ms. The
    // limit of 2000 keeps a fade that never ends from hanging the test, which then fails at toMs.
    for (; calls == 0 && ms < 2000; ms += Robot::FRAME_MS) robot.step();
    EXPECT_GE(ms, fade.fromMs) << &fade - cases;
    EXPECT_LE(ms, fade.toMs) << &fade - cases;
    // Goes on for a while after the first call, so that a second one would be counted.
    robot.wait(300);
    EXPECT_EQ(calls, 1) << &fade - cases;
  }
}

TEST_F(ScenePlayer, AFadeWithoutTimeEndsWhileTheClockStands) {
  build({{30}});
  player().SetPortraitEffect(30, Effect::FADEOUTALL, "0");
  player().NextPage(30);
  // With this clock halted no time passes for the fade, so it can end only if a length of zero
  // needs no progress. Two frames have to be enough.
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);
  bool hasEnded = false;
  player().PlayFadeOut([&] { hasEnded = true; });
  robot.step();
  robot.step();
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
  EXPECT_TRUE(hasEnded);
}

TEST_F(ScenePlayer, WhatFollowsAFadeMayEndTheSceneOrFadeAgain) {
  build({{3}, {4}});
  player().NextPage(3);
  int fades = 0;
  // The second fade is started from within the callback of the first, so the player must have
  // finished with the old callback before it calls it, or the new one would be lost.
  player().PlayFadeOut([&] { ++fades, player().PlayFadeIn([&] { ++fades; }); });
  robot.until([&] { return fades == 2; });

  player().NextPage(4);
  player().PlaySlideOut();
  player().PlayFadeOut([&] { player().OnDeActive(), player().Init(), ++fades; });
  robot.until([&] { return fades == 3; });
  robot.wait(100);

  build({{4}});
  player().NextPage(4);
  // Here the callback destroys the player that is calling it. The stage keeps its reference and
  // goes on updating it during the wait that follows.
  player().PlayFadeOut([&] { kv_UIMgr::INST->Destroy(&player()), ++fades; });
  robot.until([&] { return fades == 4; });
  robot.wait(100);
}

TEST_F(ScenePlayer, AChangeOfPlaceLeavesTheScene) {
  player().SetBackground("media/story/brook.png");
  build({{3}, {4}});
  player().NextPage(3);
  robot.wait(1000);
  const auto before = robot.picture("before")->pixel(600, 10);
  // Drops the client's resources in the middle of a page. The same pixel of the background has to
  // look as before once 300 ms have passed.
  robot.client().DestoryResourceAll();
  robot.wait(300);
  EXPECT_EQ(robot.picture("after")->pixel(600, 10), before);
}

}  // namespace
