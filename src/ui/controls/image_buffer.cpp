/*
 * Loads pictures by path into a table of numbered handles and draws them, or a texture or drawable
 * passed in, fitted to a box. Alloc starts a load and gives a handle, Render skips it until it is
 * ready, and Free drops it while its core lingers for a moment. All drawing goes through place,
 * which turns the box's flags into an offset and a scale; for textures drawPicture first finds the
 * texels that hold the picture.
 */
#include "ui/controls/image_buffer.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/stage_helper.h"
#include "files/pack_factory.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"
#include "ui/core/ui_helper.h"

namespace {

// Runs from 128 to INT32_MAX - 1 and then starts at 128 again, so the sum cannot overflow and 0
// stays free for a failed Alloc. All buffers draw from this one sequence.
int nextHandle() {
  constexpr int FIRST = 128;
  static int counter = -1;
  counter = (counter + 1) % (INT32_MAX - FIRST);
  return FIRST + counter;
}

struct Placement {
  kv_Point offset, scale{1, 1};
};

// A 200x100 picture in a 100x100 box has scales 0.5 and 1: keepratio takes 0.5 and puts 100x50 at
// (0, 25), cropratio takes 1 and puts 200x100 at (-50, 0). With boundfit a size of 0 gives an
// infinite or NaN scale, which the callers rule out before or after.
Placement place(kv_Point size, const kv_PictureBox& box) {
  Placement placed;
  if (box.boundfit) placed.scale = {box.width / size.x, box.height / size.y};
  if (box.boundfit && (box.keepratio || box.cropratio)) {
    const auto [inside, filling] = std::minmax(placed.scale.x, placed.scale.y);
    const double scale = box.keepratio ? inside : filling;
    placed = {{(box.width - size.x * scale) / 2, (box.height - size.y * scale) / 2}, {scale, scale}};
  }
  if (box.flip_h) placed.scale.x *= -1;
  if (box.flip_v) placed.scale.y *= -1;
  return placed;
}

// A picture of that size has these texels to itself: a whole texture, or its place in a page. A larger one was scaled
// to fill them, any other stands in their corner.
void drawPicture(kv_IRenderer& renderer, kv_TextureProxy& texture, const kv_UV& room, kv_Point size,
                 const kv_PictureBox& box) {
  const kv_Point texels{(room.u1 - room.u0) * texture.width(), (room.v1 - room.v0) * texture.height()};
  if (size.x <= 0 || size.y <= 0 || texels.x <= 0 || texels.y <= 0) return;
  // A 2048x1024 picture held in 1024x512 texels uses all of them, drawn at twice the scale; one of
  // 100x60 in 128x64 texels ends at u 100/128 and v 60/64, so the unused rest stays out.
  const kv_Point used = size.x > texels.x || size.y > texels.y ? texels : size;
  const auto [offset, scale] = place(size, box);
  const kv_PushedOrigin corner(offset.x, offset.y);
  qd_UIHelper::RenderUtil(renderer, texture, room.u0, room.v0, room.u0 + used.x / texture.width(),
                          room.v0 + used.y / texture.height(), 0, 0, scale.x * size.x / used.x,
                          scale.y * size.y / used.y);
}

}  // namespace

void kv_ImageInstantBuffer::dispose() {
  DestoryForce();
  kv_IBase::dispose();
}

int kv_ImageInstantBuffer::Alloc(std::string_view path) {
  if (!kv_PackFactory::IsValidResource(path) || IsGone()) return 0;
  const auto wish = kv_Make<kv_TextureParameter>();
  wish->TextureSizeOpt = qd_ShaderHelper::BEST_QUALITY | qd_ShaderHelper::SCALE_DOWN;
  wish->TextureSizeMax = 1024;
  auto texture =
      kv_ResourceFactory::Create<kv_Resource_Texture>(path, kv_ResourceType::TEXTURE, {.coreParameter = wish});
  if (!texture) return 0;
  const int handle = nextHandle();
  m_textures[handle] = std::move(texture);
  return handle;
}

void kv_ImageInstantBuffer::Free(int handle) {
  const auto entry = m_textures.extract(handle);
  // An unknown handle, 0 included, ends here.
  if (!entry) return;
  if (entry.mapped()->IsReady()) {
    // Only the first share of a batch queues the clearing, which drops all that have gathered by
    // then. The share is taken before the dispose below, while the core is still held.
    if (m_lingering.empty()) qd_EventHelper::DispatchEvent(0, {this, [this] { m_lingering.clear(); }});
    m_lingering.push_back(kv_ResourceFactory::Share(*entry.mapped()->Core()));
  }
  entry.mapped()->dispose();
}

void kv_ImageInstantBuffer::DestoryForce() {
  while (!m_textures.empty()) Free(m_textures.rbegin()->first);
  // Free has just put the ready ones here; they do not wait for the queued call.
  m_lingering.clear();
}

bool kv_ImageInstantBuffer::IsReady(int handle) const {
  const auto found = m_textures.find(handle);
  return found != m_textures.end() && found->second->IsReady();
}

void kv_ImageInstantBuffer::Render(kv_IRenderer& renderer, int handle, const kv_PictureBox& box) const {
  if (!IsReady(handle)) return;
  const kv_Resource_CoreTexture& picture = *m_textures.at(handle)->Core();
  kv_TextureProxy* texture = picture.DeviceTexture();
  if (!texture || !texture->valid()) return;
  const kv_AtlasSpace* space = picture.AtlasBuffer();
  drawPicture(renderer, *texture, space ? space->atlasUV() : kv_UV(),
              {double(picture.ImageWidth()), double(picture.ImageHeight())}, box);
}

void kv_ImageInstantBuffer::Renderimage(kv_IRenderer& renderer, kv_TextureProxy* texture, const kv_PictureBox& box) {
  if (!texture || !texture->valid()) return;
  drawPicture(renderer, *texture, {}, {double(texture->imageWidth()), double(texture->imageHeight())}, box);
}

void kv_ImageInstantBuffer::RenderObject(kv_IRenderer& renderer, kv_IRenderableObject* object,
                                         const kv_PictureBox& box) {
  if (auto* texture = dynamic_cast<kv_TextureProxy*>(object)) return Renderimage(renderer, texture, box);
  if (!qd_Helper::validateObject(kv_BaseOf(object))) return;
  const auto [offset, scale] = place({double(object->width()), double(object->height())}, box);
  // Rejects a scale of 0, infinity or NaN, as a box or an object without width or height gives
  // under boundfit.
  if (!std::isnormal(scale.x) || !std::isnormal(scale.y)) return;
  const kv_PushedOrigin corner(offset.x, offset.y);
  kv_MatrixStack::Current().prependScale(scale.x, scale.y);
  object->Render(renderer);
}
