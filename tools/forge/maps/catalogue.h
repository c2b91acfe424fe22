#pragma once

#include <map>
#include <memory>
#include <string>

#include "forge/figures/prop.h"

class kv_CoreParser;
struct kv_MapEntityInfo;

// What maps need to know of the things that stand on them. Rows and portals come from the content that is forged
// already, props from their sources, which alone know their feet. What is missing is a std::runtime_error.
class Catalogue {
 public:
  Catalogue(std::string sources, std::string content);  // the folders in which "media" lies
  ~Catalogue();

  // Of a prop or a building. Null for other things, and for one whose model is no <prop>.
  const Prop* propOf(const kv_MapEntityInfo& entry);
  kv_Rectangle portalBox(const kv_MapEntityInfo& portal) const;  // where on the map it is entered
  bool hasForeground(std::string_view key) const;

 private:
  const Prop* propAt(const std::string& model);

  const std::string m_sources, m_content;
  std::unique_ptr<kv_CoreParser> m_propRows, m_portalRows, m_buildingRows;
  std::map<std::string, std::map<std::string, Prop>> m_props;  // by folder and name
};

// Where a box around the origin of a thing, in map directions, comes to lie.
kv_Rectangle onMap(const kv_Rectangle& box, const kv_MapEntityInfo& entry);
kv_Rectangle upright(const kv_Rectangle& box);  // from the directions of the screen to those of the map
