#include "render/texture_source.h"

#include "base/bitmap_helper.h"
#include "base/capabilities_helper.h"
#include "base/debugger.h"
#include "base/event_helper.h"
#include "files/file_helper.h"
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

void kv_TextureSource::dispose() {
  m_calls = {};
  m_texture = nullptr;
  kv_IBase::dispose();
}

void kv_TextureFromBitmap::build(platform::GpuContext& context) {
  const kv_Ref<platform::Bitmap> bitmap = m_make();
  if (!qd_BitmapHelper::IsValid(bitmap.get())) return platform::trace("[texture] its picture is gone");
  if (auto texture = kv_CreateTexture(context, bitmap.get(), m_fit))
    m_texture->Reset(std::move(texture), true, bitmap->width(), bitmap->height());
  tellRestored();
}

void kv_TextureFromFile::build(platform::GpuContext& context) {
  if (!m_loaded) return load();
  if (auto texture = kv_CreateTexture(context, m_loaded.get(), m_fit))
    m_texture->Reset(std::move(texture), true, m_loaded->width(), m_loaded->height());
  if (!qd_CapabilitiesHelper::IsCanLostContext()) m_loaded = nullptr;
}

void kv_TextureFromFile::load() {
  if (m_sourceURL.empty() || m_isLoading) return;
  m_isLoading = true;
  qd_FileHelper::Load_Image(m_sourceURL, {this, [this](const kv_Ref<platform::Bitmap>& picture) {
                                            m_isLoading = false;
                                            if (!picture) {
                                              platform::trace("[texture] no picture " + m_sourceURL);
                                              return m_texture->dispose();
                                            }
                                            m_loaded = picture;
                                            kv_Context3DProxy* proxy = kv_Context3DManager::INST->CurrentContext3D();
                                            if (proxy->isValid())
                                              build(*proxy->ActiveContext3D());  // else the next context gets it
                                          }});
}

void kv_TextureFromAtf::build(platform::GpuContext& context) {
  if (m_sourceURL.empty()) return;
  kv_Ref<kv_AtfFormat> atf = std::exchange(m_loaded, nullptr);
  if (!atf) {
    const bool isPath = platform::fileExists(m_sourceURL);
    auto bytes = platform::readFile(isPath ? m_sourceURL : kv_PackFactory::INST().GetNativePath(m_sourceURL));
    if (!bytes) return platform::trace("[texture] no file " + m_sourceURL);
    atf = kv_Make<kv_AtfFormat>(std::move(*bytes));
  }
  try {
    auto texture = kv_Make<platform::GpuTexture>(&context, atf->width(), atf->height(), atf->format());
    texture->upload(bytesOf(atf->texels()));
    m_texture->Reset(std::move(texture), false, atf->width(), atf->height());
  } catch (const std::exception& error) {
    platform::trace("[texture] " + m_sourceURL + ": " + error.what());
  }
  atf->dispose();
  tellRestored();
}

void kv_TextureToDrawInto::build(platform::GpuContext& context) {
  auto texture = kv_Make<platform::GpuTexture>(&context, m_width, m_height, platform::TextureFormat::Rgba4);
  texture->upload(*qd_BitmapHelper::EMPTY_2x2());
  m_texture->Reset(std::move(texture), m_isPremultipliedAlpha, m_width, m_height);
  tellRestored();
}

bool kv_TextureToDrawInto::isComing() {
  bool isPainted = true;
  if (m_texture->valid()) m_isPainted(m_texture->Handle(), isPainted);
  return !isPainted;
}

void kv_TextureFromSnapshot::dispose() {
  m_scene = {};
  kv_TextureSource::dispose();
}

void kv_TextureFromSnapshot::build(platform::GpuContext&) {
  m_isAsked = false;  // that one may have failed with the context
  ask();
}

void kv_TextureFromSnapshot::ask() {
  constexpr double LATER_MS = 50;
  if (m_isAsked || IsGone()) return;
  kv_SnapshotFactory* factory = kv_SnapshotFactory::INST;
  m_isAsked = factory && factory->TrySnapShot(m_scene.target, m_scene.args, m_scene.bounds,
                                              {this, [this](platform::Bitmap& drawn) { take(drawn); }});
  if (!m_isAsked) qd_EventHelper::DispatchEvent(LATER_MS, {this, [this] { ask(); }});
}

void kv_TextureFromSnapshot::take(platform::Bitmap& drawn) {
  m_isAsked = false;
  kv_Context3DProxy* proxy = kv_Context3DManager::INST->CurrentContext3D();
  if (!proxy->isValid()) return;  // the next context asks again
  const kv_Ref<platform::Bitmap> picture = m_scene.filter ? m_scene.filter(drawn) : kv_Ref(&drawn);
  if (!picture) return;
  if (auto texture = kv_CreateTexture(*proxy->ActiveContext3D(), picture.get(), m_fit))
    m_texture->Reset(std::move(texture), true, picture->width(), picture->height());
  tellRestored();
}

kv_Ref<platform::GpuTexture> kv_CreateTexture(platform::GpuContext& context, const platform::Bitmap* bitmap,
                                              const kv_TextureFit& fit) {
  constexpr int LARGEST_PICTURE = 3000;
  if (!bitmap || bitmap->width() > LARGEST_PICTURE || bitmap->height() > LARGEST_PICTURE) {
    const std::string what =
        bitmap ? std::to_string(bitmap->width()) + " : " + std::to_string(bitmap->height()) : "$bitmapData is null!";
    kv_Debugger::FatalPrint(kv_BugReportCategory::System, "[error confirm] CreateTextureFromBMP " + what);
    return nullptr;
  }
  if (context.isDisposed()) return nullptr;

  const int imageWidth = bitmap->width(), imageHeight = bitmap->height();
  const int width = qd_ShaderHelper::ConvTextureSize(imageWidth, fit.options, fit.maxSide);
  const int height = qd_ShaderHelper::ConvTextureSize(imageHeight, fit.options, fit.maxSide);
  const kv_Point scale = qd_ShaderHelper::GetTextureScale(imageWidth, imageHeight, width, height, fit.options);
  try {
    auto texture = kv_Make<platform::GpuTexture>(&context, width, height, platform::TextureFormat::Rgba8);
    if (scale == qd_PointHelper::UNIT) {
      texture->upload(*bitmap);
    } else {
      const auto scaled = kv_Make<platform::Bitmap>(width, height, true, 0);
      scaled->draw(*bitmap, {scale.x, 0, 0, scale.y, 0, 0}, true);
      texture->upload(*scaled);
    }
    return texture;
  } catch (const std::exception& error) {
    const std::string size = std::to_string(width) + "/" + std::to_string(height);
    kv_Debugger::FatalPrint(kv_BugReportCategory::Crash, "failed to create texture! " + size, &error);
    return nullptr;
  }
}
