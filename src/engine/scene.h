#pragma once

#include "base/maths/geometry.h"
#include "objects/result.h"
#include "render/renderable.h"
#include "resource/resource_cacher.h"

namespace platform {
class DisplayContainer;
}
class kv_CoreEntity;
class kv_EntityFactory;
class kv_FsmEntity;
class kv_IMap;
class kv_InputDevice;
class kv_Keyboard;
class kv_Mouse;
class kv_Touch;

// Where a layer stands: a higher one is above the lower ones, gets input and updates first and is drawn last. Any
// number will do.
struct kv_EScenePriority {
  enum : int { LOW = 1000, NORMAL = 2000, HIGH = 3000 };
};

class kv_IDisplayContainer {
 public:
  virtual platform::DisplayContainer* Container() = 0;  // null when it has none

 protected:
  ~kv_IDisplayContainer() = default;
};

// The results are words of kv_ReturnCodeType: with the continue bit the next lower layer is asked too.
class kv_IEventHandler {
 public:
  virtual int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) = 0;  // once a frame
  // Once for each event of the mouse, at least once a frame. The touches of the frame are known by then.
  virtual int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) = 0;

 protected:
  ~kv_IEventHandler() = default;
};

// A layer of the engine root, which calls nothing else on it.
class kv_IScene : public kv_IEventHandler,
                  public kv_IDisplayContainer,
                  public kv_IRenderable,
                  public kv_IRenderableProperty,
                  public kv_IResourceCacher {
 public:
  virtual int EPriority() const = 0;
  // Hides all layers below from drawing. Asked every frame, even while the layer itself is not drawn.
  virtual bool IsSkipNextRendering() const = 0;
  virtual bool isVisible() const = 0;  // only whether it is drawn: input and updates come all the same
  virtual void setVisible(bool visible) = 0;

  virtual bool OnEntering() = 0;            // false: it does not want to be entered
  virtual void OnBeforeRunning() = 0;       // once, right before the first update
  virtual void Update(double elapsed) = 0;  // seconds of the game clock; 0 while that is paused
  virtual void OnLeaving() = 0;             // it has left

 protected:
  ~kv_IScene() = default;
};

// The one scene that owns the world.
class kv_IRunningScene : public kv_IScene {
 public:
  virtual void setSceneScale(double zoom) = 0;
  virtual double SceneScale() const = 0;
  virtual double GetSceneScaling() const = 0;         // what drawing multiplies the screen's scale by
  virtual kv_Rectangle GetSceneViewPort() const = 0;  // the visible area, in units of the scene
  // From the design screen to whole units of the scene.
  kv_Point ConvertMousePos(kv_Point p) const {
    return {std::trunc(p.x / SceneScale()), std::trunc(p.y / SceneScale())};
  }

  virtual kv_IMap* World() const = 0;  // null before it is built
  virtual kv_EntityFactory* EntityFactory() const = 0;
  virtual kv_CoreEntity* Player() const = 0;  // null in a scene without one
  virtual int ProcessPickingEntity(kv_FsmEntity& entity, int mouseWork) = 0;

 protected:
  ~kv_IRunningScene() = default;
};
