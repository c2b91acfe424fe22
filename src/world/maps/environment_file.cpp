/*
 * Reads the mood of a map from the attributes of one XML element and writes it back as a small
 * document. Values equal to their defaults are not written, and reading starts from the defaults,
 * so a missing attribute and a default one mean the same.
 */
#include "world/maps/environment_file.h"

#include <pugixml.hpp>

#include "base/maths/numbers.h"
#include "data/records/content_id.h"
#include "files/engine_file.h"
#include "files/xml_names.h"
#include "world/maps/map_entity_info.h"

namespace {

std::optional<double> readZoom(const pugi::xml_node& element, std::string_view name) {
  // Missing text, zero, negative numbers, infinity and not-a-number all give no zoom; not-a-number
  // already fails the first comparison.
  const double zoom = kv_TextNumber(kv_XmlText(element, name));
  return zoom > 0 && std::isfinite(zoom) ? std::optional(zoom) : std::nullopt;
}

int targetCid(int entityType, std::string_view text) {
  // Numbers go first, so a row id works for every type; only other text is looked up as a name. A
  // negative result means unknown, and the caller refuses it.
  if (const double number = kv_TextNumber(text); !std::isnan(number)) return kv_ToInt(number);
  if (entityType == EntityType::MONSTER) return MonsterCID::names().value(text, -1);
  const int cid = qd_EntityHelper::ConvMapStr2Cid(entityType, text);
  return cid > 0 ? cid : -1;
}

}  // namespace

bool kv_EnvironmentFile::DeserializeXMLs(const pugi::xml_node& element) {
  *this = {};
  // A bad zoom is simply left out; unlike a bad targetZoom it does not make the reading fail.
  zoom = readZoom(element, "zoom");
  ambientMask = std::uint32_t(kv_XmlInt(element, "ambientMask"));
  ambientColor.copyFromString(kv_XmlText(element, "ambientColor"));
  foreground = kv_XmlText(element, "foreground");
  foreground2 = kv_XmlText(element, "foreground2");
  music = std::uint32_t(kv_XmlInt(element, "music"));
  ambience = std::uint32_t(kv_XmlInt(element, "ambience"));
  baseAmbience = std::uint32_t(kv_XmlInt(element, "baseAmbience"));

  const std::string_view typeName = kv_XmlText(element, "targetType");
  if (typeName.empty()) return true;
  const int type = EntityType::names().value(typeName);
  const int cid = targetCid(type, kv_XmlText(element, "targetCId"));
  const auto targetZoom = readZoom(element, "targetZoom");
  // All the other fields are set by now and stay valid after false; only the target is missing.
  if (type <= EntityType::None || type >= EntityType::MAX || cid < 0 || !targetZoom) return false;
  target = {type, cid, *targetZoom};
  return true;
}

std::string kv_EnvironmentFile::toXml() const {
  pugi::xml_document file;
  pugi::xml_node element = file.append_child("environment");
  const auto put = [&](bool isSet, const char* name, const std::string& text) {
    if (isSet) element.append_attribute(name) = text.c_str();
  };
  // The text is made even when there is no zoom, so value_or keeps an empty optional from being
  // read.
  put(zoom.has_value(), "zoom", kv_NumberText(zoom.value_or(0)));
  put(ambientMask != 0, "ambientMask", std::to_string(ambientMask));
  put(ambientColor != kv_ColorMatrix::IDENTITY, "ambientColor", ambientColor.toString());
  put(!foreground.empty(), "foreground", foreground);
  put(!foreground2.empty(), "foreground2", foreground2);
  put(music != 0, "music", std::to_string(music));
  put(ambience != 0, "ambience", std::to_string(ambience));
  put(baseAmbience != 0, "baseAmbience", std::to_string(baseAmbience));
  if (target) {
    put(true, "targetType", std::string(EntityType::names().name(target->entityType)));
    // Written as a number even if the file gave a name; targetCid tries numbers first and so reads
    // it back.
    put(true, "targetCId", std::to_string(target->cid));
    put(true, "targetZoom", kv_NumberText(target->zoom));
  }
  return kv_XmlFileText(file);
}
