#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/maths/geometry.h"

// The game's constants, one line of a table: speeds, factors of the formulas, limits, places and web pages.
// A number that the file lacks keeps the value that it has here, which changes nothing in a formula.
class kv_ConstantTable {
 public:
  static kv_ConstantTable& INST();
  bool Load(std::string_view path);  // false, and a line in the log, without a file or a line

#define KV_CONSTANT(type, name, value, group, attribute) type name = value;
#include "data/constants/constant_table.def"

  int m_DragonForm_StepSize = 1;  // a third of the full gauge; never 0

  std::vector<kv_Point> m_GameEventNPCPos;
  std::vector<kv_Point> m_HomeTownNPCPos;  // which of them are taken is the scene's to know

  struct WebPage {
    std::string urlkey, url;
  };
  const std::vector<WebPage>& URLInfo() const { return m_webPages; }
  const std::string& DefaultUrl() const { return m_defaultUrl; }  // for buttons whose address the server left empty

 private:
  bool readCells(class kv_CSV& csv);
  void finish();

  std::vector<WebPage> m_webPages;
  std::string m_defaultUrl;
};
