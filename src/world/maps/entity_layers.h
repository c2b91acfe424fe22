#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "base/maths/geometry.h"
#include "world/maps/map_entity_info.h"
#include "world/maps/serializer_file.h"

// What stands on a map, in 14 layers: the entity-layer file ("METI"). A plain record, for the servers and the tools as
// well. The order within a layer has meaning: destination indices and portal links count it.
//
// Layer 0 holds the destinations, layer 1 the common things, any other those of the mission difficulty of that value.
// Easy is 1 and has no layer of its own: whoever walks "layer 1 and the mission's layer" walks it once, or all stands
// twice.

struct kv_MapEntityLayer {
  void Clear() { m_list.clear(); }

  std::uint32_t m_eMissionDifficultyType = 0;
  bool m_visible = true;
  std::vector<std::unique_ptr<kv_MapEntityInfo>> m_list;  // none is null
};

class kv_MapEntityLayerPack final : public kv_ISerializerFile {
 public:
  enum : std::uint32_t { DESTINATIONS, COMMON, LAYER_COUNT = 14 };

  kv_MapEntityLayerPack() { Create(); }
  void Create();  // new, empty layers
  void Clear();

  // Layers and entries of XML that cannot be known are left out and reported.
  bool Deserialize(const kv_Content& content, std::string path);
  const std::string& Path() const { return m_path; }

  const std::array<kv_MapEntityLayer, LAYER_COUNT>& Layers() const { return m_layers; }
  static constexpr std::uint32_t Length() { return LAYER_COUNT; }
  kv_MapEntityLayer* Get(std::uint32_t index) { return index < LAYER_COUNT ? &m_layers[index] : nullptr; }
  const kv_MapEntityLayer* Get(std::uint32_t index) const { return index < LAYER_COUNT ? &m_layers[index] : nullptr; }
  const kv_MapEntityInfo* FindDestination(std::uint32_t index) const;
  std::optional<kv_Vector3D> FindDestinationPosition(std::uint32_t index, bool random) const;  // within its radius

  bool DeserializeBinarys(kv_ByteReader& in) override;
  bool DeserializeXMLs(const pugi::xml_node& root) override;
  bool SerializeBinarys(kv_ByteWriter& out) const override;
  bool SerializeXMLs(pugi::xml_node root) const override;

 private:
  std::string m_path;
  std::array<kv_MapEntityLayer, LAYER_COUNT> m_layers;
};
