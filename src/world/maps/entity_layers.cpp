/*
 * Reads and writes the layers of entities on a map, as binary or as XML, and looks up destinations
 * in them. Both formats build each entry through kv_MapEntityInfo::make and let it read its own
 * fields. They differ in strictness: one bad entry makes the whole binary fail, while XML drops
 * it, reports it and keeps the rest.
 */
#include "world/maps/entity_layers.h"

#include <fmt/format.h>

#include <pugixml.hpp>

#include "base/debugger.h"
#include "base/maths/math_helper.h"
#include "base/maths/numbers.h"
#include "data/tables/world/mission_tables.h"
#include "files/engine_file.h"
#include "files/xml_names.h"

static_assert(int(MissionDifficultyType::MAX) == int(kv_MapEntityLayerPack::LAYER_COUNT), "XML names each layer");

namespace {

// Six bytes are a layer without entries: its slot, its difficulty and its count, of two bytes
// each.
constexpr std::size_t SMALLEST_LAYER = 6, SMALLEST_ENTRY = 192;

// Whether its type can stand in a layer, and it is a spawn entry exactly if that says so: callers go by the type.
bool isOfItsKind(const kv_MapEntityInfo& entry) {
  const auto made = kv_MapEntityInfo::make(entry.m_eEntityType, entry.m_CId);
  const bool isSpawn = dynamic_cast<const kv_MapSpawnInfo*>(&entry) != nullptr;
  return made && isSpawn == (entry.m_eEntityType == EntityType::SPAWN);
}

bool readLayer(kv_ByteReader& in, kv_MapEntityLayer& layer) {
  layer.Clear();
  // The sign survives the trip: -1 is held as 0xFFFFFFFF, and writeLayer turns it back into -1.
  layer.m_eMissionDifficultyType = std::uint32_t(in.i16());
  for (std::size_t count = kv_ReadCount16(in, SMALLEST_ENTRY); count > 0; --count) {
    const int type = in.i16();
    auto entry = kv_MapEntityInfo::make(type, in.i32());
    // No length stands before an entry, so after a failed one the start of the next is unknown and
    // reading has to stop. The kind is checked last, on the type that the entry holds after
    // reading its own bytes.
    if (!entry || !entry->DeserializeBinarys(in) || !isOfItsKind(*entry)) return false;
    layer.m_list.push_back(std::move(entry));
  }
  return in.ok();
}

bool writeLayer(const kv_MapEntityLayer& layer, kv_ByteWriter& out) {
  // Must come before the casts below: a count of 70000 would be written as 4464, and the reader
  // would lose its place.
  if (!kv_FitInt16(std::int32_t(layer.m_eMissionDifficultyType), layer.m_list.size())) return false;
  out.i16(std::int16_t(layer.m_eMissionDifficultyType));
  out.i16(std::int16_t(layer.m_list.size()));
  for (const auto& entry : layer.m_list) {
    out.i16(std::int16_t(entry->m_eEntityType));
    out.i32(entry->m_CId);
    // By now part of the layer is in the writer, so after false the caller must not use its bytes.
    if (!isOfItsKind(*entry) || !entry->SerializeBinarys(out)) return false;
  }
  return true;
}

// Adds what it drops to `leftOut`.
void readLayer(const pugi::xml_node& element, kv_MapEntityLayer& layer, std::vector<std::string>& leftOut) {
  // A second element for the same layer therefore replaces the entries of the first.
  layer.Clear();
  for (const pugi::xml_node child : element) {
    // Text between the elements is also a child node.
    if (child.type() != pugi::node_element) continue;
    const std::string_view type = kv_XmlText(child, "EntityType");
    // The row id is not known yet, so 0 stands in until DeserializeXMLs reads the fields. A
    // dropped entry leaves no gap: whatever follows moves down by one index.
    auto entry = kv_MapEntityInfo::make(EntityType::names().value(type), 0);
    if (entry && entry->DeserializeXMLs(child)) layer.m_list.push_back(std::move(entry));
    else leftOut.push_back(fmt::format("{} \"{}\"", type, kv_XmlText(child, "CId")));
  }
}

}  // namespace

void kv_MapEntityLayerPack::Create() {
  // Replaces each layer whole, so it is also visible again and its difficulty is its slot; Clear()
  // empties the lists and leaves both of these alone.
  for (std::uint32_t slot = 0; slot < LAYER_COUNT; ++slot) m_layers[slot] = {.m_eMissionDifficultyType = slot};
}

void kv_MapEntityLayerPack::Clear() {
  for (kv_MapEntityLayer& layer : m_layers) layer.Clear();
}

bool kv_MapEntityLayerPack::Deserialize(const kv_Content& content, std::string path) {
  // Set before reading, since the report about dropped XML names this path.
  m_path = std::move(path);
  return read(content);
}

const kv_MapEntityInfo* kv_MapEntityLayerPack::FindDestination(std::uint32_t index) const {
  const auto& destinations = m_layers[DESTINATIONS].m_list;
  return index < destinations.size() ? destinations[index].get() : nullptr;
}

std::optional<kv_Vector3D> kv_MapEntityLayerPack::FindDestinationPosition(std::uint32_t index, bool random) const {
  const kv_MapEntityInfo* destination = FindDestination(index);
  if (!destination) return std::nullopt;
  const double radius = destination->m_nRadius;
  const auto near = [&](double centre) {
    // Each axis is drawn by itself, so the points fill a square around the centre: a radius of 50
    // around x 100 gives 50 to 150, whatever y becomes.
    return random ? kv_Round(centre + qd_MathHelper::RandomRangeNumber(-radius, radius)) : centre;
  };
  return kv_Vector3D{near(destination->m_PosX), near(destination->m_PosY)};
}

bool kv_MapEntityLayerPack::DeserializeBinarys(kv_ByteReader& in) {
  std::uint32_t version = 0;
  kv_ReadHeader(kv_EngineFormats::METI, in, version);
  // Everything is read into a new pack, so a failure leaves the present layers untouched, and
  // layers that the file does not name end up empty.
  kv_MapEntityLayerPack pack;
  for (std::size_t count = kv_ReadCount16(in, SMALLEST_LAYER); count > 0; --count) {
    // A slot of 14 or more has no layer and fails the file.
    kv_MapEntityLayer* layer = pack.Get(in.u16());
    if (!layer || !readLayer(in, *layer)) return false;
  }
  if (!in.ok()) return false;
  // Only the layers are taken over; the path of the new pack is empty.
  m_layers = std::move(pack.m_layers);
  return true;
}

bool kv_MapEntityLayerPack::DeserializeXMLs(const pugi::xml_node& root) {
  // Unlike the binary reader, this one empties the pack at once and fills it in place.
  Create();
  std::vector<std::string> leftOut;
  for (const pugi::xml_node element : root) {
    if (kv_LocalName(element.name()) != "Layer") continue;
    const std::string_view name = kv_XmlText(element, "type");
    const int slot = name.empty() ? int(COMMON) : MissionDifficultyType::names().value(name);
    // A negative slot becomes a huge unsigned number here, for which Get() returns null, so that
    // layer is reported as well.
    if (kv_MapEntityLayer* layer = Get(std::uint32_t(slot))) readLayer(element, *layer, leftOut);
    else leftOut.push_back(fmt::format("Layer \"{}\"", name));
  }
  if (!leftOut.empty())
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource,
                            fmt::format("{}: unknown and left out: {}", m_path, fmt::join(leftOut, ", ")));
  return true;
}

bool kv_MapEntityLayerPack::SerializeBinarys(kv_ByteWriter& out) const {
  kv_WriteHeader(kv_EngineFormats::METI, out);
  // All 14 layers are written, also empty ones, which take 6 bytes each.
  out.i16(LAYER_COUNT);
  for (std::uint32_t slot = 0; slot < LAYER_COUNT; ++slot) {
    out.i16(std::int16_t(slot));
    if (!writeLayer(m_layers[slot], out)) return false;
  }
  return true;
}

bool kv_MapEntityLayerPack::SerializeXMLs(pugi::xml_node root) const {
  for (std::uint32_t slot = 0; slot < LAYER_COUNT; ++slot) {
    pugi::xml_node layer = root.append_child("Layer");
    // The name comes from the slot; the layer's own difficulty field is not written to XML. The
    // string ends the text with a null, which c_str() needs, and lives until the attribute has
    // copied it.
    layer.append_attribute("type") = std::string(MissionDifficultyType::names().name(int(slot))).c_str();
    for (const auto& entry : m_layers[slot].m_list)
      if (!entry->SerializeXMLs(layer.append_child("SpawnEntity"))) return false;
  }
  return true;
}
