#pragma once

#include <cstdint>
#include <vector>

#include "data/enums/enumeration.h"
#include "world/maps/serializer_file.h"

// What a map file ("KMAP") holds: the size, the ground and the keys of three companion files. A plain record, for the
// servers and the tools as well; kv_World is built on it.

KV_ENUM(kv_MapLayerType, ONETILE, FOREGROUND);

struct kv_OneTileInfo {
  bool m_flipH = false, m_flipV = false;
  bool operator==(const kv_OneTileInfo&) const = default;
};

// The ground: one texture, drawn at double size and repeated over the map.
struct kv_TileLayerRecord {
  std::string resource;                  // "" for none
  std::vector<kv_OneTileInfo> tiles{4};  // row by row from the bottom; a tile without an entry is drawn plain
  bool operator==(const kv_TileLayerRecord&) const = default;
};

struct kv_MapSize {
  static constexpr std::uint32_t LARGEST_SIDE = 65536;

  std::uint32_t width = 0, height = 0;  // pixels
  bool operator==(const kv_MapSize&) const = default;
  bool isValid() const { return width >= 1 && width <= LARGEST_SIDE && height >= 1 && height <= LARGEST_SIDE; }

  static std::optional<kv_MapSize> of(const kv_Content& mapFile);  // reads no further
};

struct kv_MapFile final : kv_ISerializerFile {
  kv_MapSize size;
  kv_TileLayerRecord ground;
  std::string entityLayerPath, collisionPath;
  std::string environmentPath;  // "" for none

  bool DeserializeBinarys(kv_ByteReader& in) override;
  bool DeserializeXMLs(const pugi::xml_node& root) override;
  bool SerializeBinarys(kv_ByteWriter& out) const override;
  bool SerializeXMLs(pugi::xml_node root) const override;
};
