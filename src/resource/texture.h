#pragma once

#include "base/maths/geometry.h"
#include "render/picture_loader.h"
#include "resource/atlas_space.h"
#include "resource/resource.h"

class kv_IRenderer;

// How the first one who asks for a picture wants it: the core parameter of TEXTURE and ICON.
struct kv_TextureParameter final : kv_IBase {
  // Gives the picture to use in place of the one in the file.
  std::function<kv_Ref<platform::Bitmap>(const kv_Ref<platform::Bitmap>&)> DecordingBitmapData;
  std::uint32_t TextureSizeOpt = qd_ShaderHelper::DEFAULT;
  int TextureSizeMax = qd_ShaderHelper::MAX_TEXTURE_SIDE;
  bool ForceStayingBitmapData = false;  // keeps the picture for its owner, and out of any atlas
};

// A picture file on the graphics processor: a texture of its own, or a place in a page of an atlas. Its size there is a
// power of two, so that some pictures are shrunk; layouts rest on that.
class kv_Resource_CoreTexture final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  // What to draw with: the page if it has a place in one. Null until it is ready.
  kv_TextureProxy* DeviceTexture() const { return m_space ? m_space->bufferAtlas() : m_texture.get(); }
  kv_AtlasSpace* AtlasBuffer() const { return m_space.get(); }
  int ImageWidth() const { return m_imageWidth; }
  int ImageHeight() const { return m_imageHeight; }
  // Null unless somebody asked to keep it, or there is no file to read it from again.
  platform::Bitmap* SourceBitmapData() const { return m_image.get(); }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  void take(kv_LoadedPicture& picture);
  bool place(kv_LoadedPicture& picture);
  bool placeContainer(std::string bytes);
  bool placeImage(kv_LoadedPicture& picture);
  void drop();

  kv_Ref<kv_TextureProxy> m_texture;
  kv_Ref<kv_AtlasSpace> m_space;
  kv_Ref<platform::Bitmap> m_image;
  int m_imageWidth = 0, m_imageHeight = 0;
};

// Draws a texture, the same wherever it lies. Until it is ready, nothing.
class kv_Resource_Texture final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreTexture* Core() const { return static_cast<kv_Resource_CoreTexture*>(core()); }
  bool IsReady() const { return core() && core()->IsTag(kv_VitalType::READY); }

  kv_Point DrawnSize() const;  // of the whole picture as RenderUV draws it; 0 while it draws nothing

  // A window of the picture, as large as it is in texels.
  void RenderUV(kv_IRenderer& renderer, double u0, double v0, double u1, double v1) const;
  // A window of DeviceTexture, moved and scaled. A negative scale mirrors it where it is.
  void RenderUtil(kv_IRenderer& renderer, double u0, double v0, double u1, double v1, int tx, int ty, double xScale = 1,
                  double yScale = 1) const;
  // One cell of the picture as a grid of squares, or all of it (-1), without a texel at each edge.
  void RenderIcon(kv_IRenderer& renderer, int iconSize, int index, int tx, int ty, double xScale = 1,
                  double yScale = 1) const;
};
