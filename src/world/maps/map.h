#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/geometry.h"
#include "render/renderable.h"

// How everything that moves reaches the map of the running scene.
//
// Map coordinates are pixels from the map's bottom-left corner, with y upward; z is added to the screen's y. Screen
// coordinates are units of the scene's viewport from its top-left corner, with y downward.

class kv_CollisionGrid;
class kv_CollisionMgr;
class kv_DijkSearcher;
class kv_WorldEnv;

class kv_IGeometryWorld {
 public:
  virtual const kv_Vector3D& CurPos() const = 0;  // the camera: the map point at the view's bottom-left corner
  virtual std::uint32_t Width() const = 0;
  virtual std::uint32_t Height() const = 0;
  // Both give whole numbers.
  virtual std::optional<kv_Point> ConvLogicToScreen(const kv_Vector3D& point) const = 0;  // none without a scene
  virtual kv_Vector3D ConvScreenToLogic(kv_Point screen) const = 0;
  virtual std::uint32_t CheckCollision(const kv_Vector3D& point) const = 0;  // 0 where it is free

 protected:
  ~kv_IGeometryWorld() = default;
};

class kv_IMap : public kv_IGeometryWorld, public kv_IRenderable {
 public:
  // All three are null while the world has no content.
  virtual kv_CollisionMgr* Collision() const = 0;
  virtual kv_DijkSearcher* RoadFinder() const = 0;  // finds nothing until the grid has arrived
  virtual kv_WorldEnv* Environment() const = 0;
  virtual const kv_CollisionGrid& Grid() const = 0;  // for qd_WorldHelper; all free until it has arrived

  // The camera keeps 32 pixels from every edge of the map.
  virtual void OnMove(double dx, double dy) = 0;
  virtual void OnMoveToCenterX(double x) = 0;
  virtual void OnMoveToCenterY(double y) = 0;
  virtual void OnMoveToCenter(const kv_Vector3D& point) = 0;

  virtual void Update(double elapsed) = 0;  // seconds of the game clock
  // Render draws what lies below the entities, this what lies above them.
  virtual void RenderAfter(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) = 0;

 protected:
  ~kv_IMap() = default;
};

kv_IMap* kv_RunningWorld();  // null without a running scene, and before that has built its world
