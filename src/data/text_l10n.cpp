/*
 * Fills one map of texts by id from XML or binary bodies and answers lookups from it.
 * LoadTextXml() walks the list for NationCode and gives each name to Load(), which reads the body
 * as XML if it has that form and as bytes otherwise. Both writers go through inOrder(), so their
 * output does not depend on the order of the hash map. What Get() returns is a reference into
 * m_texts, into m_missing or to a static empty string.
 */
#include "data/text_l10n.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/debugger.h"
#include "base/maths/numbers.h"
#include "base/misses.h"
#include "data/tables/client/client_rows.h"
#include "files/pack_factory.h"

namespace {

// Two ids of 4 bytes each, and 3 bytes for the flag and an empty text.
constexpr std::size_t SMALLEST_BINARY_ROW = 11;

}  // namespace

kv_TextL10N& kv_TextL10N::INST() {
  static auto& texts = *new kv_TextL10N;
  return texts;
}

void kv_TextL10N::dispose() {
  m_texts.clear();
  m_missing.clear();
}

void kv_TextL10N::LoadTextXml() {
  const kv_Content list = kv_OpenClientTable("L10N/data/" + NationCode + "/TextListInfo.csv");
  if (!list.csv) return;
  for (unsigned row = 0; row < list.csv->GetRowCount(); ++row) {  // this list has no header
    const std::string_view name = list.csv->GetTokens(int(row))[0];
    if (!name.empty()) Load(fmt::format("l10n/data/{}/{}", NationCode, name));
  }
}

bool kv_TextL10N::Load(std::string_view file) {
  const kv_Content body = kv_PackFactory::INST().OpenFile(file);
  if (body.xml) DeserializeXMLs(body.xml->document_element());
  const bool isRead = body.xml || (body.bytes && DeserializeBinarys(*body.bytes));
  if (!isRead)
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, fmt::format("Failed to deserialize resource {}", file));
  return isRead;
}

void kv_TextL10N::DeserializeXMLs(const pugi::xml_node& root) {
  kv_Words words;
  for (const pugi::xml_node element : root) {
    const kv_XmlIn row(element.internal_object(), words);
    const std::uint32_t id = kv_ToUint(kv_TextNumber(row.attribute("Key").value_or("")));
    if (id == 0 || m_texts.contains(id)) continue;
    const auto text = row.attribute("Text");
    // IsHTML counts only if the text starts with < or is absent, so "5 < 6" stays plain text even
    // where IsHTML is "true".
    const bool isMarkup = !text || text->starts_with('<');
    m_texts[id] = {id, isMarkup && row.attribute("IsHTML") == "true", std::string(text.value_or(""))};
  }
}

bool kv_TextL10N::DeserializeBinarys(std::string_view bytes) {
  kv_ByteReader in(bytes);
  const std::uint32_t count = in.u32();
  // The count comes from the file, so the bytes that are left bound what is reserved: with 1100
  // left, a count of a million makes room for 100 more rows.
  m_texts.reserve(m_texts.size() + std::min<std::size_t>(count, in.left() / SMALLEST_BINARY_ROW));
  for (std::uint32_t i = 0; i < count && in.ok(); ++i) {
    const std::uint32_t id = in.u32();
    // Braces evaluate their values from left to right, which the order of the bytes needs;
    // parentheses would not promise that.
    kv_TextL10NInfo row{in.u32(), in.flag(), std::string(in.text())};
    // Checked again after the reads, so that a row that was cut off halfway is not stored.
    if (in.ok()) m_texts[id] = std::move(row);
  }
  return in.ok();
}

std::vector<const kv_TextL10NInfo*> kv_TextL10N::inOrder() const {
  std::vector<const kv_TextL10NInfo*> rows;
  for (const auto& [id, row] : m_texts) rows.push_back(&row);
  std::ranges::sort(rows, {}, &kv_TextL10NInfo::m_unKey);
  return rows;
}

void kv_TextL10N::SerializeXMLs(pugi::xml_node& root) const {
  for (const kv_TextL10NInfo* row : inOrder()) {
    pugi::xml_node element = root.append_child("TextInfo");
    element.append_attribute("Key") = row->m_unKey;
    element.append_attribute("IsHTML") = row->m_bHtml;
    element.append_attribute("Text") = row->m_Text.c_str();
    element.append_attribute("Desc") = "";
  }
}

std::string kv_TextL10N::SerializeBinarys() const {
  kv_ByteWriter out;
  out.u32(std::uint32_t(m_texts.size()));
  for (const kv_TextL10NInfo* row : inOrder()) {
    // The id goes out twice because DeserializeBinarys() reads one as the map's key and one as
    // m_unKey.
    out.u32(row->m_unKey), out.u32(row->m_unKey);
    out.flag(row->m_bHtml);
    out.text(row->m_Text);
  }
  return out.bytes;
}

const kv_TextL10NInfo* kv_TextL10N::GetInfo(std::uint32_t id) const {
  const auto found = m_texts.find(id);
  return found == m_texts.end() ? nullptr : &found->second;
}

const std::string& kv_TextL10N::Get(std::uint32_t id) const {
  static const std::string none;
  if (id == 0) return none;
  if (const kv_TextL10NInfo* info = GetInfo(id)) return info->m_Text;
  // The id with all bits set gets a marker like the others, but no report.
  if (id != std::uint32_t(-1)) kv_Misses::report(kv_MissKind::TEXT, std::to_string(id));
  // The marker is kept because the caller gets a reference to it; it is built at the first call
  // for an id and reused after that.
  std::string& marker = m_missing[id];
  if (marker.empty()) marker = "TID " + std::to_string(id);
  return marker;
}

std::string qd_LocalizeHelper::FindImageFontURL(std::string_view name) {
  // A slash anywhere marks a path: "media/title.png" comes back as it is, while "title.png"
  // becomes "l10n/resource/jpn/imagefont/title.png" for the code "jpn".
  if (name.empty() || name == "None" || name.find('/') != name.npos) return std::string(name);
  return "l10n/resource/" + kv_TextL10N::NationCode + "/imagefont/" + std::string(name);
}
