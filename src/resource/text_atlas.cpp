/*
 * Keeps the texture of each rasterised text under an integer handle and draws it where asked.
 * Alloc() uploads the image and gives the handle that Refresh(), Render() and Free() take; a
 * texture is disposed when its entry is refilled or removed. DestoryForce() empties the store
 * before it tells the owners, so they can allocate again from within that call.
 */
#include "resource/text_atlas.h"

#include <algorithm>

#include "render/context3d_manager.h"
#include "render/render_stacks.h"

namespace {

constexpr int RESERVED = 128;

kv_Ref<kv_TextureProxy> textureOf(const kv_Ref<platform::Bitmap>& image, int maxSize) {
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  const kv_TextureFit fit{qd_ShaderHelper::BEST_QUALITY | qd_ShaderHelper::NO_SCALE, maxSize};
  return manager ? manager->CreateFromExistBitmapData(image, fit) : nullptr;
}

void drop(const kv_Ref<kv_TextureProxy>& texture) {
  if (texture) texture->dispose();
}

}  // namespace

void kv_TextAtlasBuffer::dispose() {
  for (const auto& [handle, text] : m_texts) drop(text.texture);
  m_texts.clear();
  kv_IBase::dispose();
}

// The first handle is 128, and counting wraps before INT32_MAX, so 0 stays free as the failure
// value of Alloc(). Handles still held here are skipped.
int kv_TextAtlasBuffer::nextHandle() const {
  do s_last = (s_last + 1) % (INT32_MAX - RESERVED);
  while (Has(RESERVED + s_last));
  return RESERVED + s_last;
}

int kv_TextAtlasBuffer::Alloc(const kv_Ref<platform::Bitmap>& image, kv_IValidator* owner, int maxSize) {
  auto texture = textureOf(image, maxSize);
  if (!texture) return 0;
  const int handle = nextHandle();
  m_texts.emplace(handle, Text{std::move(texture), owner, maxSize});
  return handle;
}

void kv_TextAtlasBuffer::Free(int handle) {
  if (const auto text = m_texts.extract(handle)) drop(text.mapped().texture);
}

bool kv_TextAtlasBuffer::Refresh(int handle, const kv_Ref<platform::Bitmap>& image) {
  const auto found = m_texts.find(handle);
  if (!image || found == m_texts.end()) return false;
  Text& text = found->second;
  // The new texture is made before the old one goes. If that fails, the entry stays with a null
  // texture: Render() skips it, and a later Refresh() can fill it.
  drop(std::exchange(text.texture, textureOf(image, text.maxSize)));
  return bool(text.texture);
}

int kv_TextAtlasBuffer::Length() const {
  return int(std::ranges::count_if(m_texts, [](const auto& entry) { return bool(entry.second.texture); }));
}

void kv_TextAtlasBuffer::Render(kv_IRenderer& renderer, int handle, double x, double y) const {
  const auto found = m_texts.find(handle);
  if (found == m_texts.end() || !found->second.texture || !found->second.texture->valid()) return;
  kv_TextureProxy& texture = *found->second.texture;
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependTranslation(x, y);
  // An image 100 wide in a texture of 128 is drawn up to u = 0.78, which leaves out the padding.
  renderer.RenderUV(&texture, 0, 0, std::min(1.0, double(texture.imageWidth()) / texture.width()),
                    std::min(1.0, double(texture.imageHeight()) / texture.height()));
}

void kv_TextAtlasBuffer::DestoryForce() {
  const auto old = std::exchange(m_texts, {});  // owners may ask for new ones at once
  for (auto text = old.rbegin(); text != old.rend(); ++text) {
    drop(text->second.texture);
    // The store does not keep owners alive, so one may be gone by now.
    if (const auto owner = text->second.owner.lock()) owner->invalidate();
  }
}
