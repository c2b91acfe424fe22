/*
 * Reads and writes the record of a map file in its binary and XML forms, and can fetch the size
 * alone from either. Overloaded helpers handle the size and the ground for each form, and the
 * methods of kv_MapFile add the companion paths. Both readers fill a local record and move it into
 * place at the end, so a failure leaves the old one untouched. Both writers check what their form
 * can hold before they write anything.
 */
#include "world/maps/map_file.h"

#include <pugixml.hpp>

#include "base/maths/numbers.h"
#include "files/content.h"
#include "files/engine_file.h"
#include "files/xml_names.h"

namespace {

// Bits of the one byte that a tile takes in the binary form: 3 mirrors it both ways.
enum : std::uint8_t { FLIP_H = 1, FLIP_V = 2 };
// A layer has at least its type and its tile count, two bytes each, with the resource text between
// them.
constexpr std::size_t SMALLEST_LAYER = 6, LONGEST_PATH = 0xFFFF;

kv_MapSize readSize(kv_ByteReader& in) {
  std::uint32_t version = 0;
  kv_ReadHeader(kv_EngineFormats::KMAP, in, version);
  // Braces evaluate from left to right, so the width is read before the height; arguments in
  // parentheses would not promise that order.
  return {in.u32(), in.u32()};
}

kv_MapSize readSize(const pugi::xml_node& root) {
  const auto side = [&](std::string_view name) {
    const double pixels = kv_TextNumber(kv_XmlText(root, name));
    // NaN fails both comparisons too. The 0 makes the size invalid, so 65537 is refused later and
    // not cut to the limit.
    return pixels >= 0 && pixels <= kv_MapSize::LARGEST_SIDE ? kv_ToUint(pixels) : 0;
  };
  return {side("width"), side("height")};
}

kv_TileLayerRecord readGround(kv_ByteReader& in) {
  kv_TileLayerRecord ground{std::string(in.text()), {}};
  // A negative count is taken as 0. Each tile needs one byte, which lets the reader check the
  // count against its data before memory is reserved.
  ground.tiles.resize(in.count(std::max<std::int16_t>(in.i16(), 0), 1));
  for (kv_OneTileInfo& tile : ground.tiles) {
    const std::uint8_t flips = in.u8();
    tile = {bool(flips & FLIP_H), bool(flips & FLIP_V)};
  }
  return ground;
}

kv_TileLayerRecord readGround(const pugi::xml_node& layer) {
  const auto isSet = [](std::string_view flag) { return flag == "true" || flag == "1"; };
  // The empty braces replace the four default tiles; otherwise the tiles read below would be
  // appended behind them.
  kv_TileLayerRecord ground{std::string(kv_XmlText(layer, "resource")), {}};
  // Skips comments and text between the elements; the name of an element is not checked.
  for (const pugi::xml_node tile : layer)
    if (tile.type() == pugi::node_element)
      ground.tiles.push_back({isSet(kv_XmlText(tile, "flipH")), isSet(kv_XmlText(tile, "flipV"))});
  return ground;
}

void writeGround(const kv_TileLayerRecord& ground, kv_ByteWriter& out) {
  out.i16(kv_MapLayerType::ONETILE);
  out.text(ground.resource);
  // The cast relies on SerializeBinarys having checked the count beforehand.
  out.i16(std::int16_t(ground.tiles.size()));
  for (const kv_OneTileInfo& tile : ground.tiles) out.u8((tile.m_flipH ? FLIP_H : 0) | (tile.m_flipV ? FLIP_V : 0));
}

void writeGround(const kv_TileLayerRecord& ground, pugi::xml_node layer) {
  layer.append_attribute("type") = "ONETILE";
  layer.append_attribute("resource") = ground.resource.c_str();
  for (const kv_OneTileInfo& tile : ground.tiles) {
    pugi::xml_node element = layer.append_child("tile");
    element.append_attribute("flipH") = tile.m_flipH;
    element.append_attribute("flipV") = tile.m_flipV;
  }
}

}  // namespace

// Content with neither form leaves the size at 0 by 0, which isValid refuses.
std::optional<kv_MapSize> kv_MapSize::of(const kv_Content& mapFile) {
  kv_MapSize size;
  if (mapFile.xml) {
    size = readSize(mapFile.xml->document_element());
  } else if (mapFile.bytes) {
    kv_ByteReader in(*mapFile.bytes);
    size = readSize(in);
  }
  return size.isValid() ? std::optional(size) : std::nullopt;
}

bool kv_MapFile::DeserializeBinarys(kv_ByteReader& in) {
  kv_MapFile file;
  file.size = readSize(in);
  // If there are several layers, the last one becomes the ground; with none, the default ground
  // stays. The check of in.ok() ends the loop at the first failed read.
  for (std::size_t layers = in.count(in.u32(), SMALLEST_LAYER); layers > 0 && in.ok(); --layers) {
    if (in.i16() != kv_MapLayerType::ONETILE) return false;  // records have no length: nothing behind it can be found
    file.ground = readGround(in);
  }
  for (std::string* path : {&file.entityLayerPath, &file.collisionPath, &file.environmentPath}) *path = in.text();
  if (!in.ok() || !file.size.isValid()) return false;
  *this = std::move(file);
  return true;
}

bool kv_MapFile::DeserializeXMLs(const pugi::xml_node& root) {
  kv_MapFile file;
  file.size = readSize(root);
  if (!file.size.isValid()) return false;
  // Layers of other types are skipped here, unlike in the binary form, because an XML element
  // shows where it ends.
  for (const pugi::xml_node layer : kv_XmlChild(root, "layers"))
    if (kv_MapLayerType::names().value(kv_XmlText(layer, "type")) == kv_MapLayerType::ONETILE)
      file.ground = readGround(layer);
  file.entityLayerPath = kv_XmlText(kv_XmlChild(root, "entitylayer"), "path");
  file.collisionPath = kv_XmlText(kv_XmlChild(root, "collision"), "path");
  file.environmentPath = kv_XmlText(kv_XmlChild(root, "envProp"), "path");
  *this = std::move(file);
  return true;
}

bool kv_MapFile::SerializeBinarys(kv_ByteWriter& out) const {
  const std::size_t longest =
      std::max({ground.resource.size(), entityLayerPath.size(), collisionPath.size(), environmentPath.size()});
  if (!size.isValid() || !kv_FitInt16(ground.tiles.size()) || longest > LONGEST_PATH) return false;
  kv_WriteHeader(kv_EngineFormats::KMAP, out);
  out.u32(size.width);
  out.u32(size.height);
  // The number of layers: the ground is written even if it has no texture.
  out.u32(1);
  writeGround(ground, out);
  for (const std::string* path : {&entityLayerPath, &collisionPath, &environmentPath}) out.text(*path);
  return true;
}

bool kv_MapFile::SerializeXMLs(pugi::xml_node root) const {
  // Only the size is checked, as XML sets no 16-bit limit on paths or on the number of tiles.
  if (!size.isValid()) return false;
  root.append_attribute("version") = std::string(kv_EngineFormats::KMAP.version).c_str();
  root.append_attribute("width") = size.width;
  root.append_attribute("height") = size.height;
  writeGround(ground, root.append_child("layers").append_child("layer"));
  root.append_child("entitylayer").append_attribute("path") = entityLayerPath.c_str();
  root.append_child("collision").append_attribute("path") = collisionPath.c_str();
  root.append_child("envProp").append_attribute("path") = environmentPath.c_str();
  return true;
}
