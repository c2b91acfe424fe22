/*
 * Tells which effect or sound belongs to a key, an element or a blow, from three tables read from
 * client files. The effect table reads and writes its own XML and binary forms, and both readers
 * put their rows in through add(). The other two hand a row callback to kv_ReadClientTable() and
 * index what they get by enum. Each table is one shared object behind INST(), and its lookups find
 * nothing until Load() has filled it.
 */
#include "data/tables/combat/hit_tables.h"

#include <fmt/format.h>

#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "data/tables/client/client_rows.h"
#include "files/path_helper.h"
#include "files/xml_names.h"
#include "platform/trace.h"

namespace {

// Reading skips these bytes unseen and writing fills them with zeros, so both sides have to agree
// on the length.
constexpr std::size_t BINARY_HEAD = 16;

const kv_Names& blendModes() {
  static const kv_Names names("NIL, Normal, Multiply, AlphaAdditive, Screen, Additive", 0);
  return names;
}

struct HitSoundRow {
  kv_OrNone<DefenceType> m_eDef_Type;
  int m_nNormalHit_SoundCID, m_nCriticalHit_SoundCID, m_nMissHit_SoundCID;
};

}  // namespace

kv_VcommonEffectTable& kv_VcommonEffectTable::INST() {
  static auto& table = *new kv_VcommonEffectTable;
  return table;
}

// The old rows go first, so a file that cannot be opened leaves the table empty. For binary
// content the reader's state decides the result; for XML an opened document is enough.
bool kv_VcommonEffectTable::Load(std::string_view path) {
  m_effects.clear();
  const kv_Content content = kv_OpenClientTable(path);
  if (content.xml) DeserializeXMLs(content.xml->document_element());
  return content.bytes ? DeserializeBinarys(*content.bytes) : bool(content.xml);
}

void kv_VcommonEffectTable::add(kv_EffectMetaType effect) {
  const int key = effect.m_Key;
  if (!m_effects.emplace(key, std::move(effect)).second)
    platform::trace("the effect {} stands twice: the second is skipped", key);
}

// Adds to what is already held; only Load() clears. Resource is lower-cased here and FindKey()
// heeds letter case, so these rows have to be sought in lower case.
void kv_VcommonEffectTable::DeserializeXMLs(const pugi::xml_node& root) {
  for (const pugi::xml_node element : root) {
    const std::string_view key = kv_XmlText(element, "Key");
    kv_Words words(fmt::format("the effect {}", key));
    add({.m_Key = kv_ToInt(kv_TextNumber(key)),
         .m_Category = words.value("Category", kv_XmlText(element, "Category"), VEffectCategoryType::names()),
         .m_UsingRealTimer = kv_XmlText(element, "UsingRealTimer") == "true",
         .m_Resource = qd_PathHelper::ToLower(kv_XmlText(element, "Resource")),
         .m_Blending = words.value("Blending", kv_XmlText(element, "Blending"), blendModes())});
  }
}

bool kv_VcommonEffectTable::DeserializeBinarys(std::string_view bytes) {
  kv_ByteReader in(bytes);
  in.skip(BINARY_HEAD);
  for (std::uint32_t count = in.u32(); count > 0 && in.ok(); --count) {
    // Braces evaluate from left to right, so the fields are read in the order of the bytes. There
    // blending comes before the resource, but in the struct after it, which is why those two are
    // read apart.
    kv_EffectMetaType effect{.m_Key = in.i32(), .m_Category = in.i16(), .m_UsingRealTimer = in.flag()};
    effect.m_Blending = in.i16();
    effect.m_Resource = in.text();
    // A row cut off midway is dropped, and the loop then ends however large the count was.
    if (in.ok()) add(std::move(effect));
  }
  return in.ok();
}

void kv_VcommonEffectTable::SerializeXMLs(pugi::xml_node& root) const {
  for (const auto& [key, effect] : m_effects) {
    pugi::xml_node element = root.append_child("VcommonEffectTableInfo");
    element.append_attribute("Key") = key;
    element.append_attribute("Category") = std::string(VEffectCategoryType::names().name(effect.m_Category)).c_str();
    element.append_attribute("UsingRealTimer") = effect.m_UsingRealTimer;
    element.append_attribute("Blending") = std::string(blendModes().name(effect.m_Blending)).c_str();
    element.append_attribute("Resource") = effect.m_Resource.c_str();
  }
}

// Must write the fields in the order in which DeserializeBinarys() reads them. Category and
// blending are narrowed to 16 bits.
std::string kv_VcommonEffectTable::SerializeBinarys() const {
  kv_ByteWriter out;
  out.bytes.assign(BINARY_HEAD, '\0');
  out.u32(std::uint32_t(m_effects.size()));
  for (const auto& [key, effect] : m_effects) {
    out.i32(key);
    out.i16(std::int16_t(effect.m_Category));
    out.flag(effect.m_UsingRealTimer);
    out.i16(std::int16_t(effect.m_Blending));
    out.text(effect.m_Resource);
  }
  return out.bytes;
}

const kv_EffectMetaType* kv_VcommonEffectTable::Find(int key) const {
  const auto found = m_effects.find(key);
  return found == m_effects.end() ? nullptr : &found->second;
}

int kv_VcommonEffectTable::FindKey(std::string_view path) const {
  // The map runs by rising key, so if 100 and 101 both match, 100 is returned.
  for (const auto& [key, effect] : m_effects)
    if (effect.m_Resource.find(path) != std::string::npos) return key;
  return -1;
}

kv_VelementalHitTable& kv_VelementalHitTable::INST() {
  static auto& table = *new kv_VelementalHitTable;
  return table;
}

bool kv_VelementalHitTable::Load(std::string_view path) {
  return kv_ReadClientTable<kv_VelementalHitInfoType>(path, kv_XmlRows::InRoot, [&](kv_VelementalHitInfoType& row) {
    // Rows for None or MAX are dropped without a trace, and a later row for an element replaces
    // the earlier one.
    if (row.m_eElemental > ElementalType::None && row.m_eElemental < ElementalType::MAX)
      m_elements[row.m_eElemental] = std::move(row);
  });
}

const kv_VelementalHitInfoType* kv_VelementalHitTable::Get(int element) const {
  const auto found = m_elements.find(element);
  return found == m_elements.end() ? nullptr : &found->second;
}

kv_VhitSoundEffectTable& kv_VhitSoundEffectTable::INST() {
  static auto& table = *new kv_VhitSoundEffectTable;
  return table;
}

bool kv_VhitSoundEffectTable::Load(std::string_view path) {
  return kv_ReadClientTable<HitSoundRow>(path, kv_XmlRows::InFirstElement, [&](const HitSoundRow& row) {
    // The three sounds land at indices 0 to 2 and Find() takes a HittingType as the index, so
    // normal, critical and miss must keep that enum's order.
    if (row.m_eDef_Type >= 0 && row.m_eDef_Type < DefenceType::MAX)
      m_sounds[std::size_t(row.m_eDef_Type)] = {row.m_nNormalHit_SoundCID, row.m_nCriticalHit_SoundCID,
                                                row.m_nMissHit_SoundCID};
    else platform::trace("{} has a row for NIL or MAX, which is skipped", path);
  });
}

int kv_VhitSoundEffectTable::Find(int defence, int hitting) const {
  if (defence < 0 || defence >= DefenceType::MAX || hitting < 0 || hitting >= HittingType::MAX) return 0;
  return m_sounds[std::size_t(defence)][std::size_t(hitting)];
}
