#pragma once

#include "base/maths/geometry.h"
#include "render/renderable.h"

// What the world tells its layers while it draws them.
struct kv_MapRendererArgs final : kv_IRenderableArgs {
  kv_Vector3D m_vCurPos;  // the camera, in whole pixels
  std::uint32_t m_nWidth = 0, m_nHeight = 0;
  kv_Rectangle m_sceneViewPort;
};

// A drawn layer of a map. It draws nothing unless it is given kv_MapRendererArgs.
class kv_IMapLayer : public kv_IRenderable {
 public:
  virtual int LayerType() const = 0;  // a kv_MapLayerType
  virtual int Width() const = 0;
  virtual int Height() const = 0;
  virtual void Update(double elapsed) = 0;

 protected:
  ~kv_IMapLayer() = default;
};
