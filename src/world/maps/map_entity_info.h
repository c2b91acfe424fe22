#pragma once

#include <memory>
#include <optional>
#include <string>

#include "data/enums/character_types.h"
#include "render/color_matrix.h"

class kv_CoreEntity;
namespace pugi {
class xml_node;
}

// An entity whose entry has a radius of its own.
class kv_IHasRadius {
 public:
  virtual int nRadius() const = 0;

 protected:
  ~kv_IHasRadius() = default;
};

// One thing that stands on a map: an entry of its entity layers. Writers refuse what their form cannot hold.
struct kv_MapEntityInfo {
  static constexpr int DEFAULT_RADIUS = 32;

  // An entry of the class that belongs to the type; null for a type that cannot stand in a layer.
  static std::unique_ptr<kv_MapEntityInfo> make(int entityType, int cid);

  kv_MapEntityInfo(int entityType, int cid) : m_eEntityType(entityType), m_CId(cid) {}
  kv_MapEntityInfo(const kv_MapEntityInfo&) = default;
  kv_MapEntityInfo& operator=(const kv_MapEntityInfo&) = default;
  virtual ~kv_MapEntityInfo() = default;

  std::unique_ptr<kv_MapEntityInfo> clone() const;
  virtual void copyFrom(const kv_MapEntityInfo& other) { *this = other; }
  virtual void UpdateFrom(const kv_CoreEntity& entity);  // so that the entry would make it as it is now

  virtual bool DeserializeBinarys(kv_ByteReader& in);
  virtual bool DeserializeXMLs(const pugi::xml_node& element);  // false for a name that its table lacks
  virtual bool SerializeBinarys(kv_ByteWriter& out) const;
  virtual bool SerializeXMLs(pugi::xml_node element) const;

  int m_eEntityType;
  int m_CId;  // in the table of its kind; a plain number for destinations, effects and sounds
  int m_PosX = 0, m_PosY = 0;
  double m_Scale = 1;
  int m_DepthPriority = 0;
  int m_nRadius = DEFAULT_RADIUS;
  int m_hFlip = 0;  // 1: mirrored
  kv_ColorMatrix m_Color;
};

struct kv_MapDecoInfo final : kv_MapEntityInfo {
  explicit kv_MapDecoInfo(int cid = 0) : kv_MapEntityInfo(EntityType::PROP, cid) {}
};

struct kv_MapSoundInfo final : kv_MapEntityInfo {
  explicit kv_MapSoundInfo(int cid = 0) : kv_MapEntityInfo(EntityType::SOUND, cid) {}
};

struct kv_MapSpawnInfo final : kv_MapEntityInfo {
  explicit kv_MapSpawnInfo(int cid = 0) : kv_MapEntityInfo(EntityType::SPAWN, cid) {}

  void copyFrom(const kv_MapEntityInfo& other) override;
  void UpdateFrom(const kv_CoreEntity& spawner) override;

  bool DeserializeBinarys(kv_ByteReader& in) override;
  bool DeserializeXMLs(const pugi::xml_node& element) override;  // without "Spawn_CycleMs" it reads none of the five
  bool SerializeBinarys(kv_ByteWriter& out) const override;
  bool SerializeXMLs(pugi::xml_node element) const override;  // -1 for what the table says as well

  int m_iRallyPoint = -1;
  // -1: as in the monster-spawn table.
  int m_nSpawn_CycleMs = -1, m_nSpawn_LimitPopulation = -1, m_nSpawn_Generate_Rate = -1, m_nSpawn_Generate_Lv = -1;
  int m_eSpawn_Generate_Alliance = -1;
};

// The content id of an entry as XML writes it: a name of its key table, or a number.
namespace qd_EntityHelper {
std::optional<std::string> ConvMapCid2Str(int entityType, int cid);
int ConvMapStr2Cid(int entityType, std::string_view text);  // -1 for a name that the table lacks
}  // namespace qd_EntityHelper
