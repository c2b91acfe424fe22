/*
 * Runs the engine on an offscreen window with a test clock and checks the order of what it does in
 * a frame. Layers, engine hooks and events write to one string, which takeCalls() returns and
 * empties, so an expected string is the whole course of a frame: virtual server, input, updates,
 * services, effects 1, layers from the bottom up, effects 4. Hooks on the layers let a test change
 * the engine or throw in the middle of that course.
 */
#include "engine/core_engine.h"

#include <gtest/gtest.h>

#include "base/events/event_helper.h"
#include "base/maths/numbers.h"
#include "engine/empty_scene.h"
#include "platform/clock.h"
#include "platform/input/input.h"
#include "platform/loop.h"
#include "platform/system/facts.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "resource/resource_factory.h"
#include "support/stages/offscreen.h"
#include "support/stages/started_engine.h"
#include "support/turns.h"

namespace {

std::string calls;  // what the layers were asked, in order
void call(const std::string& what) { calls += calls.empty() ? what : ' ' + what; }
std::string takeCalls() { return std::exchange(calls, {}); }

// Writes down every call but the questions about itself.
template <class Scene>
struct LogLayerOf : kv_EmptySceneOf<Scene> {
  explicit LogLayerOf(std::string name, int priority = kv_EScenePriority::NORMAL)
      : name(std::move(name)), priority(priority) {}

  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) override {
    for (int key = 'A'; key <= 'Z'; ++key) {
      if (keyboard.IsKeyDownOnce(key)) call(name + ".keydown" + char(key));
      if (keyboard.IsKeyUpOnce(key)) call(name + ".keyup" + char(key));
    }
    return answer;
  }
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice&) override {
    // Layers see window positions divided by the engine's scale of 2, so a press at 20,20 is
    // logged as 10,10.
    const std::string at =
        '@' + std::to_string(kv_ToInt(mouse.CurPos().x)) + ',' + std::to_string(kv_ToInt(mouse.CurPos().y));
    if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) call(name + ".down" + at);
    if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) call(name + ".up" + at);
    if (mouse.IsMovingOnce()) call(name + ".move" + at);
    if (touch.IsMultiTouch() && touch.GetPinchMoved() != 0)
      call(name + ".pinch" + std::to_string(int(touch.GetPinchMoved())));
    // Unlike onUpdate and onRender it stays set and runs in each call.
    if (onMouse) onMouse();
    return answer;
  }
  void Render(kv_IRenderer&, const kv_IRenderableArgs*) override {
    call(name + ".render");
    // Taken out before the call, so it runs once even if it throws.
    if (onRender) std::exchange(onRender, nullptr)();
  }
  void RegistCaching() override { call(name + ".cache"); }
  int EPriority() const override { return priority; }
  bool IsSkipNextRendering() const override { return hidesOthers; }
  bool OnEntering() override { return call(name + ".enter"), willing; }
  void OnBeforeRunning() override { call(name + ".before"); }
  void Update(double elapsed) override {
    // Adding 0.5 rounds to the nearest, as 0.016 * 1000 may come out just below 16.
    call(name + '.' + std::to_string(int(elapsed * 1000 + 0.5)));
    if (onUpdate) std::exchange(onUpdate, nullptr)();
  }
  void OnLeaving() override { call(name + ".leave"); }

  std::string name;
  int priority;
  int answer = kv_ReturnCodeType::S_OK_CONTINUE;
  bool hidesOthers = false, willing = true;
  std::function<void()> onUpdate, onRender, onMouse;
};
using LogLayer = LogLayerOf<kv_IScene>;

struct RunningScene final : LogLayerOf<kv_IRunningScene> {
  using LogLayerOf::LogLayerOf;
  void dispose() override {
    // The sign tells whether the engine still named this scene as the running one at that moment.
    call(name + ".dispose" + (kv_EngineINST->Running() == this ? "+" : "-"));
    LogLayerOf::dispose();
  }
  void setSceneScale(double) override {}
  double SceneScale() const override { return 2; }
  double GetSceneScaling() const override { return 2; }
  kv_Rectangle GetSceneViewPort() const override { return {}; }
  kv_IMap* World() const override { return nullptr; }
  kv_EntityFactory* EntityFactory() const override { return nullptr; }
  kv_CoreEntity* Player() const override { return nullptr; }
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return kv_ReturnCodeType::E_FAILED_CONTINUE; }
};

class TestEngine final : public StartedEngine {
 public:
  using kv_CoreEngine::AddService;

 private:
  void _loopVirtualServer() override { call("vserver"); }
  void _renderScreenEffects(kv_IRenderer&, EffectDepth depth) override { call("effects" + std::to_string(depth)); }
  void _showRestoring(bool on) override { call(on ? "restoring" : "restored"); }
};

struct Listener : kv_IBase {
  void onInitialize(int code) { initialized = code; }
  void onRunning(kv_Event& event, int) { call(event.type.text); }
  // 99 means that no event has come; the codes expected here are 0 and -1.
  int initialized = 99;
};

struct EngineTest : testing::Test {
  EngineTest() {
    calls.clear();
    // Exceptions that the engine takes from a layer appear in the log as error, in the place where
    // they were reported.
    platform::setUncaughtHandler([](const std::exception_ptr&) { call("error"); });
    stage->addChild(engine);
    engine->add<&Listener::onInitialize>(kv_EngineEvent::INITIALIZE, listener.get());
    // The engine has to be on the stage by now, or it reports -1. The result comes later as an
    // event, so the listener is added first and the loop is turned until it arrives.
    engine->Initialize({0, 0, 400, 200}, {2, 2});
    turnsUntil([&] { return listener->initialized != 99; });
    engine->InputDevice()->Start();
  }
  ~EngineTest() override {
    engine->dispose();
    // Delivers what is still queued while the listener and the handler are there.
    qd_EventHelper::ForceFlush();
    platform::setUncaughtHandler(nullptr);
  }

  kv_Ref<LogLayer> enter(const std::string& name, int priority = kv_EScenePriority::NORMAL) {
    const auto layer = kv_Make<LogLayer>(name, priority);
    // With true the layer joins without the wait for its resources.
    engine->Enter(layer, true);
    return layer;
  }
  std::string frame(int ms = 0) {
    clock.advance(ms);
    engine->Run();
    return takeCalls();
  }
  std::string order() const {
    std::string names;
    for (std::size_t i = 0; auto* layer = static_cast<LogLayer*>(engine->FindFromTop(i)); ++i) names += layer->name;
    return names;
  }

  platform::TestClock clock;
  kv_Ref<platform::GpuLayer> layer = kv_Make<platform::GpuLayer>(offscreenWindow(400, 200));
  kv_Ref<platform::Stage> stage = kv_Make<platform::Stage>(400, 200, layer);
  platform::Input input{stage};
  kv_Ref<TestEngine> engine = kv_Make<TestEngine>();
  kv_Ref<Listener> listener = kv_Make<Listener>();
};

TEST_F(EngineTest, LayersLiveInOrder) {
  ASSERT_EQ(listener->initialized, 0);
  engine->AddService([](double elapsed) { call("service" + std::to_string(int(elapsed * 1000 + 0.5))); });
  const auto a = enter("a"), late = kv_Make<LogLayer>("late");
  EXPECT_EQ(takeCalls(), "a.enter a.cache");
  EXPECT_FALSE(engine->Enter(a));
  a->onUpdate = [&] { engine->Enter(late); };
  // late enters during the update, so it has no turn in this frame. From the next one on it is
  // above a, being younger: updates go from the top down, rendering from the bottom up.
  EXPECT_EQ(frame(16), "vserver a.before a.16 late.enter late.cache service16 effects1 a.render effects4");
  input.key('K', true);
  EXPECT_EQ(frame(16), "vserver a.keydownK late.before late.16 a.16 service16 effects1 a.render late.render effects4");
  input.key('K', false);
  late->answer = 0;  // keeps the input
  late->setVisible(false);
  // The hidden layer still gets input and updates, and its answer keeps the key from a. Of the
  // 12345 ms that passed, 2345 reach the layers and the service.
  EXPECT_EQ(frame(12345), "vserver late.keyupK late.2345 a.2345 service2345 effects1 a.render effects4");
  engine->Leave(late.get());
  // The second call finds nothing to leave, so one late.leave is logged.
  engine->Leave(late.get());
  EXPECT_EQ(frame(), "late.leave vserver a.0 service0 effects1 a.render effects4");
  EXPECT_EQ(engine->FrameCounter(), 4u);

  const auto unwilling = kv_Make<LogLayer>("no");
  // A refusal in OnEntering ends the entry there, before the layer is asked to cache.
  unwilling->willing = false;
  EXPECT_FALSE(engine->Enter(unwilling));
  EXPECT_EQ(takeCalls(), "no.enter");
}

TEST_F(EngineTest, LayerWaitsForItsResourcesUnlessItLeaves) {
  const auto waiting = kv_Make<LogLayer>("w"), gone = kv_Make<LogLayer>("g");
  waiting->hidesOthers = true;
  enter("below");
  engine->Enter(waiting);
  engine->Enter(gone);
  engine->Leave(gone.get());
  takeCalls();
  engine->Run(kv_RunningFilter::ONLY_UPDATE_RENDER);
  EXPECT_EQ(takeCalls(), "below.before below.0 effects1 effects4");  // hidden by a layer that is not there yet
  // Moves no time but lets w finish its wait. g left during its own wait and gets no turn.
  clock.advance(0);
  engine->Run(kv_RunningFilter::ONLY_UPDATE_RENDER);
  EXPECT_EQ(takeCalls(), "w.before w.0 below.0 effects1 w.render effects4");
}

TEST_F(EngineTest, PriorityThenAgeDecidesTheOrder) {
  // 3001 comes first. Within one priority the younger is above, so a, b and d with 3000 stand as
  // dba.
  for (const auto& [name, priority] : std::vector<std::pair<std::string, int>>{
           {"a", 3000}, {"b", 3000}, {"c", 2000}, {"d", 3000}, {"e", 2000}, {"f", 1000}, {"g", 3001}, {"h", 2000}})
    enter(name, priority);
  EXPECT_EQ(order(), "gdbahecf");
  EXPECT_EQ(engine->FindFromClass<LogLayer>(), engine->Top());
  EXPECT_EQ(engine->FindFromTop(8), nullptr);
}

TEST_F(EngineTest, EachLayerHasOneTurnWhileOthersComeAndGo) {
  const auto low = enter("low", 1000), middle = enter("middle"), top = enter("top", 3000);
  frame();
  // The engine is in the middle of its layers when this removes one and adds another. low must
  // still get its turn once, while new has none in this pass.
  top->onUpdate = [&] {
    engine->Leave(middle.get());
    enter("new", 1500);
  };
  engine->Run(kv_RunningFilter::NEED_UPDATE);
  EXPECT_EQ(takeCalls(), "top.0 middle.leave new.enter new.cache low.0");
  // top leaves in its own turn, and low still gets the same press. new gets none, as it has not
  // had its first update.
  top->onMouse = [&] { engine->Leave(top.get()); };
  input.press(platform::MouseButton::Left, 20, 20);
  engine->Run(kv_RunningFilter::NEED_INPUT);
  EXPECT_EQ(takeCalls(), "top.down@10,10 top.leave low.down@10,10");
}

TEST_F(EngineTest, ABrokenLayerLeavesTheOthersTheirTurn) {
  const auto fail = [] { throw std::runtime_error("broken"); };
  enter("low", 1000);
  const auto broken = enter("broken"), top = enter("top", 3000);
  frame();
  engine->AddService([](double) { call("service"); });
  input.press(platform::MouseButton::Left, 20, 20);
  broken->onMouse = broken->onUpdate = fail;
  // Leaves three stacks pushed and the shader state changed before it throws. top renders right
  // after it and must find the base state, whose matrix is the engine's scale of 2.
  broken->onRender = [fail] {
    kv_MatrixStack::Push(), kv_MatrixStack::Current().prependTranslation(7, 7);
    kv_BlendStack::Push(kv_BlendMode::Additive);
    kv_ColorStack::Push(kv_ColorMatrix::tint(1, 0, 0, 1));
    kv_Context3DManager::INST->SetProgramType(kv_Shader2DType::COLOR);
    kv_Context3DManager::INST->SetContext3DVar(kv_Context3DVars::repeat_repeat);
    fail();
  };
  bool isClean = false;
  top->onRender = [&] {
    const kv_Context3DManager& manager = *kv_Context3DManager::INST;
    isClean = kv_MatrixStack::Current() == kv_Matrix3D::scale(2, 2) && kv_ColorStack::Current() == kv_ColorMatrix() &&
              kv_BlendStack::Current() == kv_BlendMode::Normal &&
              manager.CurrentProgramType() == kv_Shader2DType::BASIC &&
              manager.CurrentVars() == kv_Context3DVars::DefaultVars;
  };
  EXPECT_EQ(frame(),
            "vserver top.down@10,10 broken.down@10,10 error low.down@10,10 top.0 broken.0 error low.0 service effects1 "
            "low.render broken.render error top.render effects4");
  EXPECT_TRUE(isClean);
  // onMouse is still set and fails again, while the hooks for update and render ran once and are
  // gone.
  EXPECT_EQ(frame(),
            "vserver error top.0 broken.0 low.0 service effects1 low.render broken.render top.render effects4");
}

TEST_F(EngineTest, FrameRateIsThatOfTheFramesThatShowIt) {
  // If these counted, 60 frames in 1.5 seconds would give 40; the ten after the switch take 1
  // second.
  for (int i = 0; i < 50; ++i) frame(10);
  engine->setViewFPS(true);
  for (int i = 0; i < 10; ++i) frame(100);
  EXPECT_EQ(engine->FPS(), 10);
}

TEST_F(EngineTest, ScriptedInputGivesOneLog) {
  const auto top = enter("t", 3000);
  enter("b");
  frame();
  // The bar marks the end of a pass, so the log shows which pass brought a call.
  const auto pass = [&] {
    engine->Run(kv_RunningFilter::NEED_INPUT);
    call("|");
  };
  using platform::MouseButton;
  // Four events before one pass come out in order, each to t and then to b.
  input.move(20, 20);
  input.press(MouseButton::Left, 20, 20);
  input.move(40, 20);
  input.release(MouseButton::Left, 40, 20);
  pass();
  input.key('T', true);  // faster than a frame
  // Press and release fall into one pass, and the layers hear of the release alone.
  input.key('T', false);
  pass();
  // From here on b hears nothing, as t no longer passes the input down.
  top->answer = kv_ReturnCodeType::S_OK_BREAK;
  input.press(MouseButton::Left, 40, 20);
  pass();
  input.release(MouseButton::Left, 500, -20);  // outside the window
  pass();
  input.fingerDown(1, 100, 100);
  // The first finger acts as the mouse. When the second moves from 200 to 300, the gap in layer
  // units grows from 50 to 100, so the pinch is 50 - 100 = -50; it is told one pass after the
  // move.
  input.fingerDown(2, 200, 100);
  pass();
  input.fingerMove(2, 300, 100);
  pass();
  pass();
  // The fingers lift while input is locked, so no layer is told, not even when the 100 ms are
  // over. The button must still end as up.
  engine->OnLock_Input(100);
  input.fingerUp(1, 100, 100);
  input.fingerUp(2, 300, 100);
  pass();
  clock.advance(101);
  pass();
  EXPECT_EQ(takeCalls(),
            "t.move@10,10 b.move@10,10 t.down@10,10 b.down@10,10 t.move@20,10 b.move@20,10 t.up@20,10 b.up@20,10 | "
            "t.keyupT b.keyupT | t.down@20,10 | t.up@250,-10 | t.move@50,50 t.down@50,50 | | t.pinch-50 | | |");
  EXPECT_TRUE(engine->InputDevice()->Mouse().IsKeyUp(kv_MouseType::LBUTTON));
}

TEST_F(EngineTest, OneSceneRunsAtATime) {
  engine->add<&Listener::onRunning>(kv_EngineEvent::ENTER_RUNNING, listener.get());
  engine->add<&Listener::onRunning>(kv_EngineEvent::LEAVE_RUNNING, listener.get());
  const auto first = kv_Make<RunningScene>("1"), second = kv_Make<RunningScene>("2");
  first->willing = false;
  EXPECT_FALSE(engine->EnterRunning(first));
  EXPECT_FALSE(engine->Running());
  first->willing = true;
  EXPECT_TRUE(engine->EnterRunning(first));
  EXPECT_FALSE(engine->EnterRunning(second));
  // The scene scale is 2: 101 / 2 and 51 / 2 lose their halves.
  EXPECT_EQ(engine->Running()->ConvertMousePos({101, 51}), (kv_Point{50, 25}));
  takeCalls();
  engine->LeaveRunning();
  EXPECT_FALSE(engine->Running());
  EXPECT_TRUE(engine->EnterRunning(second, true));
  engine->LeaveRunning(false);
  // The four events wait until here, so they follow the direct calls of both scenes. The plus
  // shows that scene 1 was disposed of while it was still the running one; with false, scene 2 is
  // left undisposed.
  clock.advance(0);
  EXPECT_EQ(takeCalls(),
            "1.leave 1.dispose+ 2.enter 2.cache 2.leave enter_running leave_running enter_running leave_running");
}

TEST_F(EngineTest, LostContextInAPausedGameComesBackVisible) {
  enter("a");
  frame(16);
  engine->setBackgroundColor(0xFF102030);
  // Game time stands still, so a gets 0 ms in each frame, while the locks after the lost context
  // still run out.
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);
  layer->context()->lose();
  EXPECT_EQ(frame(16), "vserver a.0 restoring");
  EXPECT_TRUE(engine->IsLock_Input());
  turnsUntil([&] { return engine->Context3DProxy()->isValid(); });
  EXPECT_EQ(frame(16), "vserver a.0 restored");
  // After 200 ms nothing is rendered yet; one more lets rendering and input go on.
  EXPECT_EQ(frame(200), "vserver a.0");
  EXPECT_EQ(frame(1), "vserver a.0 effects1 a.render effects4");
  EXPECT_FALSE(engine->IsLock_Input());

  const auto picture = kv_Make<platform::Bitmap>(400, 200);
  layer->context()->readBackBuffer(*picture);
  EXPECT_EQ(picture->pixel(5, 5), 0xFF102030u);  // ready for the next frame
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
}

TEST_F(EngineTest, ALostContextThatComesBackLeavesTheLocksOfOthers) {
  enter("a");
  frame();
  // Locks without a time, held apart from those of the lost context: lifting this render lock
  // leaves rendering locked, and the return of the context does not lift these.
  engine->OnLock_Input(), engine->OnLock_Render();
  layer->context()->lose();
  frame();
  engine->OnUnLock_Render();
  EXPECT_TRUE(engine->IsLock_Render());
  engine->OnLock_Render();
  turnsUntil([&] { return engine->Context3DProxy()->isValid(); });
  EXPECT_EQ(frame(16), "vserver a.16 restored");
  EXPECT_EQ(frame(1000), "vserver a.1000");
  EXPECT_TRUE(engine->IsLock_Input());
  engine->OnUnLock_Render();
  EXPECT_EQ(frame(), "vserver a.0 effects1 a.render effects4");
}

TEST_F(EngineTest, PhonesRestInTheBackground) {
  // The facts are shared by the whole process, so they are put back at the end.
  const platform::Facts here = platform::facts();
  enter("a");
  frame();
  for (const std::string system : {"IOS", "AND"}) {
    platform::setFacts({system + " 1,0,0,0", "Phone", "Desktop", "", false, "client", "1.0.0"});
    const auto paused = [] {
      // Counts how many of the three are paused: three on IOS and none on AND. On both, rendering
      // stops in the background while updates go on.
      return kv_Context3DProxy::isPause() + kv_ResourceFactory::isPause() + qd_EventHelper::isPause();
    };
    platform::setActive(false);
    EXPECT_EQ(paused(), system == "IOS" ? 3 : 0);
    EXPECT_EQ(frame(), "vserver a.0");
    platform::setActive(true);
    EXPECT_EQ(paused(), 0);
    EXPECT_EQ(frame(), "vserver a.0 effects1 a.render effects4");
  }
  platform::setFacts(here);
}

TEST(EngineStart, WithoutAWindowItSaysSo) {
  const auto stage = kv_Make<platform::Stage>(400, 200);
  const auto engine = kv_Make<TestEngine>();
  const auto listener = kv_Make<Listener>();
  engine->add<&Listener::onInitialize>(kv_EngineEvent::INITIALIZE, listener.get());
  // First without a stage, then on a stage that was given no GPU layer; both report -1.
  for (const bool onStage : {false, true}) {
    if (onStage) stage->addChild(engine);
    listener->initialized = 99;
    engine->Initialize({0, 0, 400, 200}, {1, 1});
    EXPECT_EQ(listener->initialized, 99);  // never inside the call
    qd_EventHelper::ForceFlush();
    EXPECT_EQ(listener->initialized, -1);
  }
  // The same handler now listens for the end, so -1 turns to 0 once that event has come.
  engine->add<&Listener::onInitialize>(kv_EngineEvent::DESTORY, listener.get());
  engine->dispose();
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(listener->initialized, 0);
}

}  // namespace
