#pragma once

#include <cstdint>

#include "objects/ref.h"

class kv_BatchRenderer;
class kv_ColorMatrix;
class kv_Matrix3D;
class kv_TextureProxy;
struct kv_Rectangle;
struct kv_RenderingBuffer;

// The surface that everything draws into. Place, colour and blend mode of a quad are the current entries of the three
// render stacks, its program the current one of kv_Context3DManager.
class kv_IRenderer {
 public:
  virtual void ClearScreen() = 0;
  virtual int ScreenWidth() const = 0;
  virtual int ScreenHeight() const = 0;
  virtual void setScissorRectangle(const kv_Rectangle* area) = 0;  // copied; null: none. See also scissor.h
  virtual const kv_Rectangle* ScissorRectangle() const { return nullptr; }
  virtual bool RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) = 0;
  virtual bool RenderTiling(kv_TextureProxy* texture, int targetWidth, int targetHeight) = 0;
  virtual void RenderSegment(kv_BatchRenderer* batch) = 0;
  virtual void RenderCustom(const kv_RenderingBuffer& record) = 0;
  virtual void FillRect(int x, int y, int width, int height, std::uint32_t argb, bool usingMatrixStack = false) = 0;
  virtual void FillRectEx(int x, int y, int width, int height) = 0;
  virtual void RenderCircle(unsigned radius, std::uint32_t argb) = 0;
  virtual bool Flush() = 0;

 protected:
  ~kv_IRenderer() = default;
};

// What a drawable may get from whoever draws it; the receiver looks at its type.
class kv_IRenderableArgs {
 public:
  virtual ~kv_IRenderableArgs() = default;
};

class kv_IRenderable {
 public:
  virtual void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) = 0;

 protected:
  ~kv_IRenderable() = default;
};

// Place and colour relative to the parent, which tweens, shaking and animations change.
class kv_IRenderableProperty {
 public:
  virtual const kv_Matrix3D& LocalMatrix() const = 0;
  virtual void setLocalMatrix(const kv_Matrix3D& matrix) = 0;
  virtual const kv_ColorMatrix& LocalColor() const = 0;
  virtual void setLocalColor(const kv_ColorMatrix& color) = 0;

 protected:
  ~kv_IRenderableProperty() = default;
};

class kv_IRenderableObject : public kv_IRenderable {
 public:
  virtual int width() const = 0;
  virtual int height() const = 0;

 protected:
  ~kv_IRenderableObject() = default;
};
