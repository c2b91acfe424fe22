/*
 * Reads the foreground pictures of maps from an XML table and hands them out by key. Load() opens
 * the file and gives its root to the table's DeserializeXMLs(), which picks a class by the Type
 * attribute and lets the new entry read its own attributes. The table owns the entries, so a
 * pointer from Find() is good until the next Load() or dispose().
 */
#include "data/tables/world/foreground_table.h"

#include <pugixml.hpp>

#include "base/maths/numbers.h"
#include "data/tables/client/client_rows.h"

namespace {

std::string_view textOf(pugi::xml_node element, std::string_view name, std::string_view absent = "") {
  kv_Words words;
  return kv_XmlIn(element.internal_object(), words).attribute(name).value_or(absent);
}

// A missing or empty attribute leaves the number as it was, so the member's default stands:
// without Alpha, m_fAlpha stays 1 and the answer is true. False means that the number is not
// finite.
bool readNumber(pugi::xml_node element, std::string_view name, double& number) {
  if (const std::string_view text = textOf(element, name); !text.empty()) number = kv_TextNumber(text);
  return std::isfinite(number);
}

std::unique_ptr<kv_ForeGround_Core> makeEntry(std::string_view type) {
  switch (kv_ForegroundType::names().value(type)) {
    case kv_ForegroundType::OnScreen:
      return std::make_unique<kv_ForeGround_OnScreen>();
    case kv_ForegroundType::OnMapTiling:
      return std::make_unique<kv_ForeGround_OnMapTiling>();
    case kv_ForegroundType::OnMapFloating:
      return std::make_unique<kv_ForeGround_OnMapFloating>();
    case kv_ForegroundType::OnScreenFit:
      return std::make_unique<kv_ForeGround_OnScreenFit>();
    default:
      return nullptr;
  }
}

}  // namespace

bool kv_ForeGround_Core::DeserializeXMLs(pugi::xml_node element) {
  m_Key = textOf(element, "Key");
  m_Texture = textOf(element, "Texture");
  m_BlendMode = textOf(element, "BlendMode", "Normal");
  return !m_Key.empty() && !m_Texture.empty() && readNumber(element, "Alpha", m_fAlpha) &&
         readNumber(element, "DriftX", m_fDriftX) && readNumber(element, "DriftY", m_fDriftY);
}

bool kv_ForeGround_OnMapFloating::DeserializeXMLs(pugi::xml_node element) {
  return kv_ForeGround_Core::DeserializeXMLs(element) && readNumber(element, "Factor", m_fFactor);
}

kv_ForeGroundTable& kv_ForeGroundTable::INST() {
  static auto& table = *new kv_ForeGroundTable;
  return table;
}

bool kv_ForeGroundTable::Load(std::string_view path) {
  m_entries.clear();
  const kv_Content content = kv_OpenClientTable(path);
  if (!content.xml || !DeserializeXMLs(content.xml->document_element())) return false;
  // Set last, so after a failed load GetURL() still names the file that was read before it.
  m_path = path;
  return true;
}

bool kv_ForeGroundTable::DeserializeXMLs(pugi::xml_node root) {
  for (const pugi::xml_node element : root) {
    auto entry = makeEntry(textOf(element, "Type"));
    if (!entry) continue;
    if (!entry->DeserializeXMLs(element) || m_entries.contains(entry->m_Key)) return false;
    // Moving the pointer leaves the entry itself in place, so the reference to its key stays good
    // while the map copies it.
    m_entries.emplace(entry->m_Key, std::move(entry));
  }
  return true;
}

bool kv_ForeGroundTable::SerializeXMLs(pugi::xml_node) const { return false; }

const kv_ForeGround_Core* kv_ForeGroundTable::Find(std::string_view key) const {
  const auto found = m_entries.find(key);
  return found == m_entries.end() ? nullptr : found->second.get();
}

void kv_ForeGroundTable::ForEach(const std::function<bool(const kv_ForeGround_Core&)>& goOn) const {
  for (const auto& [key, entry] : m_entries)
    if (!goOn(*entry)) return;
}
