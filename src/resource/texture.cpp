/*
 * Decodes a picture, puts it in an atlas page or a texture of its own, and draws windows of it.
 * Deserialize() starts the decoding, take() receives the result, place() finds it a home and
 * OnDecorded() reports the end. At most one of m_space and m_texture is set; RenderUV() maps its
 * window into the page when there is a space, so callers need not know which it is.
 */
#include "resource/texture.h"

#include "base/capabilities_helper.h"
#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "files/content.h"
#include "files/path_helper.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "resource/atlas_factory.h"

namespace {

const kv_TextureParameter& wishOf(const kv_Resource_Core& core) {
  // Made once and never freed, so the reference stays good even while other static objects are
  // being destroyed.
  static const auto& none = *new kv_Ref(kv_Make<kv_TextureParameter>());
  const auto* wish = dynamic_cast<const kv_TextureParameter*>(core.CoreParameter().get());
  return wish ? *wish : *none;
}

kv_TextureFit fitOf(const kv_Resource_Core& core) {
  const kv_TextureParameter& wish = wishOf(core);
  const bool isFromWeb = qd_PathHelper::IsRemotePath(core.GetURL());
  return {wish.TextureSizeOpt, wish.TextureSizeMax, isFromWeb ? platform::MOST_PIXELS_FROM_WEB : platform::MOST_PIXELS};
}

// Whether the texture could not be made again from its file.
bool hasNoFile(const kv_Resource_Core& core) {
  // A picture changed by DecordingBitmapData differs from its file, so loading the file again
  // would not bring it back. A remote one counts only where the context can be lost.
  return wishOf(core).DecordingBitmapData ||
         (qd_PathHelper::IsRemotePath(core.GetURL()) && qd_CapabilitiesHelper::IsCanLostContext());
}

}  // namespace

void kv_Resource_CoreTexture::dispose() {
  drop();
  kv_Resource_Core::dispose();
}

void kv_Resource_CoreTexture::drop() {
  if (m_space) m_space->dispose();
  if (m_texture) m_texture->dispose();
  m_space = nullptr;
  m_texture = nullptr;
  m_image = nullptr;
}

bool kv_Resource_CoreTexture::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  // This has to include hasNoFile(), because placeImage() works from m_image, which place() fills
  // from picture.original.
  const bool keepsImage = wishOf(*this).ForceStayingBitmapData || hasNoFile(*this);
  kv_PictureLoader::Decode(content.bytes, fitOf(*this), {this, [this](kv_LoadedPicture& picture) { take(picture); }},
                           keepsImage);
  return true;
}

void kv_Resource_CoreTexture::take(kv_LoadedPicture& picture) {
  if (LinkedCount() == 0) return OnDecorded(-1);  // the next scene's pictures wait for this one's upload
  bool isPlaced = false;
  try {
    // Leaves m_space, m_texture and m_image null, which the tests in place() rely on.
    drop();
    if (!picture) throw std::runtime_error("no picture");
    isPlaced = kv_Context3DManager::INST && place(picture);
  } catch (const std::exception& error) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource,
                            "failed to Load_ImageFromBytesAndDestory resource " + GetURL(), &error);
  }
  // Also reached after a caught exception, with isPlaced still false, so the load ends with -1
  // instead of staying open.
  OnDecorded(isPlaced ? 0 : -1);
}

bool kv_Resource_CoreTexture::place(kv_LoadedPicture& picture) {
  if (!picture.container.empty()) return placeContainer(std::move(picture.container));
  m_imageWidth = picture.width;
  m_imageHeight = picture.height;
  if (!picture.original.bytes.empty()) m_image = kv_Make<platform::Bitmap>(std::move(picture.original));
  if (hasNoFile(*this)) return placeImage(picture);

  // A kept image rules out the atlas. The picture is only lent to the atlas here and moved on the
  // next step, once no space was given.
  if (!m_image)
    m_space = kv_AtlasFactory::AllocBitmapData(kv_AtlasFactory::GetAtlasBufferType(GetURL()), picture, GetURL());
  if (!m_space) m_texture = kv_Context3DManager::INST->CreateFromURL(GetURL(), fitOf(*this), std::move(picture));
  return m_space || m_texture;
}

bool kv_Resource_CoreTexture::placeImage(kv_LoadedPicture& picture) {
  // The decoded pixels show the picture before the change, so they are emptied and the texture is
  // made from m_image alone. The size is read again below, as the change may give another one.
  if (const auto& change = wishOf(*this).DecordingBitmapData) m_image = change(m_image), picture = {};
  if (!m_image) return false;
  m_imageWidth = m_image->width();
  m_imageHeight = m_image->height();
  m_texture = kv_Context3DManager::INST->CreateFromExistBitmapData(m_image, fitOf(*this), {}, std::move(picture));
  return bool(m_texture);
}

bool kv_Resource_CoreTexture::placeContainer(std::string bytes) {
  const auto container = kv_Make<kv_AtfFormat>(std::move(bytes));
  m_imageWidth = container->width();
  m_imageHeight = container->height();
  m_space = kv_AtlasFactory::AllocAtf(kv_AtlasFactory::GetAtlasBufferType(GetURL()), container, GetURL());
  if (!m_space) m_texture = kv_Context3DManager::INST->CreateFromAtfURL(GetURL(), container);
  return m_space || m_texture;
}

// Measured in texels of the device texture: a space from u 0.25 to 0.5 on a page 1024 wide gives
// 256.
kv_Point kv_Resource_Texture::DrawnSize() const {
  const kv_TextureProxy* texture = IsReady() ? Core()->DeviceTexture() : nullptr;
  if (!texture) return {};
  const kv_AtlasSpace* space = Core()->AtlasBuffer();
  const kv_UV whole = space ? space->atlasUV({0, 0, 1, 1}) : kv_UV{0, 0, 1, 1};
  return {(whole.u1 - whole.u0) * texture->width(), (whole.v1 - whole.v0) * texture->height()};
}

void kv_Resource_Texture::RenderUV(kv_IRenderer& renderer, double u0, double v0, double u1, double v1) const {
  if (!IsReady()) return;
  const kv_AtlasSpace* space = Core()->AtlasBuffer();
  const kv_UV window = space ? space->atlasUV({u0, v0, u1, v1}) : kv_UV{u0, v0, u1, v1};
  renderer.RenderUV(Core()->DeviceTexture(), window.u0, window.v0, window.u1, window.v1);
}

namespace {

// Scales what is drawn next about its own corner and moves it there; mirrored, it covers the same pixels.
void moveAndScale(double width, double height, int tx, int ty, double xScale, double yScale) {
  // A mirrored quad runs back from its corner, so the corner moves to the far side first: width 32
  // at tx 10 with scale -1 starts at 42 and covers 10 to 42.
  if (xScale < 0) tx = kv_ToInt(tx - width * xScale);
  if (yScale < 0) ty = kv_ToInt(ty - height * yScale);
  // The translation goes on before the scale, so that tx and ty are not scaled themselves.
  kv_MatrixStack::Current().prependTranslation(tx, ty);
  kv_MatrixStack::Current().prependScale(xScale, yScale);
}

}  // namespace

// The window is not mapped through the atlas space: for a picture in a page, u and v are those of
// the page, and the size is a share of the page.
void kv_Resource_Texture::RenderUtil(kv_IRenderer& renderer, double u0, double v0, double u1, double v1, int tx, int ty,
                                     double xScale, double yScale) const {
  if (!IsReady()) return;
  kv_TextureProxy* texture = Core()->DeviceTexture();
  const kv_Pushed pushed;
  moveAndScale(texture->width() * (u1 - u0), texture->height() * (v1 - v0), tx, ty, xScale, yScale);
  renderer.RenderUV(texture, u0, v0, u1, v1);
}

void kv_Resource_Texture::RenderIcon(kv_IRenderer& renderer, int iconSize, int index, int tx, int ty, double xScale,
                                     double yScale) const {
  if (!IsReady()) return;
  const kv_AtlasSpace* space = Core()->AtlasBuffer();
  const double width = space ? space->SpaceRect().width : Core()->DeviceTexture()->width();
  const double height = space ? space->SpaceRect().height : Core()->DeviceTexture()->height();
  const double size = iconSize == -1 ? width : iconSize;
  // In a picture of 256 by 256 with cells of 64 there are 4 columns, so index 6 is column 2 of row
  // 1: u0 = 0.5 and v0 = 0.25.
  const double columns = width / size;
  const double u0 = std::fmod(index, columns) * size / width, v0 = std::trunc(index / columns) * size / height;
  const double u1 = u0 + size / width, v1 = v0 + size / height;

  const kv_Pushed pushed;
  // The size must match the window below, which loses a texel at each edge: a cell of 64 is drawn
  // 62 wide, and mirroring shifts it by 62. The inset keeps filtering from mixing in neighbouring
  // cells.
  moveAndScale(size - 2, size - 2, tx, ty, xScale, yScale);
  RenderUV(renderer, u0 + 1 / width, v0 + 1 / height, u1 - 1 / width, v1 - 1 / height);
}
