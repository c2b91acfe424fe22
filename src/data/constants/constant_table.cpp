/*
 * Fills the game's constants from a CSV or an XML table. Load() looks XML values up by group and
 * attribute, while readCells() goes by position alone, so the order of the entries in
 * constant_table.def is the order of the CSV cells. Both expand that list through take(), whose
 * overloads fit a number to the constant's type. finish() then works out what depends on other
 * constants.
 */
#include "data/constants/constant_table.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>

#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "data/tables/client/client_rows.h"
#include "files/xml_names.h"

namespace {

// These counts are part of the CSV layout: after the single constants come 3 * 2 + 10 * 2 + 30 * 2
// = 86 cells.
constexpr int EVENT_PLACES = 3, HOME_PLACES = 10, WEB_PAGES = 30;

// A value that is NaN or infinite leaves a double as it was, whereas the integer overloads assign
// whatever the conversion gives.
void take(double& constant, double value) {
  if (std::isfinite(value)) constant = value;
}
void take(int& constant, double value) { constant = kv_ToInt(value); }
void take(unsigned& constant, double value) { constant = kv_ToUint(value); }

std::vector<kv_Point> placesIn(pugi::xml_node group) {
  std::vector<kv_Point> places;
  for (const pugi::xml_node place : group)
    places.push_back({kv_FiniteOrZero(kv_TextNumber(kv_XmlText(place, "PosX"))),
                      kv_FiniteOrZero(kv_TextNumber(kv_XmlText(place, "PosY")))});
  return places;
}

}  // namespace

kv_ConstantTable& kv_ConstantTable::INST() {
  // It is never deleted, so code that runs while the program exits can still use it.
  static auto& table = *new kv_ConstantTable;
  return table;
}

bool kv_ConstantTable::Load(std::string_view path) {
  const kv_Content content = kv_OpenClientTable(path);
  const bool isWhole = content.xml || (content.csv && readCells(*content.csv));
  // readCells() also fails on a line that is too short, and by then the constants have already
  // been overwritten.
  if (content.csv && !isWhole)
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, fmt::format("{} lacks constants", path));
  if (content.xml) {
    const pugi::xml_node root = content.xml->document_element();
    kv_Words words;
// An attribute that is absent yields no text, and the constant keeps its value.
#define KV_CONSTANT(type, name, builtIn, group, xml)                                                \
  if (const auto text = kv_XmlIn(kv_XmlChild(root, group).internal_object(), words).attribute(xml)) \
    take(name, kv_TextNumber(*text));
#include "data/constants/constant_table.def"
    m_GameEventNPCPos = placesIn(kv_XmlChild(root, "GameEvent_HomeNpcPos"));
    m_HomeTownNPCPos = placesIn(kv_XmlChild(root, "NPCPos"));
    m_webPages.clear();
    for (const pugi::xml_node page : kv_XmlChild(root, "WebURL"))
      m_webPages.push_back({std::string(kv_XmlText(page, "urlkey")), std::string(kv_XmlText(page, "url"))});
  }
  // This runs after a failure too, so that the derived values fit the constants as they stand.
  finish();
  return isWhole;
}

// The first line that holds something; others are not read.
bool kv_ConstantTable::readCells(kv_CSV& csv) {
  unsigned line = kv_CSV::SKIP_ROW;
  const auto isData = [&] {
    const auto cells = csv.GetTokens(int(line));
    return cells.size() > 1 && !cells[0].empty();
  };
  while (line < csv.GetRowCount() && !isData()) ++line;
  if (line == csv.GetRowCount()) return false;

  const std::size_t cells = csv.GetTokens(int(line)).size();
  std::size_t taken = 0;
  csv.setLine(line);
  // It counts each request, even one beyond the end of the line; the comparison at the end relies
  // on that.
  const auto next = [&] { return ++taken, csv.GetToken(); };
  const auto places = [&](int count) {
    std::vector<kv_Point> places;
    for (; count > 0; --count) {
      // The two declarators are evaluated in order, so x gets the earlier cell.
      const int x = kv_LeadingInt(next()), y = kv_LeadingInt(next());
      places.push_back({double(x), double(y)});
    }
    return places;
  };
#define KV_CONSTANT(type, name, ...) take(name, kv_LeadingNumber(next()));
#include "data/constants/constant_table.def"
  m_GameEventNPCPos = places(EVENT_PLACES);
  m_HomeTownNPCPos = places(HOME_PLACES);
  m_webPages.clear();
  // Blank cells make entries too, so the list has 30 pages after any CSV line.
  for (int i = 0; i < WEB_PAGES; ++i) {
    const std::string key(next());
    m_webPages.push_back({key, std::string(next())});
  }
  return taken <= cells;
}

void kv_ConstantTable::finish() {
  // A full gauge of 100 gives 33; one of 2 gives 0, which is raised to 1.
  m_DragonForm_StepSize = std::max(1, m_DragonForm_MaxLP / 3);
  // The last page with this key wins; without one the former address stays.
  for (const WebPage& page : m_webPages)
    if (page.urlkey == "DEFAULT_URL") m_defaultUrl = page.url;
}
