/*
 * Fills textures from bitmaps, files, ATF containers, blank surfaces or snapshots, and does so
 * again after a lost context. Each build() gets a context, makes a GpuTexture and puts it into the
 * proxy m_texture with Reset. A picture given at construction serves one build; later ones fetch
 * it anew. Where a picture arrives later, take() ends what load() or ask() began, and looks at the
 * context again because it may have been lost meanwhile.
 */
#include "render/texture_source.h"

#include <fmt/format.h>

#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/pictures/bitmap_helper.h"
#include "files/pack_factory.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/snapshot_factory.h"

namespace {

std::span<const std::uint8_t> bytesOf(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

}  // namespace

// Call tellDisposed() before this, not after: it reads the handle through m_texture, which is null
// from here on.
void kv_TextureSource::dispose() {
  m_calls = {};
  m_texture = nullptr;
  kv_IBase::dispose();
}

void kv_TextureFromBitmap::build(platform::GpuContext& context) {
  // Made even when a fitted picture is at hand, because Reset is given the size of this bitmap,
  // not that of the texels.
  const kv_Ref<platform::Bitmap> bitmap = m_make();
  if (!qd_BitmapHelper::IsValid(bitmap.get())) return platform::trace("[texture] its picture is gone");
  // The exchange leaves m_loaded empty, so the fitted texels serve once and every later build fits
  // the bitmap again.
  const kv_LoadedPicture loaded = std::exchange(m_loaded, {});
  if (auto texture = loaded ? kv_CreateTexture(context, loaded) : kv_CreateTexture(context, *bitmap, m_fit))
    m_texture->Reset(std::move(texture), true, bitmap->width(), bitmap->height());
  tellRestored();
}

void kv_TextureFromFile::build(platform::GpuContext& context) {
  // With nothing at hand this only starts the reading. take() calls build() again once m_loaded is
  // filled.
  if (!m_loaded) return load();
  const kv_LoadedPicture picture = std::exchange(m_loaded, {});
  if (auto texture = kv_CreateTexture(context, picture))
    m_texture->Reset(std::move(texture), true, picture.width, picture.height);
}

void kv_TextureFromFile::load() {
  // A second loss during a read starts no other one: the picture on its way will serve the newer
  // context.
  if (m_sourceURL.empty() || m_isLoading) return;
  m_isLoading = true;
  kv_PictureLoader::Load(m_sourceURL, m_fit, {this, [this](kv_LoadedPicture& picture) { take(picture); }});
}

void kv_TextureFromFile::take(kv_LoadedPicture& picture) {
  m_isLoading = false;
  // A width of 0 is how a failed load shows. The proxy is disposed then, and m_isLoading is
  // already false, so isComing() no longer holds anyone up.
  if (picture.width == 0) {
    platform::trace("[texture] no picture " + m_sourceURL);
    return m_texture->dispose();
  }
  m_loaded = std::move(picture);
  kv_Context3DProxy* proxy = kv_Context3DManager::INST->CurrentContext3D();
  if (proxy->isValid()) build(*proxy->ActiveContext3D());  // else the next context gets it
}

void kv_TextureFromAtf::build(platform::GpuContext& context) {
  if (m_sourceURL.empty()) return;
  kv_Ref<kv_AtfFormat> atf = std::exchange(m_loaded, nullptr);
  // The container from the constructor comes first, then the plain file, and the pack only when
  // there is no such file.
  if (!atf) {
    auto file = platform::readFile(m_sourceURL);
    if (!file)
      if (const auto packed = kv_PackFactory::INST().OpenFile(m_sourceURL).bytes) file = *packed;
    if (!file) return platform::trace("[texture] no file " + m_sourceURL);
    atf = kv_Make<kv_AtfFormat>(std::move(*file));
  }
  try {
    auto texture = kv_Make<platform::GpuTexture>(&context, atf->width(), atf->height(), atf->format());
    texture->upload(bytesOf(atf->texels()));
    // The flag is that for premultiplied alpha, as in kv_TextureToDrawInto: false for texture
    // files, true for bitmaps.
    m_texture->Reset(std::move(texture), false, atf->width(), atf->height());
  } catch (const std::exception& error) {
    platform::trace("[texture] " + m_sourceURL + ": " + error.what());
  }
  // This disposes a container handed to the constructor too, so its giver must not read it after
  // the build.
  atf->dispose();
  tellRestored();
}

void kv_TextureToDrawInto::build(platform::GpuContext& context) {
  auto texture = kv_Make<platform::GpuTexture>(&context, m_width, m_height, platform::TextureFormat::Rgba4);
  context.renderTo(*texture);
  context.clear(0, 0, 0, 0);
  // Without this, whatever is drawn next would go into the new texture.
  context.renderToBackBuffer();
  m_texture->Reset(std::move(texture), m_isPremultipliedAlpha, m_width, m_height);
  tellRestored();
}

bool kv_TextureToDrawInto::isComing() {
  // Starts as true, so an owner that gives no answer is not waited for. An atlas with 3 files
  // still to come sets it to false, and the result is true.
  bool isPainted = true;
  if (m_texture->valid()) m_isPainted(m_texture->Handle(), isPainted);
  return !isPainted;
}

void kv_TextureFromSnapshot::dispose() {
  // Without a target, an ask() that is still waiting for its turn stops instead of trying again.
  m_scene = {};
  kv_TextureSource::dispose();
}

void kv_TextureFromSnapshot::build(platform::GpuContext&) {
  m_isAsked = false;  // that one may have failed with the context
  ask();
}

void kv_TextureFromSnapshot::ask() {
  constexpr double LATER_MS = 50;
  // Only one request runs at a time. A delayed call that fires after another was accepted ends
  // here.
  if (m_isAsked || !m_scene.target) return;
  kv_SnapshotFactory* factory = kv_SnapshotFactory::INST;
  // No factory counts as a refusal, and each refusal leads to another try after 50 ms, until one
  // is accepted or the target is gone.
  m_isAsked = factory && factory->TrySnapShot(m_scene.target, m_scene.args, m_scene.bounds,
                                              {this, [this](platform::Bitmap& drawn) { take(drawn); }});
  if (!m_isAsked) qd_EventHelper::DispatchEvent(LATER_MS, {this, [this] { ask(); }});
}

void kv_TextureFromSnapshot::take(platform::Bitmap& drawn) {
  m_isAsked = false;
  kv_Context3DProxy* proxy = kv_Context3DManager::INST->CurrentContext3D();
  if (!proxy->isValid()) return;  // the next context asks again
  // Without a filter the drawn bitmap itself is used. When a filter gives none, the texture stays
  // as it was and nobody is told.
  const kv_Ref<platform::Bitmap> picture = m_scene.filter ? m_scene.filter(drawn) : kv_Ref(&drawn);
  if (!picture) return;
  if (auto texture = kv_CreateTexture(*proxy->ActiveContext3D(), *picture, m_fit))
    m_texture->Reset(std::move(texture), true, picture->width(), picture->height());
  tellRestored();
}

kv_Ref<platform::GpuTexture> kv_CreateTexture(platform::GpuContext& context, const kv_LoadedPicture& picture) {
  const platform::Pixels& texels = picture.texels;
  if (texels.width == 0) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::System,
                            fmt::format("[error confirm] CreateTextureFromBMP {} : {}", picture.width, picture.height));
    return nullptr;
  }
  // A lost context is no error: null without a report, since the sources build again with the next
  // one.
  if (context.isDisposed()) return nullptr;
  try {
    auto texture = kv_Make<platform::GpuTexture>(&context, texels.width, texels.height, platform::TextureFormat::Rgba8);
    texture->upload(texels.bytes);
    return texture;
  } catch (const std::exception& error) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Crash,
                            fmt::format("failed to create texture! {}/{}", texels.width, texels.height), &error);
    return nullptr;
  }
}

// Most are texts, which are never scaled and stand in the corner of a larger texture. That is not filled: only the
// texels beside the picture can ever be seen, at its edge. Null for all others.
static kv_Ref<platform::GpuTexture> createLarger(platform::GpuContext& context, const platform::Pixels& picture,
                                                 const kv_TextureFit& fit) {
  const int width = qd_ShaderHelper::ConvTextureSize(picture.width, fit.options, fit.maxSide);
  const int height = qd_ShaderHelper::ConvTextureSize(picture.height, fit.options, fit.maxSide);
  // A picture only one pixel wide or high is not kept at its size but goes through
  // kv_FitIntoTexture.
  const bool isKept = fit.options & qd_ShaderHelper::NO_SCALE && std::min(picture.width, picture.height) > 1;
  // The second size test catches pictures that maxSide makes smaller: they cannot be placed
  // unscaled.
  if (!isKept || context.isDisposed() || width < picture.width || height < picture.height) return nullptr;
  const auto clear = [](int across, int down) {
    return platform::Pixels{across, down, true, std::vector<std::uint8_t>(std::size_t(across * down) * 4)};
  };
  try {
    auto texture = kv_Make<platform::GpuTexture>(&context, width, height, platform::TextureFormat::Rgba8);
    texture->upload(picture, 0, 0);
    if (width > picture.width) texture->upload(clear(1, picture.height), picture.width, 0);
    // The row is one longer than the picture, to cover the corner. For 100 by 30 in 128 by 32,
    // column 100 is cleared over 30 rows, then row 30 over 101 texels. A picture as wide as the
    // texture gets no column, and min keeps the row inside.
    if (height > picture.height) texture->upload(clear(std::min(picture.width + 1, width), 1), 0, picture.height);
    return texture;
  } catch (const std::exception&) {  // tried again and reported as any other
    return nullptr;
  }
}

kv_Ref<platform::GpuTexture> kv_CreateTexture(platform::GpuContext& context, const platform::Bitmap& bitmap,
                                              const kv_TextureFit& fit) {
  if (auto texture = createLarger(context, bitmap.pixels(), fit)) return texture;
  return kv_CreateTexture(context, {bitmap.width(), bitmap.height(), kv_FitIntoTexture(bitmap.pixels(), fit), {}, {}});
}
