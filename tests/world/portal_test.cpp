/*
 * Plays animations on a portal and checks that it goes back to idling and that the call given with
 * a request comes exactly once, however the animation ends. The fixture's open() replaces the
 * portal, ask() requests an animation and counts its end call, and settle() and play() let loading
 * and time go on. That end call comes later, not from inside the action that caused it, so tests
 * settle before they count. The last test covers the sign that a portal may carry.
 */
#include "world/entities/portal.h"

#include <functional>

#include "base/events/event_helper.h"
#include "data/records/content_id.h"
#include "render/render_stacks.h"
#include "support/stages/figure_stage.h"
#include "world/states/map_fsm_mgr.h"

namespace {

constexpr std::uint32_t ABNORMAL = kv_FsmType::MakeAnimationType(kv_FsmType::ABNORMAL, 0);
constexpr std::uint32_t MISSING = kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 99);

struct Portal : FigureStage {
  void open(const std::string& path, int cid = 0) {
    // The former portal is disposed of first, and the new one takes a fresh id, so both never
    // stand in the scene under the same one.
    if (portal) portal->dispose();
    portal = kv_MakeEntity<kv_Portal>(++id, cid, 0);
    portal->Load(path), portal->ResetPos(SPOT);
    scene.EntityFactory()->Register(portal, true);
  }
  void ask(std::uint32_t animationType = MOVE) {
    portal->PlayAnimation(animationType, [this] { ++ends; });
  }
  std::string withAbnormal() {
    return model("portal.xml", [](kv_ModelFile& file) {
      // Reduces the model to idling and moving, then adds an abnormal action that borrows the
      // links of the idle one.
      std::erase_if(file.actions, [](const auto& action) { return action.key != IDLE && action.key != MOVE; });
      file.actions.push_back({ABNORMAL, actionOf(file, IDLE).links});
    });
  }

  kv_Ref<kv_Portal> portal;
  std::uint32_t id = 0;
  int ends = 0;
};

TEST_F(Portal, PlaysOnceAndIdlesAgain) {
  open(MAN);
  ask();  // while its model loads
  // An update before the model is there must neither drop the request nor use up any of its time:
  // the round below still counts the full length.
  portal->Update(10);
  settle();
  for (int round = 1; round <= 2; ++round) {
    // The first round plays the request made while loading; the second makes its own on a loaded
    // model.
    if (round == 2) ask(), game.update();
    play(portal->GetAnimationTotalTick(MOVE) - 40);
    EXPECT_EQ(portal->GetCurAnimationType(), MOVE);
    EXPECT_EQ(ends, round - 1);
    play(40);
    EXPECT_EQ(portal->GetCurAnimationType(), IDLE);
    EXPECT_EQ(ends, round);
  }
}

TEST_F(Portal, ItsEndCallComesOnceWhateverHappens) {
  const std::string whole = withAbnormal(), broken = brokenModel();
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"no such animation", [&] { ask(MISSING); }},
      {"no model", [&] { portal->Load(""), ask(); }},
      {"a model that fails", [&] { portal->Load(broken), ask(), portal->Update(0); }},
      {"the model goes", [&] { ask(), play(40), portal->dispose_resource(); }},
      {"no machine", [&] { portal = kv_Make<kv_Portal>(0u, 0, 0), ask(); }},
      {"its request is dropped", [&] { ask(), portal->MultiPlayNormal(); }},
      {"its state is left", [&] { ask(), play(40), portal->MultiPlayIdle(); }},
      {"disabled", [&] { ask(), play(40), portal->setEnabled(false); }},
      {"disposed before", [&] { portal->dispose(), ask(); }},
      {"disposed while pending", [&] { ask(), portal->dispose(); }},
      {"disposed while playing", [&] { ask(), play(40), portal->dispose(); }},
  };
  for (const auto& [name, act] : cases) {
    open(whole), settle();
    // Reset after settling, so that nothing left from opening the portal is counted.
    ends = 0;
    act();
    EXPECT_EQ(ends, 0) << name;  // never from inside
    settle();
    EXPECT_EQ(ends, 1) << name;
    // Enabling, playing on and disposing each give a second end call its chance to show up.
    portal->setEnabled(true), play(2000), portal->dispose(), settle();
    EXPECT_EQ(ends, 1) << name;
  }
}

TEST_F(Portal, ABlockThatWaitsDoesNotHoldIt) {
  // Neither block may keep the animation from ending: 300 past its total length the call must have
  // come.
  open(model("blocks.xml", [](kv_ModelFile& file) { actionOf(file, MOVE).blocks = {{0, 100, -1}, {100, 200, -1}}; }));
  settle(), ask();
  play(portal->GetAnimationTotalTick(MOVE) + 300);
  EXPECT_EQ(ends, 1);
}

TEST_F(Portal, ARepeatedAnimationEndsWithItsState) {
  open(MAN), settle();
  // Goes to the state machine directly, since here the idle state is to play the moving animation
  // repeatedly. After three lengths it still plays, and its end call waits until the state is
  // left.
  portal->FSM()->TryChangeState(kv_FsmType::IDLE, kv_Make<kv_TestAnimationArgs>(MOVE, true, [&] { ++ends; }));
  play(3 * portal->GetAnimationTotalTick(MOVE));
  EXPECT_EQ(portal->GetCurAnimationType(), MOVE);
  EXPECT_EQ(ends, 0);
  portal->MultiPlayIdle(), play(20);
  EXPECT_EQ(ends, 1);
}

TEST_F(Portal, IsAbnormalOnlyWithSuchAnAnimation) {
  open(withAbnormal());
  portal->MultiPlayNormal(), settle();
  // Twice its length and still abnormal, so this animation repeats instead of falling back to
  // idling.
  play(2 * portal->GetAnimationTotalTick(ABNORMAL));
  EXPECT_EQ(portal->GetCurAnimationType(), ABNORMAL);
  EXPECT_EQ(portal->GetCurAnimation()->TimeController().Repeated(), 1);

  open(model("plain.xml", [](kv_ModelFile& file) { file.actions = {actionOf(file, IDLE)}; }));
  portal->MultiPlayNormal(), settle();
  EXPECT_EQ(portal->GetCurAnimationType(), IDLE);
}

struct Sign : kv_IBase, kv_IRenderable {
  // Keeps a reference to each sign, so that a test can still look at one after its portal has let
  // go of it.
  static inline std::vector<kv_Ref<Sign>> all;
  explicit Sign(std::string text) : text(std::move(text)) {}
  // Draws nothing; it records where the current matrix puts the origin.
  void Render(kv_IRenderer&, const kv_IRenderableArgs*) override { at = kv_MatrixStack::Current().transformVector({}); }
  std::string text;
  kv_Vector3D at;
};

TEST_F(Portal, ItsSignIsMadeOnceAndGoesWithIt) {
  // The hook is static and shared by all portals, hence the reset at the end of the test.
  kv_Portal::makeSign = [](const std::string& text) -> kv_Ref<kv_IRenderable> {
    return Sign::all.emplace_back(kv_Make<Sign>(text));
  };
  const std::string path = model("boxed.xml", [](kv_ModelFile& file) { file.viewBox = {-30, -80, 60, 80}; });
  open(path), settle(), game.frame();
  EXPECT_TRUE(Sign::all.empty());

  // Two frames are drawn, yet one sign must be made.
  open(path, PortalCID::names().value("path")), settle(), game.frame(), game.frame();
  ASSERT_EQ(Sign::all.size(), 1u);
  EXPECT_EQ(Sign::all[0]->text, "Further on");
  EXPECT_EQ(Sign::all[0]->at, (kv_Vector3D{FOOT.x - 50, FOOT.y - 76 - 100}));
  portal->dispose();
  EXPECT_TRUE(Sign::all[0]->IsGone());
  kv_Portal::makeSign = nullptr;
}

}  // namespace
