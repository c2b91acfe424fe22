#pragma once

#include <span>
#include <string>
#include <vector>

#include "objects/object.h"
#include "ui/controls/slice_types.h"

struct kv_Content;
namespace pugi {
class xml_node;
}

struct kv_PanelSegment {
  int index = -1;                 // its cell in the interface's common material; -1: none
  double flip_H = 1, flip_V = 1;  // 1 or -1; the file holds them, but they are not read
  double dw = 0, dh = 0;          // in texels, once it is measured. Without a size it is not drawn
};

// One template: the cells of a frame's pieces.
struct kv_Slice9PanelInfo {
  int id = 0;  // this and the label are only written back: a template is found by its place in the list
  std::string label;
  int type = kv_eSliceType::SLICE_UNSET;
  std::vector<kv_PanelSegment> Segments;  // in the order of slice_types.h

  bool DeserializeXMLs(const pugi::xml_node& element);  // with a wrong number of pieces it is SLICE_UNSET, and false
  bool SerializeXMLs(pugi::xml_node parent) const;
  void Flush();  // measures the pieces; a cell that the material lacks is a miss
};

// All slice templates, read from their file when it is made and measured once the common material has loaded. The file
// has no other form than XML.
class kv_Slice9PanelFactory final : public kv_IBase {
 public:
  static inline kv_Slice9PanelFactory* INST = nullptr;
  static constexpr std::string_view DEFAULT_SLICE_FILE_NEW = "media/UI/template/slice_template02.xml";
  static constexpr std::uint32_t VER_1_0_0 = 0x10000;

  kv_Slice9PanelFactory();
  void dispose() override;

  static void Reload();
  static int GetLength() { return INST ? int(INST->m_templates.size()) : 0; }
  static const kv_Slice9PanelInfo* Get(int index);  // null beyond the list; valid until the next reading

  // These append. False when a template was bad; it keeps its place, so that the others keep their numbers.
  bool Deserialize(const kv_Content& source);
  bool DeserializeXMLs(const pugi::xml_node& root);
  bool SerializeXMLs(const pugi::xml_node& root) const;
  static void write(std::span<const kv_Slice9PanelInfo> templates, pugi::xml_node root);  // any list, as the file

 private:
  void measure();
  std::vector<kv_Slice9PanelInfo> m_templates;
};
