/*
 * Reads and writes lists of entries that point into one material, and draws an entry shifted by
 * its pivot. The file gives pivot and cell number; the size in pixels is worked out in
 * OnComplete(), when the texture can be asked for it. Render() multiplies the pivot by that size,
 * so an entry whose size is still 0 is not shifted. The editing methods change the same list in
 * place.
 */
#include "model/material_set.h"

#include <pugixml.hpp>

#include "base/maths/numbers.h"
#include "files/xml_names.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {
// Two 32-bit floats and a 32-bit cell number. It has to follow any change to the loop in
// readBinary().
constexpr std::size_t ENTRY_BYTES = 12;
}

bool kv_MaterialSetFile::readBinary(kv_ByteReader& in, std::uint32_t) {
  material = in.text();
  entries.resize(in.count(in.u32(), ENTRY_BYTES));
  for (kv_MaterialSetInfo& entry : entries) {
    entry.pivot_u = in.f32();
    entry.pivot_v = in.f32();
    entry.imat = in.i32();
  }
  return true;
}

void kv_MaterialSetFile::writeBinary(kv_ByteWriter& out) const {
  out.text(material);
  out.u32(std::uint32_t(entries.size()));
  for (const kv_MaterialSetInfo& entry : entries) {
    // Pivots are doubles in memory and are cut to 32 bits here. Width and height are not written,
    // as OnComplete() computes them.
    out.f32(float(entry.pivot_u));
    out.f32(float(entry.pivot_v));
    out.i32(entry.imat);
  }
}

bool kv_MaterialSetFile::readXml(const pugi::xml_node& body, std::uint32_t) {
  const pugi::xml_node list = body.child("matsetlist");
  material = list.attribute("material").value();
  // Children with other names are passed over. An empty list is accepted, a missing material path
  // is not.
  for (const pugi::xml_node entry : list.children("matset"))
    entries.push_back(
        {.pivot_u = kv_XmlNumber(entry, "px"), .pivot_v = kv_XmlNumber(entry, "py"), .imat = kv_XmlInt(entry, "imat")});
  return !material.empty();
}

void kv_MaterialSetFile::writeXml(pugi::xml_node body) const {
  pugi::xml_node list = body.append_child("matsetlist");
  list.append_attribute("material") = material.c_str();
  for (const kv_MaterialSetInfo& entry : entries) {
    pugi::xml_node element = list.append_child("matset");
    element.append_attribute("px") = kv_NumberText(entry.pivot_u).c_str();
    element.append_attribute("py") = kv_NumberText(entry.pivot_v).c_str();
    element.append_attribute("imat") = entry.imat;
  }
}

void kv_Resource_CoreMaterialSet::dispose() {
  Clear();
  kv_Resource_Core::dispose();
}

void kv_Resource_CoreMaterialSet::Clear() {
  if (m_material) m_material->dispose();
  m_material = nullptr;
  m_file = {};
}

bool kv_Resource_CoreMaterialSet::Add(double pu, double pv, int width, int height, int imat) {
  // The cell is looked up in the material itself, so nothing can be added after Clear(). The size
  // is taken from the caller and not compared with the cell.
  if (!m_material || !m_material->Get(imat)) return false;
  m_file.entries.push_back({.pivot_u = pu, .pivot_v = pv, .imat = imat, .width = width, .height = height});
  return true;
}

void kv_Resource_CoreMaterialSet::Remove(int index) {
  if (has(index)) m_file.entries.erase(m_file.entries.begin() + index);
}

void kv_Resource_CoreMaterialSet::SetPivot(int index, double pu, double pv) {
  if (!has(index)) return;
  kv_MaterialSetInfo& entry = m_file.entries[std::size_t(index)];
  entry.pivot_u = pu, entry.pivot_v = pv;
}

bool kv_Resource_CoreMaterialSet::Deserialize(const kv_Content& content) {
  if (m_file.read(content) < 0) return false;
  // A material that cannot be created does not fail the set: m_material stays null, which
  // OnComplete(), Add() and Render() check for.
  m_material = kv_ResourceFactory::Create<kv_Resource_Material>(m_file.material, kv_ResourceType::MATERIAL,
                                                                {.dontDestoryForce = LinkedDontDestoryForce()});
  OnDecorded(0);
  return true;
}

void kv_Resource_CoreMaterialSet::OnComplete(int code) {
  const auto* material = m_material ? m_material->Core() : nullptr;
  if (const kv_TextureProxy* texture = material ? material->DeviceTexture() : nullptr)
    for (kv_MaterialSetInfo& entry : m_file.entries)
      if (const kv_MaterialUV* cell = material->Get(entry.imat)) {
        // Get() and DeviceTexture() both refer to the atlas page if there is one, so their product
        // is in pixels: 0.125 of a page 512 wide is 64. An entry whose cell does not exist keeps
        // its size.
        entry.width = kv_ToInt((cell->u1 - cell->u0) * texture->width());
        entry.height = kv_ToInt((cell->v1 - cell->v0) * texture->height());
      }
  kv_Resource_Core::OnComplete(code);
}

void kv_Resource_MaterialSet::Render(kv_IRenderer& renderer, int index) const {
  const auto* set = Core();
  // These checks come before the matrix is touched, so a refused entry leaves it as it was.
  if (!set || !set->IsTag(kv_VitalType::READY) || !set->mMaterial()) return;
  if (index < 0 || index >= int(set->mMaterialSetList().size())) return;
  const kv_MaterialSetInfo& entry = set->mMaterialSetList()[std::size_t(index)];
  // A pivot_u of 0.5 on an entry 64 wide moves the picture by -32.
  kv_MatrixStack::Current().prependTranslation(-entry.pivot_u * entry.width, -entry.pivot_v * entry.height);
  set->mMaterial()->Render(renderer, entry.imat);
}
