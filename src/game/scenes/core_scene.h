#pragma once

#include "engine/empty_scene.h"
#include "platform/display/display.h"

// A layer that is also a container of the display list, and tells its own listeners when it comes and goes. By itself
// it draws nothing, hides the layers below and passes all input on.
template <class Scene>
class kv_CoreSceneOf : public kv_EmptySceneOf<Scene, platform::DisplayContainer> {
 public:
  platform::DisplayContainer* Container() override { return this; }
  bool IsSkipNextRendering() const override { return true; }
  void Update(double elapsed) override { InUpdate(elapsed); }
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override { InRender(renderer, args); }

  bool OnEntering() override;
  void OnBeforeRunning() override;
  void OnLeaving() override;

 protected:
  virtual void InUpdate(double /*elapsed*/) {}
  virtual void InRender(kv_IRenderer&, const kv_IRenderableArgs*) {}
};

// The base of the overlays, which stand on the layer stack beside the running scene.
class kv_CoreScene : public kv_CoreSceneOf<kv_IScene> {
 public:
  // Delivered at once. Running scenes raise them too.
  static inline const kv_EventType<> EVENT_Enter{"event_enter"}, EVENT_Leave{"event_leave"};
  static inline const kv_EventType<> EVENT_BeforeRunning{"event_beforerunning"};
};

template <class Scene>
bool kv_CoreSceneOf<Scene>::OnEntering() {
  this->dispatch(kv_CoreScene::EVENT_Enter);
  return true;
}

template <class Scene>
void kv_CoreSceneOf<Scene>::OnBeforeRunning() {
  this->dispatch(kv_CoreScene::EVENT_BeforeRunning);
}

template <class Scene>
void kv_CoreSceneOf<Scene>::OnLeaving() {
  this->dispatch(kv_CoreScene::EVENT_Leave);
}
