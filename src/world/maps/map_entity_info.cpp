/*
 * Carries one entry of a map's entity layers between a live entity, a binary stream and an XML
 * element. The entity type decides both the class that make builds and how a content id is spelled
 * in XML: as a name from a key table or as a plain number. Spawn entries put their own fields
 * behind the common ones in every form. The binary reader and writer must keep the same field
 * order, since the stream carries no field names. In spawn entries -1 stands for a value left to
 * the monster-spawn table.
 */
#include "world/maps/map_entity_info.h"

#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "files/xml_names.h"
#include "world/entities/core_entity.h"
#include "world/entities/stats.h"
#include "world/maps/serializer_file.h"

namespace {

// Null for the types whose content id has no name.
const kv_Names* namesOf(int entityType) {
  switch (entityType) {
    case EntityType::NPC:
      return &NPCCID::names();
    case EntityType::PROP:
      return &PropCID::names();
    case EntityType::SPAWN:
      return &MonsterSpawnCID::names();
    case EntityType::PORTAL:
      return &PortalCID::names();
    case EntityType::BUILDINGLEVEL_PROP:
      return &BuildingLevelCID::names();
    default:
      return nullptr;
  }
}

// These types have no key table, so XML carries their id as decimal text.
bool isNumbered(int entityType) {
  return entityType == EntityType::DESTINATION || entityType == EntityType::EFFECT || entityType == EntityType::SOUND;
}

// Replaces NaN and the infinities by 1; zero and negative scales pass through.
double usableScale(double scale) { return std::isfinite(scale) ? scale : 1; }

}  // namespace

// An id without a name gives nullopt, which makes SerializeXMLs refuse the entry instead of
// writing an id that could not be read back.
std::optional<std::string> qd_EntityHelper::ConvMapCid2Str(int entityType, int cid) {
  if (isNumbered(entityType)) return std::to_string(cid);
  const kv_Names* names = namesOf(entityType);
  if (!names || names->name(cid).empty()) return std::nullopt;
  return std::string(names->name(cid));
}

int qd_EntityHelper::ConvMapStr2Cid(int entityType, std::string_view text) {
  if (isNumbered(entityType)) return kv_ToInt(kv_TextNumber(text));
  const kv_Names* names = namesOf(entityType);
  // "None" means id 0, and so does any text for a type without a table. Only a name that an
  // existing table lacks gives -1.
  return names && text != "None" ? names->value(text, -1) : 0;
}

std::unique_ptr<kv_MapEntityInfo> kv_MapEntityInfo::make(int entityType, int cid) {
  if (entityType == EntityType::PROP) return std::make_unique<kv_MapDecoInfo>(cid);
  if (entityType == EntityType::SPAWN) return std::make_unique<kv_MapSpawnInfo>(cid);
  if (entityType == EntityType::SOUND) return std::make_unique<kv_MapSoundInfo>(cid);
  // Sounds are numbered too, so their own class has to be chosen before this point; what arrives
  // here needs no class of its own.
  if (!namesOf(entityType) && !isNumbered(entityType)) return nullptr;
  return std::make_unique<kv_MapEntityInfo>(entityType, cid);
}

// Goes by the class of the object and not by m_eEntityType, which is a plain field that the
// readers overwrite. A new derived class needs a line here, or its copy is cut down to the base.
std::unique_ptr<kv_MapEntityInfo> kv_MapEntityInfo::clone() const {
  if (auto* deco = dynamic_cast<const kv_MapDecoInfo*>(this)) return std::make_unique<kv_MapDecoInfo>(*deco);
  if (auto* spawn = dynamic_cast<const kv_MapSpawnInfo*>(this)) return std::make_unique<kv_MapSpawnInfo>(*spawn);
  if (auto* sound = dynamic_cast<const kv_MapSoundInfo*>(this)) return std::make_unique<kv_MapSoundInfo>(*sound);
  return std::make_unique<kv_MapEntityInfo>(*this);
}

void kv_MapEntityInfo::UpdateFrom(const kv_CoreEntity& entity) {
  const auto* withRadius = dynamic_cast<const kv_IHasRadius*>(&entity);
  m_eEntityType = entity.EType();
  m_CId = entity.CID();
  m_PosX = kv_ToInt(entity.CurPos().x);
  m_PosY = kv_ToInt(entity.CurPos().y);
  // The size comes from y because x also carries the mirroring: a local scale of (-1.5, 1.5)
  // becomes m_Scale 1.5 and m_hFlip 1.
  m_Scale = entity.LocalScale().y;
  m_DepthPriority = entity.DepthPriority();
  m_nRadius = withRadius ? withRadius->nRadius() : DEFAULT_RADIUS;
  m_hFlip = entity.LocalScale().x < 0;
  m_Color = entity.LocalColor();
}

bool kv_MapEntityInfo::DeserializeBinarys(kv_ByteReader& in) {
  m_eEntityType = in.i16();
  m_CId = in.i32();
  m_PosX = in.i32();
  m_PosY = in.i32();
  // A scale of 0 is kept here, while the XML reader turns it into 1.
  m_Scale = usableScale(in.f32());
  m_Color.DeserializeBinarys(in);
  m_DepthPriority = in.i32();
  m_nRadius = in.i16();
  m_hFlip = in.i16();
  return in.ok();
}

bool kv_MapEntityInfo::SerializeBinarys(kv_ByteWriter& out) const {
  // Checked before the first byte goes out, so a refusal here writes nothing. The negated
  // comparison also catches NaN, and the limit keeps the later cast to float in range. A radius of
  // 40000 is refused, as 16 bits with a sign end at 32767.
  if (!kv_FitInt16(m_eEntityType, m_nRadius, m_hFlip) || !(std::abs(m_Scale) <= std::numeric_limits<float>::max()))
    return false;
  out.i16(std::int16_t(m_eEntityType));
  out.i32(m_CId);
  out.i32(m_PosX);
  out.i32(m_PosY);
  out.f32(float(m_Scale));
  m_Color.SerializeBinarys(out);
  out.i32(m_DepthPriority);
  out.i16(std::int16_t(m_nRadius));
  out.i16(std::int16_t(m_hFlip));
  return true;
}

bool kv_MapEntityInfo::DeserializeXMLs(const pugi::xml_node& element) {
  // The type must be known first, because it selects the table in which the id is looked up.
  m_eEntityType = EntityType::names().value(kv_XmlText(element, "EntityType"), EntityType::None);
  m_CId = qd_EntityHelper::ConvMapStr2Cid(m_eEntityType, kv_XmlText(element, "CId"));
  // Also refuses a negative number for a numbered type. Type and id have been overwritten by now,
  // so a refused entry is no longer what it was before.
  if (m_CId < 0) return false;
  m_PosX = kv_XmlInt(element, "px");
  m_PosY = kv_XmlInt(element, "py");
  const double scale = kv_TextNumber(kv_XmlText(element, "scale"));
  m_Scale = scale == 0 ? 1 : usableScale(scale);
  // Starts from the neutral matrix so that the result does not depend on the colour the entry had
  // before.
  m_Color.Identity();
  m_Color.copyFromString(kv_XmlText(element, "color"));
  m_DepthPriority = kv_XmlInt(element, "depth");
  m_nRadius = kv_XmlInt(element, "radius");
  m_hFlip = kv_XmlInt(element, "hflip");
  return true;
}

bool kv_MapEntityInfo::SerializeXMLs(pugi::xml_node element) const {
  const auto cid = qd_EntityHelper::ConvMapCid2Str(m_eEntityType, m_CId);
  // Refuses what DeserializeXMLs would reject or change: a negative id fails there, and a scale of
  // 0 or one that is not finite would come back as 1. Nothing has been appended yet at this point.
  if (!cid || m_CId < 0 || m_Scale == 0 || !std::isfinite(m_Scale)) return false;
  element.append_attribute("EntityType") = std::string(EntityType::names().name(m_eEntityType)).c_str();
  element.append_attribute("CId") = cid->c_str();
  element.append_attribute("px") = m_PosX;
  element.append_attribute("py") = m_PosY;
  element.append_attribute("scale") = kv_NumberText(m_Scale).c_str();
  element.append_attribute("color") = m_Color.toString().c_str();
  element.append_attribute("depth") = m_DepthPriority;
  element.append_attribute("radius") = m_nRadius;
  element.append_attribute("hflip") = m_hFlip;
  return true;
}

void kv_MapSpawnInfo::copyFrom(const kv_MapEntityInfo& other) {
  // Another kind of entry has only the common fields to give; the spawn fields then keep their
  // values.
  if (const auto* spawn = dynamic_cast<const kv_MapSpawnInfo*>(&other)) *this = *spawn;
  else kv_MapEntityInfo::copyFrom(other);
}

void kv_MapSpawnInfo::UpdateFrom(const kv_CoreEntity& spawner) {
  // Takes the spawner's current numbers, so a -1 gives way to the value in force. SerializeXMLs
  // turns those that equal the table back into -1.
  const auto stat = [&](int slot) { return kv_ToInt(spawner.Stats().Get(slot)); };
  m_iRallyPoint = stat(kv_EStatsSpawner::RALLY_POINT);
  m_nSpawn_CycleMs = stat(kv_EStatsSpawner::SPAWN_CYCLE_MS);
  m_nSpawn_LimitPopulation = stat(kv_EStatsSpawner::SPAWN_LIMIT_POPULATION);
  m_nSpawn_Generate_Rate = stat(kv_EStatsSpawner::SPAWN_GEN_RATE);
  m_nSpawn_Generate_Lv = stat(kv_EStatsSpawner::SPAWN_GEN_LV);
  m_eSpawn_Generate_Alliance = spawner.Alliance();
  kv_MapEntityInfo::UpdateFrom(spawner);
}

bool kv_MapSpawnInfo::DeserializeBinarys(kv_ByteReader& in) {
  // The result can be dropped, because in.ok() is asked again after the last field.
  kv_MapEntityInfo::DeserializeBinarys(in);
  m_iRallyPoint = in.i16();
  // Passes over the flag that the writer puts here; without this step all later fields would be
  // read from the wrong place.
  in.skip(1);
  m_nSpawn_CycleMs = in.i32();
  m_nSpawn_LimitPopulation = in.i16();
  m_nSpawn_Generate_Rate = in.i16();
  m_nSpawn_Generate_Lv = in.i16();
  m_eSpawn_Generate_Alliance = in.i16();
  return in.ok();
}

bool kv_MapSpawnInfo::SerializeBinarys(kv_ByteWriter& out) const {
  // The base part is written before the spawn fields are checked, so a refusal can leave bytes
  // behind in the writer. The cycle is not checked because it has 32 bits: 60000 ms would not fit
  // into 16.
  if (!kv_MapEntityInfo::SerializeBinarys(out) ||
      !kv_FitInt16(m_iRallyPoint, m_nSpawn_LimitPopulation, m_nSpawn_Generate_Rate, m_nSpawn_Generate_Lv,
                   m_eSpawn_Generate_Alliance))
    return false;
  out.i16(std::int16_t(m_iRallyPoint));
  out.flag(false);
  out.i32(m_nSpawn_CycleMs);
  out.i16(std::int16_t(m_nSpawn_LimitPopulation));
  out.i16(std::int16_t(m_nSpawn_Generate_Rate));
  out.i16(std::int16_t(m_nSpawn_Generate_Lv));
  out.i16(std::int16_t(m_eSpawn_Generate_Alliance));
  return true;
}

// Resets the entry first, so that attributes which are absent leave the defaults and not values
// from an earlier read.
bool kv_MapSpawnInfo::DeserializeXMLs(const pugi::xml_node& element) {
  *this = kv_MapSpawnInfo();
  if (!kv_MapEntityInfo::DeserializeXMLs(element)) return false;
  if (!kv_XmlText(element, "iRallyPoint").empty()) m_iRallyPoint = kv_XmlInt(element, "iRallyPoint");
  // This attribute stands for the whole group: without it the others are ignored even if present,
  // and all five stay -1.
  if (kv_XmlText(element, "Spawn_CycleMs").empty()) return true;
  m_nSpawn_CycleMs = kv_XmlInt(element, "Spawn_CycleMs");
  m_nSpawn_LimitPopulation = kv_XmlInt(element, "Spawn_LimitPopulation");
  m_nSpawn_Generate_Rate = kv_XmlInt(element, "Spawn_Generate_Rate");
  m_nSpawn_Generate_Lv = kv_XmlInt(element, "Spawn_Generate_Lv");
  const std::string_view alliance = kv_XmlText(element, "Spawn_Generate_Alliance");
  // An unknown name becomes None, which is a value of its own and does not fall back to the table
  // as -1 does.
  m_eSpawn_Generate_Alliance = alliance == "NIL" ? -1 : AllianceType::names().value(alliance, AllianceType::None);
  return true;
}

bool kv_MapSpawnInfo::SerializeXMLs(pugi::xml_node element) const {
  const kv_MonsterSpawnInfoType* row = kv_DataFactory::MonsterSpawn().Get(m_CId);
  // Yields -1 for a value that equals the table's, so the entry follows later changes of the
  // table. With 5000 in the table, 5000 is written as -1 and 6000 as 6000. Without a row the value
  // is written as it is.
  const auto own = [row](int value, auto column) { return row && int(row->*column) == value ? -1 : value; };
  using Row = kv_MonsterSpawnInfoType;
  const int alliance = own(m_eSpawn_Generate_Alliance, &Row::m_eSpawn_Generate_Alliance);
  const std::string allianceName(alliance == -1 ? "NIL" : AllianceType::names().name(alliance));
  // The name is tested first, so an alliance that has none is refused before the base appends its
  // attributes.
  if (allianceName.empty() || !kv_MapEntityInfo::SerializeXMLs(element)) return false;
  element.append_attribute("iRallyPoint") = m_iRallyPoint;
  element.append_attribute("Spawn_CycleMs") = own(m_nSpawn_CycleMs, &Row::m_nSpawn_CycleMs);
  element.append_attribute("Spawn_LimitPopulation") = own(m_nSpawn_LimitPopulation, &Row::m_nSpawn_LimitPopulation);
  element.append_attribute("Spawn_Generate_Rate") = own(m_nSpawn_Generate_Rate, &Row::m_nSpawn_Generate_Rate);
  element.append_attribute("Spawn_Generate_Lv") = own(m_nSpawn_Generate_Lv, &Row::m_nSpawn_Generate_Lv);
  element.append_attribute("Spawn_Generate_Alliance") = allianceName.c_str();
  return true;
}
