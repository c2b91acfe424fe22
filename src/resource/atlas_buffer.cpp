/*
 * Packs pictures into shared pages and puts them back after a lost context. alloc() finds a place
 * and makes a kv_AtlasSpace for it, then one of the fill() functions writes the picture there. The
 * buffer lists its spaces by bare pointer, so each must leave the list through Free() before it is
 * gone; its destructor sees to that. After a loss restore() reads the files again and takeBack()
 * fills the old places, with m_coming counting the reads still open.
 */
#include "resource/atlas_buffer.h"

#include "platform/trace.h"
#include "render/context3d_manager.h"
#include "render/texture_helper.h"

namespace {

// Sides that are no power of two would be scaled or padded, and cover the neighbours.
bool isExact(const kv_LoadedPicture& picture) {
  // A picture of 100 by 64 whose texels were fitted to 128 by 64 is refused.
  return picture.width == picture.texels.width && picture.height == picture.texels.height;
}

// While the context is lost there is nothing to fill: the file is read again when the page is back. By then it may have
// become another one, of another size.
void fill(const kv_AtlasSpace& space, const platform::Pixels& texels) {
  const auto [x, y, width, height] = space.SpaceRect();
  platform::GpuTexture* page = space.bufferAtlas()->base();
  if (page && texels.width == width && texels.height == height) page->upload(texels, x, y);
}

void fill(const kv_AtlasSpace& space, const kv_Ref<kv_AtfFormat>& container) {
  const auto [x, y, width, height] = space.SpaceRect();
  if (container->width() != width || container->height() != height) return;
  // The container becomes a texture of its own first, which is needed only until it has been
  // copied to x, y of the page.
  const auto texture = kv_Context3DManager::INST->CreateFromAtfURL(space.sourceURL(), container);
  qd_TextureHelper::Alloc(space.bufferAtlas(), x, y, texture.get());
  texture->dispose();
}

}  // namespace

// --- A place ---

kv_AtlasSpace::kv_AtlasSpace(kv_AtlasBuffer& buffer, kv_NodeAtlas& place, kv_Ref<kv_TextureProxy> page, std::string url)
    : m_buffer(&buffer), m_node(&place), m_page(std::move(page)), m_rect(place.SpaceRect()), m_url(std::move(url)) {}

void kv_AtlasSpace::dispose() {
  // m_buffer is emptied before the call, so Free() runs once although the destructor calls
  // dispose() again. A second run would take another space off the list.
  if (const auto buffer = std::exchange(m_buffer, {}).lock()) buffer->Free(*this);
  kv_IBase::dispose();
}

bool kv_AtlasSpace::isInAtlas() const {
  const auto buffer = m_buffer.lock();
  return buffer && !buffer->IsGone();
}

kv_UV kv_AtlasSpace::atlasUV(const kv_UV& window) const {
  const double width = m_page->width(), height = m_page->height();
  // A picture 256 wide at x = 512 of a 2048 page turns u from 0 to 1 into 0.25 to 0.375.
  return {(m_rect.x + window.u0 * m_rect.width) / width, (m_rect.y + window.v0 * m_rect.height) / height,
          (m_rect.x + window.u1 * m_rect.width) / width, (m_rect.y + window.v1 * m_rect.height) / height};
}

// --- All of them ---

void kv_AtlasBuffer::dispose() {
  kv_IBase::dispose();
  for (const Page& page : m_pages) page.texture->dispose();
  m_pages.clear();
  m_spaces.clear();
}

kv_Ref<kv_AtlasSpace> kv_AtlasBuffer::AllocBitmapData(const kv_LoadedPicture& picture, const std::string& url) {
  auto space = isExact(picture) ? alloc(picture.width, picture.height, url) : nullptr;
  if (space) fill(*space, picture.texels);
  return space;
}

kv_Ref<kv_AtlasSpace> kv_AtlasBuffer::AllocAtf(const kv_Ref<kv_AtfFormat>& container, const std::string& url) {
  auto space = alloc(container->width(), container->height(), url);
  if (space) fill(*space, container);
  return space;
}

kv_Ref<kv_AtlasSpace> kv_AtlasBuffer::alloc(int width, int height, const std::string& url) {
  // Without this test a picture too large for any page would add empty pages up to MOST_PAGES.
  if (std::max(width, height) > PAGE_SIDE) return nullptr;
  // When all pages are full, addPage() appends one and i already points at it. The loop ends when
  // no page can be added.
  for (std::size_t i = 0; i < m_pages.size() || addPage(); ++i) {
    kv_NodeAtlas* place = m_pages[i].root->Alloc(width, height);
    if (!place) continue;
    auto space = kv_Make<kv_AtlasSpace>(*this, *place, m_pages[i].texture, url);
    space->m_listed = m_spaces.size();
    m_spaces.push_back(space.get());
    m_isChanged = true;
    return space;
  }
  return nullptr;
}

bool kv_AtlasBuffer::addPage() {
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  if (int(m_pages.size()) == MOST_PAGES || !manager) return false;
  // One count serves all pages: none is painted while a file for any of them is on its way.
  const auto isPainted = [this](int, bool& is) { is = m_coming == 0; };
  auto page = manager->CreateTextureEmpty(
      PAGE_SIDE, PAGE_SIDE, true, {{this, [this](int handle) { restore(handle); }}, nullptr}, {this, isPainted});
  if (!page) return false;
  m_pages.push_back({std::move(page), std::make_unique<kv_NodeAtlas>(PAGE_SIDE, PAGE_SIDE)});
  return true;
}

void kv_AtlasBuffer::Free(kv_AtlasSpace& space) {
  // A read that is dropped with its space must leave the count, or the pages would never count as
  // painted.
  if (space.m_isComing) --m_coming;
  // The last space moves into the gap and learns its new index. Of four, freeing number 1 puts
  // number 3 there.
  m_spaces[space.m_listed] = m_spaces.back();
  m_spaces[space.m_listed]->m_listed = space.m_listed;
  m_spaces.pop_back();
  const platform::Area& rect = space.m_rect;
  fill(space, {rect.width, rect.height, true, std::vector<std::uint8_t>(std::size_t(rect.width * rect.height) * 4)});
  space.m_node->Free();
}

// --- After a lost context ---

void kv_AtlasBuffer::restore(int page) {
  for (kv_AtlasSpace* space : m_spaces) {
    // The argument is the handle of a page, not its index. A space whose file is already coming is
    // skipped, so that two losses in a row count it once.
    if (space->m_page->Handle() != page || std::exchange(space->m_isComing, true)) continue;
    ++m_coming;
    kv_PictureLoader::Load(space->m_url, {}, {space, [space](kv_LoadedPicture& picture) {
                                                // The atlas may be gone, or the place given back, by
                                                // the time the file arrives.
                                                if (const auto buffer = space->m_buffer.lock())
                                                  buffer->takeBack(*space, picture);
                                              }});
  }
}

void kv_AtlasBuffer::takeBack(kv_AtlasSpace& space, const kv_LoadedPicture& picture) {
  // Counted off before filling, so that a file that fails or has another size does not keep the
  // pages waiting.
  space.m_isComing = false;
  --m_coming;
  try {
    if (picture.container.empty()) fill(space, picture.texels);
    else fill(space, kv_Make<kv_AtfFormat>(picture.container));
  } catch (const std::exception& error) {
    platform::trace("[atlas_buffer] " + space.m_url + ": " + error.what());
  }
}
