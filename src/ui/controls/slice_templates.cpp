/*
 * Reads the list of slice templates from XML, measures their pieces and writes them back. Making
 * the factory sets INST and reloads the file; every template element takes the next place in the
 * list, and panels look it up by that place. Sizes need the common material's texture, so
 * measuring is left to a reserved event, and until then the pieces have size 0 and are not drawn.
 */
#include "ui/controls/slice_templates.h"

#include <pugixml.hpp>

#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "files/pack_factory.h"
#include "files/xml_names.h"
#include "resource/resource_factory.h"
#include "ui/core/ui_args.h"

namespace {

// The defaults describe SLICE_UNSET: with 0 pieces, loops over them do not reach the null
// function.
struct Kind {
  std::size_t pieces = 0;
  std::string_view (*nameOfPiece)(int place) = nullptr;
};

Kind kindOf(int type) {
  switch (type) {
    case kv_eSliceType::SLICE_9:
      return {kv_Slice9SegmentType::MAX, kv_Slice9SegmentType::toString};
    case kv_eSliceType::SLICE_3_H:
      return {kv_eSlice3SegType_H::MAX, kv_eSlice3SegType_H::toString};
    case kv_eSliceType::SLICE_3_V:
      return {kv_eSlice3SegType_V::MAX, kv_eSlice3SegType_V::toString};
    default:
      return {};
  }
}

// The copy gives pugixml the terminated text that it needs, as a string_view need not end in a
// null.
void put(pugi::xml_node element, const char* attribute, std::string_view text) {
  element.append_attribute(attribute) = std::string(text).c_str();
}

}  // namespace

// --- One template ---

bool kv_Slice9PanelInfo::DeserializeXMLs(const pugi::xml_node& element) {
  id = kv_XmlInt(element, "id");
  label = kv_XmlText(element, "label");
  type = kv_eSliceType::toUint(kv_XmlText(element, "type"));
  Segments.clear();
  // An unset or unknown type name is no error here; the template merely stays without pieces.
  if (type == kv_eSliceType::SLICE_UNSET) return true;
  // The place in the file decides which piece a slice is; its type attribute is written but not
  // read. Reordering slices therefore changes the frame.
  for (const pugi::xml_node& slice : element.children("slice")) Segments.push_back({kv_XmlInt(slice, "imat")});
  if (Segments.size() == kindOf(type).pieces) return true;
  // Nine slices are needed for SLICE_9; with eight the type is withdrawn, because the drawing code
  // indexes by type without checking the length.
  type = kv_eSliceType::SLICE_UNSET;
  Segments.clear();
  return false;
}

bool kv_Slice9PanelInfo::SerializeXMLs(pugi::xml_node parent) const {
  pugi::xml_node element = parent.append_child("template");
  put(element, "type", kv_eSliceType::toString(type));
  put(element, "id", std::to_string(id));
  put(element, "label", label);
  const Kind kind = kindOf(type);
  for (std::size_t place = 0; place < kind.pieces; ++place) {
    const pugi::xml_node slice = element.append_child("slice");
    // A list built elsewhere may hold too few segments. The gaps are written as cell -1, so that
    // the number of slices is right when the file is read again.
    const kv_PanelSegment* segment = place < Segments.size() ? &Segments[place] : nullptr;
    put(slice, "type", kind.nameOfPiece(int(place)));
    put(slice, "imat", std::to_string(segment ? segment->index : -1));
    if (!segment) continue;
    put(slice, "flip_h", kv_NumberText(segment->flip_H));
    put(slice, "flip_v", kv_NumberText(segment->flip_V));
  }
  return true;
}

void kv_Slice9PanelInfo::Flush() {
  const kv_UIArgs common;
  const kv_Resource_Material* material = kv_MaterialArgs::readyMaterial(&common);
  if (!material) return;
  const kv_TextureProxy& texture = *material->Core()->DeviceTexture();
  for (kv_PanelSegment& segment : Segments) {
    const kv_MaterialUV* cell = kv_ExpectedCell(*material, segment.index);
    if (!cell) continue;
    // The cell's share of the texture becomes texels: u from 0.25 to 0.5 in a texture 1024 wide
    // gives 256.
    segment.dw = (cell->u1 - cell->u0) * texture.width();
    segment.dh = (cell->v1 - cell->v0) * texture.height();
  }
}

// --- The list ---

kv_Slice9PanelFactory::kv_Slice9PanelFactory() {
  // Reload() works through INST and would do nothing if this came second.
  INST = this;
  Reload();
}

void kv_Slice9PanelFactory::dispose() {
  m_templates = {};
  // A factory made later may have taken INST over; disposing of the older one must not clear it.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void kv_Slice9PanelFactory::Reload() {
  if (!INST) return;
  INST->m_templates.clear();
  const kv_Content file = kv_PackFactory::INST().OpenFile(DEFAULT_SLICE_FILE_NEW);
  if (file && !INST->Deserialize(file))
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource,
                            "bad slice template in " + std::string(DEFAULT_SLICE_FILE_NEW));
}

const kv_Slice9PanelInfo* kv_Slice9PanelFactory::Get(int index) {
  // GetLength() is 0 without an instance, so INST is not dereferenced then.
  return index >= 0 && index < GetLength() ? &INST->m_templates[std::size_t(index)] : nullptr;
}

bool kv_Slice9PanelFactory::Deserialize(const kv_Content& source) {
  return source.xml && DeserializeXMLs(source.xml->document_element());
}

bool kv_Slice9PanelFactory::DeserializeXMLs(const pugi::xml_node& root) {
  bool areSound = true;
  // The entry is added before it is read, and &= does not stop at a bad one, so all the templates
  // are read and numbered.
  for (const pugi::xml_node& element : root.child("body").children("template"))
    areSound &= m_templates.emplace_back().DeserializeXMLs(element);
  // This runs again for each reading; measuring a template twice is harmless, as the sizes are set
  // anew and not added up.
  kv_ResourceFactory::ReserveEvent({this, [this] { measure(); }});
  return areSound;
}

void kv_Slice9PanelFactory::measure() {
  for (kv_Slice9PanelInfo& info : m_templates) info.Flush();
}

bool kv_Slice9PanelFactory::SerializeXMLs(const pugi::xml_node& root) const {
  write(m_templates, root);
  return true;
}

void kv_Slice9PanelFactory::write(std::span<const kv_Slice9PanelInfo> templates, pugi::xml_node root) {
  // The given node is renamed and filled, so it must exist already. Reading looks at body alone
  // and checks neither the magic code nor the version.
  root.set_name("kv");
  pugi::xml_node header = root.append_child("header");
  header.append_child("magiccode").text() = "KTMPLT";
  header.append_child("version").text() = "1.0.0";
  const pugi::xml_node body = root.append_child("body");
  for (const kv_Slice9PanelInfo& info : templates) info.SerializeXMLs(body);
}
