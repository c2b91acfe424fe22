#pragma once

#include <variant>

#include "ui/controls/image_loadable.h"
#include "ui/controls/mask_shapes.h"

// A picture cut by a pie or a circle, such as the shade on a skill that cools down. It has a texture of its own, of at
// most 128 texels a side, which is cut anew at the next drawing after the shape has changed. Until a shape is drawn the
// whole picture shows. Places are in pixels of the picture.
class kv_TextureMask : public kv_ImageLoadable {
 public:
  static constexpr int TYPE = kv_EControlType::TEXTUREMASK;

  void dispose() override;

  // Decodes at once, active or not, and the same path again; "" and "None" keep the path.
  void setImage(std::string_view path) override;
  void setExternal_texture(kv_TextureProxy*) override {}
  void LoadTexture() override;

  // From `rotation` on it covers that part of a turn clockwise, or, when inverse, the rest of it anticlockwise.
  void DrawPieMask(double percentage, double radius, double x, double y, double rotation, int sides = 6,
                   bool inverse = true);
  void DrawCirCleMask(double x, double y, double radius, kv_CircleShape::Stops alphas = {1, 1},
                      kv_CircleShape::Stops ratios = {0, 255});

 protected:
  ~kv_TextureMask() override;
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void InvalidateTexture() { m_bNeedToFlush = m_Mask.index() != 0; }
  void Flush();

 private:
  void OnDecoreded(const kv_Ref<platform::Bitmap>& image);
  void releaseMaskTexture();

  std::variant<std::monostate, kv_PieShape, kv_CircleShape> m_Mask;
  platform::Pixels m_Image, m_Canvas;  // whole and cut, both as the texture holds them
  bool m_bNeedToFlush = false;
};
