#pragma once

#include <gtest/gtest.h>

#include <string>

#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/misses.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "support/stages/offscreen.h"
#include "support/stages/started_engine.h"
#include "ui/ui_mgr.h"

// A UI document around the XML of its root: uiDocument("width='80'", "<Component type='GROUP' customid='box'/>").
// Forms and animations come behind the root.
inline std::string uiDocument(const std::string& attributes, const std::string& children = "",
                              const std::string& behind = "") {
  return "<kv><header><magiccode>KUI</magiccode><version>2.0.1</version></header><body><Component type='LAYER' " +
         attributes + ">" + children + "</Component>" + behind + "</body></kv>";
}

// The root fades out in 100 ms on that trigger, or from 0 in.
inline std::string fadeOn(const std::string& trigger, int from = 1) {
  return "<Animation name='" + trigger +
         "'><Object name='this'><Target name='LocalColor.MA' type='tween'>"
         "<Frame duration='100' begin='" +
         std::to_string(from) + "' end='" + std::to_string(1 - from) +
         "'/></Target></Object></Animation>"
         "<PlayInfo name='" +
         trigger + "' trigger='" + trigger + "'/>";
}

// The UI manager on a real engine with a small view, a content folder of the test's own and a clock that stands still.
// Input goes through the window. A test fails on any miss that it has not taken.
class UiStage : public testing::Test {
 public:
  static constexpr int WIDTH = 400, HEIGHT = 200;

  // Writes down the misses, and whatever the test adds.
  struct Log : kv_IBase {
    void add(const std::string& entry) { text += (text.empty() ? "" : " ") + entry; }
    void onMiss(kv_MissKind kind, const std::string& name) { add(std::string(kv_Misses::toString(kind)) + ':' + name); }
    void onStarted(int) { add("started"); }
    std::string take() { return std::exchange(text, {}); }
    std::string text;
  };

  explicit UiStage(const kv_ResourceKinds& kinds = {}) {
    kv_DOMAIN::SetFolders(folder.path() + "/", "");
    stage->addChild(engine);
    engine->add<&Log::onStarted>(kv_EngineEvent::INITIALIZE, log.get());
    engine->Initialize({0, 0, WIDTH, HEIGHT}, {1, 1});
    turnsUntil([&] { return !log->take().empty(); });
    kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);
    kv_Misses::notices().add<&Log::onMiss>(kv_Misses::MISSED, misses.get());
    engine->InputDevice()->Start();
    ui->Initialize();
    engine->Enter(ui, true);
    frame();
  }
  ~UiStage() override {
    EXPECT_EQ(misses->take(), "") << "misses";
    ui->dispose();
    kv_ControlFactory::reset();
    engine->dispose();
    qd_EventHelper::ForceFlush();
    kv_Debugger::reset();  // it counts the entries of a second, and each test begins at the same one
  }

  // --- Documents. A file whose name does not end in ".xml" arrives as bytes. ---

  void write(const std::string& path, const std::string& content) const {
    platform::writeFile(folder.path() + "/" + path, content);
  }
  template <class T = kv_CoreLayerUI>
  kv_Ref<T> make(const std::string& document, UILayerGroup group = UILayerGroup::NORMAL) {
    const std::string path = "made" + std::to_string(++m_made) + (document.starts_with('<') ? ".ui.xml" : ".ui");
    write(path, document);
    return ui->CreateUI_Immediately<T>(path, group);
  }
  template <class T = kv_CoreLayerUI>
  kv_Ref<T> open(const std::string& document, UILayerGroup group = UILayerGroup::NORMAL) {
    const auto layer = make<T>(document, group);
    ui->Active(layer->GetID());
    return layer;
  }

  // --- Time, and the player. Each of these runs a frame, as the client does but for the drawing. ---

  void frame(int ms = 0) {
    clock.advance(ms);
    qd_EventHelper::ForceFlush();
    engine->Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_DISPATCH_EVENT);
    engine->Run(kv_RunningFilter::NEED_UPDATE);
    qd_EventHelper::ForceFlush();
  }
  void wait(int ms) {
    for (; ms > 0; ms -= 10) frame(10);
  }
  void move(double x, double y) { input.move(x, y), frame(); }
  void press(double x, double y) { input.press(platform::MouseButton::Left, x, y), frame(); }
  void release(double x, double y) { input.release(platform::MouseButton::Left, x, y), frame(); }
  void tap(double x, double y) { press(x, y), release(x, y); }
  void key(int code) { input.key(code, true), frame(), input.key(code, false), frame(); }
  void back() { key(0x01000016); }

  // Runs a frame and draws the screens on black.
  kv_Ref<platform::Bitmap> picture() {
    frame();
    platform::GpuContext& context = *engine->Context3DProxy()->ActiveContext3D();
    context.clear(0, 0, 0);
    engine->Renderer()->ClearScreen();
    kv_Context3DManager::INST->ResetDrawingState();
    ui->Render(*engine->Renderer());
    engine->Renderer()->Flush();
    auto bitmap = kv_Make<platform::Bitmap>(WIDTH, HEIGHT);
    context.readBackBuffer(*bitmap);
    return bitmap;
  }

  FreshFolder folder;
  platform::TestClock clock;
  kv_Ref<platform::Stage> stage =
      kv_Make<platform::Stage>(WIDTH, HEIGHT, kv_Make<platform::GpuLayer>(offscreenWindow(WIDTH, HEIGHT)));
  platform::Input input{stage};
  kv_Ref<StartedEngine> engine = kv_Make<StartedEngine>();
  kv_Ref<kv_UIMgr> ui = kv_Make<kv_UIMgr>();
  kv_Ref<Log> log = kv_Make<Log>(), misses = kv_Make<Log>();  // "control:btn_ok file:skin.ui.xml"

 private:
  int m_made = 0;
};
