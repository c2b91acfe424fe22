#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "base/time/time_helper.h"
#include "engine/frame_rate.h"
#include "engine/input_device.h"
#include "engine/scene.h"
#include "platform/display/display.h"
#include "render/camera.h"
#include "render/color_matrix.h"
#include "render/context3d_proxy.h"

class kv_Renderer2D;

// The slices of a frame. Whatever the combination, they run in the order virtual server, input, update, render.
struct kv_RunningFilter {
  enum : std::uint32_t {
    NEED_UPDATE = 1,
    NEED_RENDER = 2,
    NEED_INPUT = 4,
    NEED_DISPATCH_EVENT = 8,
    NEED_LOOP_VSERVER = 16,
    NEED_TRACE_TPS = 32,
    ALL = 0xFFFFFFFF,
    ONLY_UPDATE_RENDER = NEED_UPDATE | NEED_RENDER
  };
};

// The engine root's notifications, delivered by a late call to those who listen when they are sent. They carry an
// error code, 0 for none.
struct kv_EngineEvent {
  static inline const kv_EventType<int> INITIALIZE{"initialize"}, DESTORY{"destory"};
  static inline const kv_EventType<int> ENTER_RUNNING{"enter_running"}, LEAVE_RUNNING{"leave_running"};
};

// Locks something until a moment of one of the two clocks, that moment included.
class kv_TickLock {
 public:
  explicit kv_TickLock(std::int64_t (*clock)()) : m_clock(clock) {}
  void lock(int howLongMs) { m_until = m_clock() + howLongMs; }
  void unlock() { m_until = -1; }
  bool isLocked() const { return m_until >= 0 && m_until >= m_clock(); }
  int remaining() const { return isLocked() ? int(m_until - m_clock()) : 0; }

 private:
  std::int64_t (*m_clock)();
  std::int64_t m_until = -1;
};

// The engine root: a stack of layers, the running scene among them, and the frame that gives them input, updates them
// and draws them. It starts the devices and follows the application's life. What stands above the engine is given to it
// by the document class, which derives from it.
class kv_CoreEngine : public platform::DisplayContainer {
 public:
  static constexpr int FOR_EVER = 2147483647;

  kv_CoreEngine();
  void dispose() override;

  // --- Layers ---

  // A layer starts running once the resources that it asked for have loaded, or at once when forced. False, and nothing
  // changed, when it is there already or does not want to.
  virtual bool Enter(kv_Ref<kv_IScene> scene, bool bForce = false);
  void Leave(kv_IScene* target);  // does not dispose of it
  bool IsExist(const kv_IScene* scene) const;
  kv_IScene* Top() const { return FindFromTop(0); }
  kv_IScene* FindFromTop(std::size_t index) const;  // null below the bottom
  template <class T>
  T* FindFromClass() const {
    for (std::size_t index = 0; kv_IScene* scene = FindFromTop(index); ++index)
      if (auto* found = dynamic_cast<T*>(scene)) return found;
    return nullptr;
  }

  // Only one scene runs at a time: false when there is one.
  bool EnterRunning(const kv_Ref<kv_IRunningScene>& running, bool bForce = false);
  void LeaveRunning(bool bDispose = true);
  kv_IRunningScene* Running() const { return m_pCurrentRunning.get(); }

  // --- The frame ---

  void Run(std::uint32_t rmode = kv_RunningFilter::ALL);
  std::uint32_t FrameCounter() const { return m_iFrameCtr; }  // update passes so far

  // A locked engine drops its input, and presents an empty picture. So does one that restores a lost context, whoever
  // unlocks it meanwhile.
  void OnLock_Input(int howlongMS = FOR_EVER) { m_inputLock.lock(howlongMS); }  // real time
  void OnUnLock_Input() { m_inputLock.unlock(); }
  bool IsLock_Input() const { return m_inputLock.isLocked() || m_restoreLock.isLocked(); }
  int GetLockInputTick() const { return std::max(m_inputLock.remaining(), m_restoreLock.remaining()); }
  void OnLock_Render(int howlongTick = FOR_EVER) { m_renderLock.lock(howlongTick); }  // game time
  void OnUnLock_Render() { m_renderLock.unlock(); }
  bool IsLock_Render() const { return m_renderLock.isLocked() || m_restoreLock.isLocked(); }

  // --- Colours, ARGB ---

  std::uint32_t BackgroundColor() const { return m_BackgroundColor; }
  void setBackgroundColor(std::uint32_t argb) { m_BackgroundColor = argb; }

  // What lies over all drawables of some kinds, one bit each. They ask for it while they draw.
  enum : std::uint32_t { AMBIENT_GROUND = 1, AMBIENT_GARBAGE = 2, AMBIENT_MONSTERS = 4, AMBIENT_OTHER_ACTORS = 8 };
  std::uint32_t AmbientColorMask() const { return m_AmbientColorMask; }
  const kv_ColorMatrix& AmbientColor() const { return m_AmbientColor; }
  void setAmbientColor(const kv_ColorMatrix& color) { m_AmbientColor = color; }
  void ResetAmbientColor(std::uint32_t mask = 0, const kv_ColorMatrix& color = kv_ColorMatrix::IDENTITY);
  void ApplyAmbientColor(std::uint32_t mask, kv_ColorMatrix& target) const;

  // --- Frame-rate overlay ---

  bool ViewFPS() const { return m_frameRate.visible; }
  void setViewFPS(bool on) { m_frameRate.visible = on; }
  double FPS() const { return m_frameRate.FPS(); }

  // --- Start and end ---

  // Takes the part of the window to draw in, and how many of its pixels a unit of the design screen has. "initialize"
  // tells the end: 0, or -1 without a stage or a graphics processor.
  void Initialize(const kv_Rectangle& orignalViewport, kv_Point screenScaling);
  bool initialized() const { return m_bInitialized; }
  bool activated() const { return m_bActivated; }
  virtual void DestoryResourceAll() {}           // lets go of everything cached, between scenes
  static void ChangeOption(int /*eQuality*/) {}  // the engine root draws alike at every rendering quality

  kv_Rectangle GetOriginalViewPort() const { return m_OrignalViewport; }  // in pixels of the window
  kv_Rectangle GetViewPort() const { return m_ScaledViewport; }           // in units of the design screen
  kv_Point GetViewportScale() const { return m_ViewportScale; }

  platform::Stage* MainStage() const { return m_Stage; }  // null before Initialize()
  kv_Context3DProxy* Context3DProxy() const { return m_Context3DProxy.get(); }
  kv_Camera* MainCamera() const { return m_Camera.get(); }
  kv_Renderer2D* Renderer() const { return m_2dRenderer.get(); }
  kv_InputDevice* InputDevice() const { return m_InputDevice.get(); }
  platform::DisplayContainer* SwfContainer() const { return m_SwfContainer.get(); }  // above everything else

 protected:
  ~kv_CoreEngine() override;

  // What the document class adds. Services are updated after the layers, in the order in which they were added.
  void AddService(kv_Call<double> update) { m_services.push_back(std::move(update)); }
  virtual void _initialize_singleton(const kv_Call<>& loaded) { loaded(); }
  virtual void _dispose_singleton() {}
  virtual kv_Ref<kv_IScene> _firstLayer() { return nullptr; }  // entered when the start-up is complete
  virtual platform::DisplayContainer* _caretContainer() { return nullptr; }
  virtual void _loopVirtualServer() {}
  enum EffectDepth { BELOW_LAYERS = 1, ABOVE_LAYERS = 4 };
  virtual void _renderScreenEffects(kv_IRenderer&, EffectDepth) {}
  virtual void _showRestoring(bool) {}  // while a lost context comes back

  virtual void OnAddedToStage() {}
  virtual void OnExiting() {}
  virtual void OnActivate() {}
  virtual void OnDeActivate() {}
  virtual void OnInvoke(const std::vector<std::string>&) {}

  void Notify(const kv_EventType<int>& type, int errorCode = 0);

 private:
  struct Layer;
  class Walk;
  using Layers = std::vector<kv_Ref<Layer>>;

  Layers::const_iterator find(const kv_IScene* scene) const;
  void showContainer(kv_IScene& scene);

  void EventProcess();
  void offerInput(kv_InputDevice& device);
  template <class Offer>
  void offer(Offer procedure);
  void Update(double elapsed);
  void updateSlice();
  void endRestoring();
  void Render();
  void present();

  void onContextCreated();
  void onContextFailed();
  void onSingletonsLoaded();
  void onReady();
  void onContextDisposed();
  kv_Point toDesignScreen(kv_Point window) const;

  void onAddedToStage();
  void onExiting();
  void onActivate();
  void onDeactivate();
  void onSuspend();
  void onInvoke(const std::vector<std::string>& arguments);

  Layers m_layers;   // from the bottom up
  Layers m_walking;  // storage of the last walk
  kv_Ref<kv_IRunningScene> m_pCurrentRunning;
  std::vector<kv_Call<double>> m_services;

  kv_TickLock m_inputLock{qd_TimeHelper::GetRealTickCount};
  kv_TickLock m_renderLock{qd_TimeHelper::GetTickCount};
  kv_TickLock m_restoreLock{qd_TimeHelper::GetRealTickCount};  // or a paused game would stay dark
  std::int64_t m_OldTime = qd_TimeHelper::GetTickCount();
  int m_DeltaTime = 0;  // ms
  std::uint32_t m_iFrameCtr = 0;

  std::uint32_t m_BackgroundColor = 0, m_AmbientColorMask = 0;
  kv_ColorMatrix m_AmbientColor;
  bool m_isRestoringContext3D = false;

  kv_FrameRate m_frameRate;

  platform::Stage* m_Stage = nullptr;
  kv_Rectangle m_OrignalViewport, m_ScaledViewport;
  kv_Point m_ViewportScale{1, 1};
  kv_Ref<kv_Camera> m_Camera;
  kv_Ref<kv_Context3DProxy> m_Context3DProxy;
  kv_Ref<kv_Renderer2D> m_2dRenderer;
  kv_Ref<kv_InputDevice> m_InputDevice;
  kv_Ref<platform::DisplayContainer> m_InputScreen, m_SwfContainer;
  bool m_bInitialized = false, m_bActivated = false;
};

inline kv_CoreEngine* kv_EngineINST = nullptr;  // the one there is
inline kv_IRunningScene* kv_RunningScene() { return kv_EngineINST ? kv_EngineINST->Running() : nullptr; }
