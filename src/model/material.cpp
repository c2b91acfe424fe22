/*
 * Loads a picture with its cells and mask, and draws single cells of it. The core reads the file,
 * requests texture and mask, and on completion maps the cells onto the atlas page if the texture
 * lies in one. The file's cells stay untouched beside the mapped ones, because the mask follows
 * the file's layout. The instance collects cell, texture and scale through drawn(), which is empty
 * until the core is ready, so drawing and measuring share one check.
 */
#include "model/material.h"

#include "base/maths/numbers.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

void kv_Resource_CoreMaterial::dispose() {
  if (m_texture) m_texture->dispose();
  if (m_mask) m_mask->dispose();
  m_texture = nullptr;
  m_mask = nullptr;
  m_file = {};
  m_atlasCells = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreMaterial::Deserialize(const kv_Content& content) {
  if (m_file.read(content) < 0) return false;
  const kv_ResourceFactory::Options options{.dontDestoryForce = LinkedDontDestoryForce()};
  m_texture = kv_ResourceFactory::Create<kv_Resource_Texture>(m_file.texture, kv_ResourceType::TEXTURE, options);
  // Without a texture loading fails; a missing mask is let through.
  if (!m_texture) return false;
  // Whether the texture lies in an atlas or not: the figures' do not, and nothing is picked exactly without its mask.
  m_mask = kv_ResourceFactory::Create<kv_Resource_RawTexture>(m_file.mask, kv_ResourceType::RAW_TEXTURE, options);
  OnDecorded(0);
  return true;
}

void kv_Resource_CoreMaterial::OnComplete(int code) {
  const auto* texture = m_texture ? m_texture->Core() : nullptr;
  if (const kv_AtlasSpace* space = texture ? texture->AtlasBuffer() : nullptr) {
    m_atlasCells = m_file.cells;
    for (kv_MaterialUV& cell : m_atlasCells) {
      // The corners go from fractions of the picture to fractions of the page, while the pixels
      // move by the picture's place on it: x 10 in a space at 256 becomes 266. Width and height do
      // not change with the shift.
      const kv_UV onPage = space->atlasUV({cell.u0, cell.v0, cell.u1, cell.v1});
      cell.u0 = onPage.u0, cell.v0 = onPage.v0, cell.u1 = onPage.u1, cell.v1 = onPage.v1;
      cell.x += space->SpaceRect().x;
      cell.y += space->SpaceRect().y;
    }
  }
  kv_Resource_Core::OnComplete(code);
}

const kv_MaterialUV* kv_Resource_CoreMaterial::Get(int index, bool isUseAtlas) const {
  if (index < 0 || index >= Length()) return nullptr;
  // Cells on the atlas go with DeviceTexture(), those of the file with the mask. From here a
  // deleted cell comes back with its mark set, not as null.
  if (isUseAtlas && !m_atlasCells.empty()) return &m_atlasCells[std::size_t(index)];
  const kv_MaterialUV& cell = m_file.cells[std::size_t(index)];
  return cell.isDeletedMark ? nullptr : &cell;
}

kv_TextureProxy* kv_Resource_CoreMaterial::DeviceTexture() const {
  const auto* texture = m_texture ? m_texture->Core() : nullptr;
  return texture ? texture->DeviceTexture() : nullptr;
}

// A cell with all that drawing needs, or nothing.
struct kv_Resource_Material::Drawn {
  // A null cell is the empty state. Test the bool before width(), height() or render(), which
  // dereference both pointers.
  const kv_MaterialUV* cell = nullptr;
  kv_TextureProxy* texture = nullptr;
  double scale = 0;

  explicit operator bool() const { return cell; }
  // A cell from u 0.25 to 0.5 on a texture 512 wide, at scale 0.5, is 64 wide.
  double width() const { return texture->width() * (cell->u1 - cell->u0) * scale; }
  double height() const { return texture->height() * (cell->v1 - cell->v0) * scale; }
  void render(kv_IRenderer& renderer) const {
    if (scale != 1) kv_MatrixStack::Current().prependScale(scale, scale);
    renderer.RenderUV(texture, cell->u0, cell->v0, cell->u1, cell->v1);
  }
};

kv_Resource_Material::Drawn kv_Resource_Material::drawn(int index) const {
  const auto* material = Core();
  if (!material || !material->IsTag(kv_VitalType::READY)) return {};
  kv_TextureProxy* texture = material->DeviceTexture();
  return texture ? Drawn{material->Get(index), texture, material->LocalScaling()} : Drawn{};
}

const kv_MaterialUV* kv_Resource_Material::Get(int index, bool isUseAtlas) const {
  return Core() ? Core()->Get(index, isUseAtlas) : nullptr;
}

void kv_Resource_Material::Render(kv_IRenderer& renderer, int index) const {
  if (const Drawn drawing = drawn(index)) drawing.render(renderer);
}

void kv_Resource_Material::RenderUtil(kv_IRenderer& renderer, int index, int tx, int ty, double xScale,
                                      double yScale) const {
  const Drawn drawing = drawn(index);
  if (!drawing) return;
  // A mirrored cell runs to the left of tx, so tx first moves by the drawn width: tx 100, width 40
  // and xScale -1 start at 140 and end at 100.
  if (xScale < 0) tx = kv_ToInt(tx - drawing.width() * xScale);
  if (yScale < 0) ty = kv_ToInt(ty - drawing.height() * yScale);
  const kv_Pushed pushed;
  // The scale is prepended after the translation and so acts on the cell before it, which keeps tx
  // and ty unscaled.
  kv_MatrixStack::Current().prependTranslation(tx, ty);
  kv_MatrixStack::Current().prependScale(xScale, yScale);
  drawing.render(renderer);
}

double kv_Resource_Material::GetScaleFitX(int index, double targetWidth) const {
  const Drawn drawing = drawn(index);
  // width() includes the material's own scale, as Render() does, so the result fits xScale of
  // RenderUtil(): a cell 64 wide and a target of 128 give 2. The test for a width above 0 avoids a
  // division by 0.
  return drawing && drawing.width() > 0 ? targetWidth / drawing.width() : 0;
}

double kv_Resource_Material::GetScaleFitY(int index, double targetHeight) const {
  const Drawn drawing = drawn(index);
  return drawing && drawing.height() > 0 ? targetHeight / drawing.height() : 0;
}
