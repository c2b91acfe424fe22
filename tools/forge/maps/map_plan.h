#pragma once

#include <memory>
#include <string>
#include <vector>

#include "forge/maps/catalogue.h"
#include "forge/maps/looks.h"
#include "world/maps/entity_layers.h"
#include "world/maps/environment_file.h"
#include "world/maps/map_file.h"

class SourceFile;

// A map as its source describes it, in map coordinates: y points up.
//   <map name="wolf_wood_0" size="2048,1024" look="wood" seed="3" foreground="cloud_shadows">
//     <area look="water" points="900,520 1080,480 1140,600"/>       a closed curve; later ones lie over earlier ones
//     <way look="path" width="110" points="100,480 700,400"/>       an open one; over water it is a bridge
//     <block at="600,800" size="220,96" look="plot"/>               around that middle, for what others put there
//     <row of="fence" points="1400,600 1700,640"/>                  foot by foot, or with step="40"
//     <scatter of="oak bush rock" count="14" on="wood meadow"/>     without "on": on the map's own look
//     <prop key="oak" at="620,700" scale="1.2" flip="true"/>        alike: npc, building, portal, spawn, effect, sound
//     <destination at="260,470"/>
//     <layer type="Normal"><spawn key="bog" at="800,300" Spawn_CycleMs="0"/></layer>
//   </map>
// Further attributes of a thing are those of its entry (map_entity_info.h), those of the map are its environment's
// (environment_file.h).
struct MapPlan {
  struct Patch {
    const Look* look;
    Points outline;
    Points left, right;  // the sides of a way
  };
  struct Thing {
    std::unique_ptr<kv_MapEntityInfo> entry;
    std::uint32_t layer = kv_MapEntityLayerPack::COMMON;
    const Prop* prop = nullptr;  // only in the common layer: ground and grid are the same for all difficulties
    kv_Rectangle portalBox;
    std::string place;  // in the source

    Point at() const { return {double(entry->m_PosX), double(entry->m_PosY)}; }
    kv_Rectangle picture() const { return onMap(upright(prop->sketch.box()), *entry); }
    kv_Rectangle foot() const { return onMap(prop->foot, *entry); }
  };
  struct Scatter {
    std::vector<std::string> props;
    std::vector<const Look*> on;
    int count;
    std::string place;
  };

  // The rim: the camera stays 32 away from the borders, and a figure is some 130 high and as wide.
  static constexpr double RIM_TOP = 192, RIM_SIDE = 128, RIM_BOTTOM = 96;
  kv_Rectangle inside() const {
    return {RIM_SIDE, RIM_BOTTOM, size.width - 2 * RIM_SIDE, size.height - RIM_BOTTOM - RIM_TOP};
  }

  static MapPlan read(const SourceFile& file, const pugi::xml_node& map, const Looks& looks, Catalogue& catalogue);

  std::string name;
  kv_MapSize size;
  const Look* look = nullptr;
  std::uint32_t seed = 0;
  kv_EnvironmentFile environment;
  std::vector<Patch> patches;
  std::vector<kv_Rectangle> blocks;
  std::vector<Thing> things;
  std::vector<Scatter> scatters;
};

MapPlan::Thing propAt(const std::string& key, Point at, Catalogue& catalogue);  // throws unless it is a <prop>
