/*
 * Brings the engine from construction to its first layer, passes on the application's
 * notifications, and takes everything down again. Initialize() asks for a graphics context;
 * onContextCreated() builds input and renderer and starts loading the singletons;
 * onSingletonsLoaded() creates the device and reserves onReady(), which enters the first layer and
 * reports success. Failures on the way are reported as INITIALIZE with -1. m_bActivated and
 * m_bInitialized, set here, decide whether Render() draws.
 */
#include "base/capabilities_helper.h"
#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/stage_helper.h"
#include "engine/game_option.h"
#include "engine/guarded_turn.h"
#include "engine/layer.h"
#include "engine/vars.h"
#include "files/pack_factory.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "render/renderer2d.h"
#include "resource/resource_factory.h"

kv_CoreEngine::kv_CoreEngine() : m_SwfContainer(kv_Make<platform::DisplayContainer>()) {
  kv_EngineINST = this;
  qd_Helper::setRoot(this);
  addChild(m_SwfContainer);
  platform::keepRunningInBackground(true);

  add<&kv_CoreEngine::onAddedToStage>(ADDED_TO_STAGE, this);
  // These handlers are registered on the application, not on the engine itself, so dispose() must
  // remove each one that is added here.
  platform::Notifier& application = platform::application();
  application.add<&kv_CoreEngine::onExiting>(platform::EXITING, this);
  application.add<&kv_CoreEngine::onDeactivate>(platform::DEACTIVATE, this);
  application.add<&kv_CoreEngine::onActivate>(platform::ACTIVATE, this);
  application.add<&kv_CoreEngine::onInvoke>(platform::INVOKE, this);
  application.add<&kv_CoreEngine::onSuspend>(platform::SUSPEND, this);
}

kv_CoreEngine::~kv_CoreEngine() {
  // Clears the global pointer only if it still points here, so a newer engine keeps its place.
  if (kv_EngineINST == this) kv_EngineINST = nullptr;
}

// Every step from here on continues from a notification or a late call; none holds the loop.
void kv_CoreEngine::Initialize(const kv_Rectangle& orignalViewport, kv_Point screenScaling) {
  m_Stage = stage();
  // The engine must already be on a stage with a GPU layer; otherwise initialization ends here.
  if (!m_Stage || !m_Stage->gpuLayer()) return Notify(kv_EngineEvent::INITIALIZE, -1);

  m_OrignalViewport = m_ScaledViewport = orignalViewport;
  // The scaled viewport is in design units: a width of 1280 at a scale of 1.25 gives 1024. Its x
  // and y stay as they were, and neither scale may be 0.
  m_ScaledViewport.width /= screenScaling.x;
  m_ScaledViewport.height /= screenScaling.y;
  m_ViewportScale = screenScaling;
  m_Stage->gpuLayer()->moveTo(int(orignalViewport.x), int(orignalViewport.y));

  m_Camera = kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{0, 0, 0}, kv_Vector3D{0, 1, 0});
  const int antiAlias = qd_CapabilitiesHelper::IsMobile() ? 0 : 4;
  m_Context3DProxy = kv_Make<kv_Context3DProxy>(m_Stage->gpuLayer(), int(orignalViewport.width),
                                                int(orignalViewport.height), antiAlias);
  m_Context3DProxy->addEventListener<&kv_CoreEngine::onContextCreated>(kv_Context3DEvent::CONTEXT3D_CREATED, this);
  m_Context3DProxy->addEventListener<&kv_CoreEngine::onContextFailed>(kv_Context3DEvent::CONTEXT3D_FAILED, this);
}

void kv_CoreEngine::onContextFailed() {
  // Once the renderer exists the context has been created before, so a later failure is not
  // reported as a failed start.
  if (!m_2dRenderer) Notify(kv_EngineEvent::INITIALIZE, -1);
}

void kv_CoreEngine::onContextCreated() {
  kv_Point origin{m_OrignalViewport.x, m_OrignalViewport.y};
  m_InputScreen = kv_Make<platform::DisplayContainer>();
  addChild(m_InputScreen);
  qd_EtcHelper::ConvStagePos(m_InputScreen.get(), origin);
  m_InputScreen->x = origin.x;
  m_InputScreen->y = origin.y;
  m_InputScreen->fillRect(m_OrignalViewport.width, m_OrignalViewport.height, 0x00FF0000);

  m_InputDevice = kv_Make<kv_InputDevice>(stage(), this, [this](kv_Point p) { return toDesignScreen(p); });
  if (_caretContainer()) addChild(_caretContainer());
  // From here on onContextFailed() stays silent. The device itself is created later, in
  // onSingletonsLoaded().
  m_2dRenderer = kv_Make<kv_Renderer2D>();
  _initialize_singleton({this, [this] { onSingletonsLoaded(); }});
}

kv_Point kv_CoreEngine::toDesignScreen(kv_Point window) const {
  // With the viewport at x = 10 and a scale of 2, window x 330 gives 160. Truncation goes towards
  // zero, so x = 9, just outside, gives 0 as well.
  return {std::trunc((window.x - m_OrignalViewport.x) / m_ViewportScale.x),
          std::trunc((window.y - m_OrignalViewport.y) / m_ViewportScale.y)};
}

void kv_CoreEngine::onSingletonsLoaded() {
  try {
    m_2dRenderer->Create(m_Context3DProxy, m_Camera, int(m_OrignalViewport.width), int(m_OrignalViewport.height));
  } catch (...) {
    // The listeners hear of the failure before the exception leaves. The original error travels
    // nested in the new one, and onReady() is not reserved.
    Notify(kv_EngineEvent::INITIALIZE, -1);
    std::throw_with_nested(std::runtime_error("Failed to create kv_RenderDeviceNew !!!!"));
  }
  // Registered only after the device is created, because onContextDisposed() draws on the
  // renderer.
  m_Context3DProxy->addEventListener<&kv_CoreEngine::onContextDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED, this);
  kv_ResourceFactory::ReserveEvent({this, [this] { onReady(); }});
  // Without the file, the style sheet keeps the value it had.
  if (const kv_Content css = kv_PackFactory::INST().OpenFile("media/etc/stylesheet/stylesheet.css"); css.bytes)
    kv_Vars::styleSheet = kv_StyleSheet::parse(*css.bytes);
}

void kv_CoreEngine::onReady() {
  // The first layer is entered before m_bInitialized is set, and Render() draws nothing until
  // then. Having no first layer still counts as success.
  if (const auto first = _firstLayer()) Enter(first);
  m_bInitialized = true;
  platform::trace("[engine] ready after " + std::to_string(qd_TimeHelper::GetRealTickCount()) + " ms");
  Notify(kv_EngineEvent::INITIALIZE, 0);
}

void kv_CoreEngine::dispose() {
  // A second call does nothing.
  if (IsGone()) return;
  platform::Notifier& application = platform::application();
  application.remove<&kv_CoreEngine::onExiting>(platform::EXITING, this);
  application.remove<&kv_CoreEngine::onDeactivate>(platform::DEACTIVATE, this);
  application.remove<&kv_CoreEngine::onActivate>(platform::ACTIVATE, this);
  application.remove<&kv_CoreEngine::onInvoke>(platform::INVOKE, this);
  application.remove<&kv_CoreEngine::onSuspend>(platform::SUSPEND, this);

  // Sent while the layers, singletons and renderer still exist, so listeners can still reach them.
  Notify(kv_EngineEvent::DESTORY);
  removeChild(m_SwfContainer.get());
  // The running scene goes before the singletons it reads from. The guard keeps an exception there
  // from stopping the rest of the teardown.
  if (m_pCurrentRunning)  // a fight's last deeds read the tables
    kv_GuardedTurn([this] { kv_BaseOf(m_pCurrentRunning.get())->dispose(); });
  _dispose_singleton();
  m_layers.clear();
  m_pCurrentRunning = nullptr;
  removeChild(m_InputScreen.get());
  kv_SafeDispose(m_InputDevice.get());
  // The renderer goes before the camera and the context proxy, both of which were handed to it in
  // Create().
  kv_SafeDispose(m_2dRenderer.get());
  kv_SafeDispose(m_Camera.get());
  kv_SafeDispose(m_Context3DProxy.get());
  m_Stage = nullptr;
  qd_Helper::setRoot(nullptr);
  DisplayContainer::dispose();
}

// --- The application's life ---

void kv_CoreEngine::onAddedToStage() {
  platform::trace("[engine] added to stage");
  kv_Debugger::SetInit();
  ChangeOption(GameOption::RenderingQuality());
  // Set here as well as in onActivate(), since on mobile Render() returns at once while it is
  // false.
  m_bActivated = true;
  OnAddedToStage();
}

void kv_CoreEngine::onExiting() {
  platform::trace("[engine] exiting");
  OnExiting();
}

void kv_CoreEngine::onDeactivate() {
  platform::trace("[engine] deactivate");
  m_bActivated = false;
  // Only iOS pauses the context, resources and events. Elsewhere they carry on, though on mobile
  // the cleared flag still stops drawing.
  if (qd_CapabilitiesHelper::IsIOS()) {
    kv_Context3DProxy::setPause(true);
    kv_ResourceFactory::setPause(true);
    qd_EventHelper::setPause(true);
  }
  OnDeActivate();
}

void kv_CoreEngine::onActivate() {
  platform::trace("[engine] activate");
  m_bActivated = true;
  if (qd_CapabilitiesHelper::IsIOS()) {
    kv_Context3DProxy::setPause(false);
    qd_EventHelper::setPause(false);
    kv_ResourceFactory::setPause(false);
  }
  // The hook runs last, when the flag is set and everything paused has been resumed.
  OnActivate();
}

void kv_CoreEngine::onSuspend() { platform::trace("[engine] suspend"); }

void kv_CoreEngine::onInvoke(const std::vector<std::string>& arguments) {
  platform::trace("[engine] invoke");  // the arguments may hold a login
  OnInvoke(arguments);
}
