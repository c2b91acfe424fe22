/*
 * Starts a real engine, runs a scene in it and hands out its frames as bitmaps. The nested Engine
 * creates the singletons in two stages, because most of them come only after the tables have
 * loaded, and disposes them in reverse around the resources. The constructor blocks until that
 * start is complete and then enters the scene. Afterwards run() drives input, update and drawing
 * by a filter, with late calls flushed on both sides, while picture() only renders and reads the
 * result back.
 */
#include "gallery/small_game.h"

#include <cstdlib>

#include "base/events/event_helper.h"
#include "base/time/tween.h"
#include "data/data_factory.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "effect/signal_safety.h"
#include "engine/core_engine.h"
#include "files/domain.h"
#include "forged_sample.h"
#include "gallery/waiting.h"
#include "model/equip_manager.h"
#include "model/shared_resource.h"
#include "platform/window.h"
#include "render/context3d_manager.h"
#include "render/renderer2d.h"
#include "resource/atlas_factory.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/maps/shadow_renderer.h"
#include "world/resource_kinds.h"

// Of the client's singletons, those that a map and its entities need.
class SmallGame::Engine final : public kv_CoreEngine {
 public:
  kv_Ref<platform::Bitmap> wanted;  // gets the next frame, before that is presented

 private:
  template <class T, class... Args>
  void create(Args&&... args) {
    m_singletons.push_back(kv_Make<T>(std::forward<Args>(args)...));
  }
  // Takes them from the end, so that a singleton goes before those created earlier, and stops when
  // count are left.
  static void disposeDownTo(std::vector<kv_Ref<kv_IBase>>& singletons, std::size_t count) {
    for (; singletons.size() > count; singletons.pop_back()) singletons.back()->dispose();
  }

  void _initialize_singleton(const kv_Call<>& loaded) override {
    create<kv_AtlasFactory>(kv_AtlasConfig::fromFile("sample/server/config_atlas.xml"));
    create<kv_Context3DManager>(Context3DProxy());
    // Marks the atlas factory and the context manager, which must outlive the resources. Whatever
    // is created later is disposed before them.
    m_beforeResources = m_singletons.size();
    kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
    // Reports to the engine only after onTablesLoaded() has created the remaining singletons, so
    // an initialized engine has them all.
    kv_DataFactory::Initialize({this, [this, loaded](int) { onTablesLoaded(), loaded(); }});
  }

  void onTablesLoaded() {
    kv_TextL10N::INST().LoadTextXml();
    create<qd_SharedResource>();
    create<kv_Juggler>();
    create<kv_SignalSafety>();
    create<kv_EffectMgr>();
    create<kv_EntityEffectPool>();
    create<kv_EquipManager>();
    create<kv_ShadowRenderer>();
    AddService([](double elapsed) { kv_EffectMgr::INST->Update(elapsed), kv_Juggler::INST->Update(elapsed); });
  }

  void _dispose_singleton() override {
    // Undoes the start backwards: the late singletons, the resources, then the two that came
    // first. Texts and tables go last.
    disposeDownTo(m_singletons, m_beforeResources);
    kv_ResourceFactory::disposeAll();
    disposeDownTo(m_singletons, 0);
    kv_TextL10N::INST().dispose();
    kv_DataFactory::reset();
  }

  void _renderScreenEffects(kv_IRenderer& renderer, EffectDepth depth) override {
    kv_EffectMgr::INST->RenderScreen(renderer, depth);
    if (depth != ABOVE_LAYERS || !wanted) return;
    // Draws still waiting in the batch would be absent from the copy without this.
    renderer.Flush();
    Context3DProxy()->ActiveContext3D()->readBackBuffer(*wanted);
  }

  std::vector<kv_Ref<kv_IBase>> m_singletons;
  std::size_t m_beforeResources = 0;
};

namespace {

kv_Ref<platform::Stage> openWindow(const SmallGame::Options& options) {
  // SDL reads the variable when its video starts, so it must be set before the window is made.
  if (!options.isShown) setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto window = kv_Make<platform::Window>("gallery", options.width, options.height);
  return kv_Make<platform::Stage>(options.width, options.height, kv_Make<platform::GpuLayer>(window));
}

}  // namespace

SmallGame::SmallGame(Options options)
    : m_stage(openWindow(options)),
      m_engine(kv_Make<Engine>()),
      m_scene(options.scene ? options.scene : kv_Make<SmallScene>()) {
  // Comes before Initialize(), which already reads tables from these folders.
  kv_DOMAIN::SetFolders(forgedSample(), options.folder);
  m_stage->addChild(m_engine);
  m_engine->setBackgroundColor(0xFF000000);
  m_engine->Initialize({0, 0, double(options.width), double(options.height)}, options.scale);
  waitUntil([this] { return m_engine->initialized(); }, "the engine does not start");
  m_engine->InputDevice()->Start();
  m_engine->EnterRunning(m_scene, true);
  frame();  // a layer is drawn and gets input only after its first update
}

SmallGame::~SmallGame() {
  m_engine->LeaveRunning();
  m_engine->dispose();
  m_stage->removeChild(m_engine.get());
  // Runs the calls that leaving and disposing may have queued, so none waits for the next game.
  qd_EventHelper::ForceFlush();
}

kv_CoreEngine& SmallGame::engine() const { return *m_engine; }

void SmallGame::waitForAll() {
  // Flushes at every check, not just once: a late call may ask for more resources, and an empty
  // queue counts only after those calls have run.
  waitUntil([] { return qd_EventHelper::ForceFlush(), kv_ResourceFactory::IsEmpty(); }, "loading does not end");
}

void SmallGame::run(std::uint32_t slices) {
  qd_EventHelper::ForceFlush();
  m_engine->Run(slices);
  qd_EventHelper::ForceFlush();
}

void SmallGame::frame() { run(kv_RunningFilter::ALL); }
void SmallGame::update() { run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_UPDATE); }

kv_Ref<platform::Bitmap> SmallGame::picture(kv_Ref<platform::Bitmap> earlier) {
  m_engine->wanted =
      earlier ? std::move(earlier) : kv_Make<platform::Bitmap>(m_stage->fullScreenWidth(), m_stage->fullScreenHeight());
  m_engine->Run(kv_RunningFilter::NEED_RENDER);
  // Clears the request as it returns the bitmap, so later frames are not read back.
  return std::exchange(m_engine->wanted, nullptr);
}

int SmallGame::drawingCalls() const { return m_engine->Renderer()->DrawingCall(); }

void SmallGame::loseContext() {
  m_engine->Context3DProxy()->ActiveContext3D()->lose();
  // The recovery takes time, and the update that follows lets the scene run once with the new
  // context.
  waitUntil([] { return !kv_Context3DManager::INST->IsRecoveringBuffer(); }, "no GPU context");
  update();
}
