/*
 * Reads and writes the equipment file in a binary and an XML form, and builds from it the tables
 * that dressing a character uses. Deserialize() reads into a temporary kv_EquipFile, passes each
 * part through add(), which requests its material set and settles duplicates, and takes over the
 * hide list as it stands. dispose() lets go of the sets before it empties the tables.
 */
#include "model/equip.h"

#include <pugixml.hpp>

#include "files/path_helper.h"
#include "resource/resource_factory.h"

namespace {
// A part counts 166 bytes here: three texts at 2 each and 20 times 8 for the colour. A field added
// to readBinary() changes this sum.
constexpr std::size_t PART_BYTES = 2 + 2 + 20 * 8 + 2, TEXT_BYTES = 2;
}

bool kv_EquipFile::readBinary(kv_ByteReader& in, std::uint32_t) {
  parts.resize(in.count(in.u32(), PART_BYTES));
  for (Part& part : parts) {
    // The binary form names no fields, so this order has to match writeBinary() exactly.
    part.slot = in.text();
    part.materialSet = in.text();
    part.color.DeserializeBinarys(in);
    part.swap = in.text();
  }
  hidden.resize(in.count(in.u32(), TEXT_BYTES));
  for (std::string& slot : hidden) slot = in.text();
  return true;
}

void kv_EquipFile::writeBinary(kv_ByteWriter& out) const {
  out.u32(std::uint32_t(parts.size()));
  for (const Part& part : parts) {
    out.text(part.slot);
    out.text(part.materialSet);
    part.color.SerializeBinarys(out);
    out.text(part.swap);
  }
  out.u32(std::uint32_t(hidden.size()));
  for (const std::string& slot : hidden) out.text(slot);
}

bool kv_EquipFile::readXml(const pugi::xml_node& body, std::uint32_t) {
  for (const pugi::xml_node element : body.child("equiplist").children("partsslot")) {
    Part& part = parts.emplace_back();
    // pugixml gives an empty text for a missing attribute, so a part without "swapdepth" reads as
    // one that swaps with nothing; writeXml() relies on this and leaves it out.
    part.slot = element.attribute("slotid").value();
    part.materialSet = element.attribute("matset").value();
    part.color.copyFromString(element.attribute("color").value());
    part.swap = element.attribute("swapdepth").value();
  }
  for (const pugi::xml_node element : body.child("hidelist").children("hidepart"))
    hidden.push_back(element.attribute("slotid").value());
  return true;
}

void kv_EquipFile::writeXml(pugi::xml_node body) const {
  pugi::xml_node list = body.append_child("equiplist");
  for (const Part& part : parts) {
    pugi::xml_node element = list.append_child("partsslot");
    element.append_attribute("slotid") = part.slot.c_str();
    element.append_attribute("matset") = part.materialSet.c_str();
    element.append_attribute("color") = part.color.toString().c_str();
    if (!part.swap.empty()) element.append_attribute("swapdepth") = part.swap.c_str();
  }
  if (hidden.empty()) return;
  pugi::xml_node hideList = body.append_child("hidelist");
  for (const std::string& slot : hidden) hideList.append_child("hidepart").append_attribute("slotid") = slot.c_str();
}

void kv_Resource_CoreEquip::dispose() {
  for (auto& [slot, part] : m_parts)
    if (part.set) part.set->dispose();
  m_parts.clear();
  m_swaps.clear();
  m_hidden.clear();
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreEquip::Deserialize(const kv_Content& content) {
  kv_EquipFile file;
  // A failed read returns before any table is touched.
  if (file.read(content) < 0) return false;
  for (const kv_EquipFile::Part& part : file.parts) add(part);
  m_hidden = std::move(file.hidden);
  OnDecorded(0);
  return true;
}

// Of two records for one part the first that has pictures counts.
void kv_Resource_CoreEquip::add(const kv_EquipFile::Part& part) {
  Part& known = m_parts[qd_PathHelper::ToLower(part.slot)];
  // Set and colour are replaced together, so a part never gets the pictures of one record with the
  // colour of another.
  if (!known.set)
    known = {kv_ResourceFactory::Create<kv_Resource_MaterialSet>(part.materialSet, kv_ResourceType::MATERIALSET,
                                                                 {.dontDestoryForce = LinkedDontDestoryForce()}),
             part.color};
  // A pair may be told from both sides: once "body" is stored with "arm", the record of "arm" that
  // names "body" adds nothing. A second target for the same slot is ignored as well, since
  // emplace() keeps the first.
  if (!part.swap.empty() && !m_swaps.contains(part.swap)) m_swaps.emplace(part.slot, part.swap);
}
