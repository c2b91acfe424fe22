#pragma once

#include "forge/layouts/skin.h"
#include "ui/controls/slice_templates.h"

namespace layouts {

// What all documents share and name by number: cells, slice templates, texts and icons. Each is made once, when it is
// first asked for; what the skin pins is always there.
class Supplies {
 public:
  Supplies(const Skin& skin, std::string folder);  // the content's, which has the sample's icons already

  int cell(const Look& look, Pair size);
  int slices(const Look& box);  // the template
  int textId(const std::string& text);

  struct Icon {
    std::string category;
    int index, side;
  };
  Icon icon(const std::string& of);  // "ETC_64 56", or a glyph

  bool hasFile(const std::string& key) const;
  void write() const;

 private:
  void pin(const Look& look);
  int addCell(kv_Ref<platform::Bitmap> picture);
  void cut(const Look& box, int number);
  void save(const platform::Bitmap& picture, const std::string& key) const;
  void writeMaterial() const;
  void writeTemplates() const;

  const std::string m_folder;
  std::map<int, kv_Ref<platform::Bitmap>> m_cells;
  std::map<int, kv_Slice9PanelInfo> m_templates;
  std::map<std::pair<const Look*, Pair>, int> m_cellOf;
  std::map<const Look*, int> m_templateOf;
  std::map<std::string, int> m_textIds, m_glyphs;
  static constexpr int FIRST_CELL = 2000, FIRST_TEMPLATE = 300;  // below them the skin pins
  int m_nextCell = FIRST_CELL, m_nextTemplate = FIRST_TEMPLATE;
};

}  // namespace layouts
