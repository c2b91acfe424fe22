/*
 * Shows a picture cut to a pie or circle by changing its pixels on the CPU and uploading them.
 * Setting an image starts a load whose result fills m_Image, m_Canvas and the external texture.
 * The Draw methods merely store a shape and mark the texture as outdated; the next BeginRender()
 * cuts and uploads.
 */
#include "ui/controls/texture_mask.h"

#include <algorithm>

#include "files/file_helper.h"
#include "files/pack_factory.h"
#include "render/context3d_manager.h"

// Shared by the pixel copy, the texture and the scale in Flush(); with differing options the
// uploaded bytes would not match the texture.
static constexpr kv_TextureFit FIT{qd_ShaderHelper::BEST_QUALITY | qd_ShaderHelper::SCALE_DOWN, kv_MASK_MAX_SIDE};

kv_TextureMask::~kv_TextureMask() { releaseMaskTexture(); }

void kv_TextureMask::dispose() {
  releaseMaskTexture();
  m_Image = m_Canvas = {};
  kv_ImageLoadable::dispose();
}

// It stays the external texture, so that the base draws nothing in its place.
void kv_TextureMask::releaseMaskTexture() {
  if (m_externalDeviceTexture && !m_externalDeviceTexture->IsGone()) m_externalDeviceTexture->dispose();
}

// --- The picture ---

void kv_TextureMask::setImage(std::string_view path) {
  // An invalid path keeps the former one, whose picture is then loaded again.
  if (kv_PackFactory::IsValidResource(path)) m_imagePath = path;
  LoadTexture();
}

void kv_TextureMask::LoadTexture() {
  if (m_imagePath.empty() || IsGone() || !kv_Context3DManager::INST) return;
  releaseMaskTexture();
  // The path is captured by value to drop late results: if A is asked for and then B, A's picture
  // no longer matches m_imagePath.
  qd_FileHelper::Load_Image(m_imagePath, {this, [this, path = m_imagePath](const kv_Ref<platform::Bitmap>& image) {
                                            if (image && path == m_imagePath) OnDecoreded(image);
                                          }});
}

void kv_TextureMask::OnDecoreded(const kv_Ref<platform::Bitmap>& image) {
  if (!kv_Context3DManager::INST) return;
  releaseMaskTexture();
  ReleaseTexture();
  // m_Image stays uncut, so each new shape starts from the full picture; m_Canvas takes the
  // result.
  m_Image = m_Canvas = kv_FitIntoTexture(image->pixels(), FIT);
  // A new texture holds the whole picture, and so does one that comes back after a lost context.
  m_externalDeviceTexture = kv_Context3DManager::INST->CreateFromExistBitmapData(
      image, FIT, {.restored = {this, [this](int) { InvalidateTexture(); }}});
}

// --- The shape ---

void kv_TextureMask::DrawPieMask(double percentage, double radius, double x, double y, double rotation, int sides,
                                 bool inverse) {
  const double part = percentage > 0 ? std::min(percentage, 1.0) : 0;
  // Inverse takes the rest, going the other way round: 0.25 becomes a fraction of 0.75 with
  // direction -1. A percentage of 1.5 counts as 1, and NaN as 0.
  const kv_PieShape pie{.centre = {x, y},
                        .radius = radius,
                        .rotation = rotation,
                        .direction = inverse ? -1.0 : 1.0,
                        .sides = std::max(sides, 3),
                        .fraction = inverse ? 1 - part : part};
  // A pie that would look the same costs no new cut and upload, which helps when progress is set
  // on every frame.
  if (const auto* shown = std::get_if<kv_PieShape>(&m_Mask); shown && pie.looksLike(*shown)) return;
  m_Mask = pie;
  InvalidateTexture();
}

void kv_TextureMask::DrawCirCleMask(double x, double y, double radius, kv_CircleShape::Stops alphas,
                                    kv_CircleShape::Stops ratios) {
  m_Mask = kv_CircleShape{{x, y}, radius, alphas, ratios};
  InvalidateTexture();
}

bool kv_TextureMask::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const bool isShown = kv_ImageLoadable::BeginRender(renderer, args);
  // This happens even when the base reports that nothing is to be shown; its answer is passed on
  // unchanged.
  if (m_bNeedToFlush) Flush();
  return isShown;
}

void kv_TextureMask::Flush() {
  const kv_TextureProxy* texture = external_texture();
  // The flag stays set on this way out, so the next BeginRender() tries again.
  if (!texture || !texture->valid() || kv_Context3DManager::INST->IsRecoveringBuffer()) return;
  // The kept pixels may be smaller than the picture; the scale lets the shape be cut to match
  // them.
  const kv_Point scale = qd_ShaderHelper::GetTextureScale(texture->imageWidth(), texture->imageHeight(), m_Image.width,
                                                          m_Image.height, FIT.options);
  if (const auto* pie = std::get_if<kv_PieShape>(&m_Mask)) pie->cut(m_Image, scale, m_Canvas);
  if (const auto* circle = std::get_if<kv_CircleShape>(&m_Mask)) circle->cut(m_Image, scale, m_Canvas);
  texture->base()->upload(m_Canvas.bytes);
  m_bNeedToFlush = false;
}
