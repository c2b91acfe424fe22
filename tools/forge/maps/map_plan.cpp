/*
 * Reads a map element into a plan of patches, blocks, scatters and things. Name, size, look and
 * seed come first, as the children are checked against the size and get their seeds from the
 * map's; then each child adds its part in the order of the source. Things become the game's own
 * entries, and the catalogue adds their props and portal boxes. The plan points to looks and props
 * that it does not own, so Looks and Catalogue have to outlive it.
 */
#include "forge/maps/map_plan.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"
#include "data/tables/world/mission_tables.h"
#include "forge/maps/patches.h"
#include "forge/source_file.h"

namespace {

constexpr std::pair<std::string_view, int> THINGS[] = {{"prop", EntityType::PROP},
                                                       {"npc", EntityType::NPC},
                                                       {"building", EntityType::BUILDINGLEVEL_PROP},
                                                       {"portal", EntityType::PORTAL},
                                                       {"spawn", EntityType::SPAWN},
                                                       {"effect", EntityType::EFFECT},
                                                       {"sound", EntityType::SOUND},
                                                       {"destination", EntityType::DESTINATION}};

std::unique_ptr<kv_MapEntityInfo> entryAt(int type, const std::string& key, Point at) {
  const int id = qd_EntityHelper::ConvMapStr2Cid(type, key);
  // An id that is not positive means an unknown key, except for destinations, which may go
  // without.
  if (id <= 0 && type != EntityType::DESTINATION) throw std::runtime_error(fmt::format("no such key: \"{}\"", key));
  auto entry = kv_MapEntityInfo::make(type, id);
  entry->m_PosX = kv_ToInt(kv_Round(at.x));
  entry->m_PosY = kv_ToInt(kv_Round(at.y));
  return entry;
}

// The entry writes what it has, the source changes some of that, and the entry reads it back. So what the source
// leaves out keeps its usual value, where the reader would make it 0.
void takeAttributes(pugi::xml_node element, kv_MapEntityInfo& entry) {
  // Flip is set on the entry before it writes itself, since the source's name for it is not looked
  // up in the form below.
  entry.m_hFlip = element.attribute("flip").as_bool();
  pugi::xml_document form;
  const pugi::xml_node written = form.append_child("entry");
  entry.SerializeXMLs(written);
  for (const pugi::xml_attribute attribute : element.attributes()) {
    const std::string_view name = attribute.name(), value = attribute.value();
    if (name == "key" || name == "at" || name == "flip") continue;
    // What the entry has written is the list of allowed names, so a misspelt one is an error. Type
    // and id follow from the element's name and key and cannot be overridden.
    if (!written.attribute(attribute.name()) || name == "EntityType" || name == "CId")
      throw std::runtime_error(fmt::format("<{}> has no attribute {}", element.name(), name));
    // An alliance has to be a known name and a colour is taken as it is; everything else must be a
    // number.
    const bool isKnown = name == "Spawn_Generate_Alliance" ? AllianceType::names().value(value, -1) >= 0
                                                           : name == "color" || !std::isnan(kv_TextNumber(value));
    if (!isKnown) throw std::runtime_error(fmt::format("{} cannot be \"{}\"", name, value));
    written.attribute(attribute.name()) = attribute.value();
  }
  entry.DeserializeXMLs(written);
}

kv_MapSize sizeOf(pugi::xml_node map) {
  const auto sides = numbersOf<2>(map, "size");
  if (!std::ranges::all_of(sides, [](double side) { return side == 1024 || side == 2048 || side == 4096; }))
    throw std::runtime_error("a map's sides are 1024, 2048 or 4096");
  return {std::uint32_t(sides[0]), std::uint32_t(sides[1])};
}

class PlanReader {
 public:
  PlanReader(const SourceFile& file, const Looks& looks, Catalogue& catalogue, MapPlan& plan)
      : m_file(file), m_looks(looks), m_catalogue(catalogue), m_plan(plan) {}

  void read(pugi::xml_node map) {
    allowAttributes(map,
                    "name size look seed zoom ambientMask ambientColor foreground foreground2 music ambience "
                    "baseAmbience targetType targetCId targetZoom");
    m_plan.name = map.attribute("name").value();
    if (m_plan.name.empty()) throw std::runtime_error("a map needs a name");
    m_plan.size = sizeOf(map);
    m_plan.look = &lookOf(map);
    m_plan.seed = map.attribute("seed").as_uint();
    readEnvironment(map);
    for (const pugi::xml_node element : map.children()) m_file.at(element, [&] { add(element); });
  }

 private:
  const Look& lookOf(pugi::xml_node element) const { return m_looks.named(element.attribute("look").value()); }
  // Each patch gets a seed of its own: with seed 7 and three patches so far it is 7003. A patch
  // put in between therefore changes the seeds of those after it.
  std::uint32_t nextSeed() const { return m_plan.seed * 1000 + std::uint32_t(m_plan.patches.size()); }

  void readEnvironment(pugi::xml_node map) {
    if (!m_plan.environment.DeserializeXMLs(map)) throw std::runtime_error("no such zoom target");
    // Either foreground may be left out; one that is named must be in the forged table.
    for (const std::string& key : {m_plan.environment.foreground, m_plan.environment.foreground2})
      if (!key.empty() && !m_catalogue.hasForeground(key)) throw std::runtime_error("no such foreground: " + key);
  }

  void add(pugi::xml_node element) {
    const std::string_view kind = element.name();
    if (kind == "area") addArea(element);
    else if (kind == "way") addWay(element);
    else if (kind == "block") addBlock(element);
    else if (kind == "row") addRow(element);
    else if (kind == "scatter") addScatter(element);
    else if (kind == "layer") addLayer(element);
    else addThing(element, kv_MapEntityLayerPack::COMMON);
  }

  void addArea(pugi::xml_node element) {
    allowAttributes(element, "look points");
    m_plan.patches.push_back(areaPatch(lookOf(element), curveThrough(element, true), nextSeed()));
  }

  void addWay(pugi::xml_node element) {
    allowAttributes(element, "look points width");
    const auto [width] = numbersOf<1>(element, "width");
    m_plan.patches.push_back(wayPatch(lookOf(element), curveThrough(element, false), width, nextSeed()));
  }

  void addBlock(pugi::xml_node element) {
    allowAttributes(element, "at size look");
    const auto [x, y] = numbersOf<2>(element, "at");
    const auto [width, height] = numbersOf<2>(element, "size");
    // The source gives the middle: at 100,50 with size 40,20 the box starts at 80,40. A block
    // counts even without a look, which merely paints the ground under it.
    const kv_Rectangle box = m_plan.blocks.emplace_back(kv_Rectangle{x - width / 2, y - height / 2, width, height});
    if (!element.attribute("look")) return;
    const Points corners{{box.x, box.y}, {box.right(), box.y}, {box.right(), box.bottom()}, {box.x, box.bottom()}};
    m_plan.patches.push_back(areaPatch(lookOf(element), corners, nextSeed()));
  }

  void addRow(pugi::xml_node element) {
    allowAttributes(element, "of points step");
    const std::vector<std::string> keys = keysOf(element);
    const Prop& first = *propAt(keys[0], {}, m_catalogue).prop;
    // Without a step the things stand foot to foot by the first prop's foot, or by the width of
    // its picture if it has none.
    const double step =
        element.attribute("step").as_double(first.foot.isEmpty() ? first.sketch.box().width : first.foot.width);
    // Written this way round so that a step that is not a number fails too.
    if (!(step >= 1)) throw std::runtime_error("a row needs a step");
    std::size_t count = 0;
    // The keys take turns: two keys over five places give first, second, first, second, first.
    for (const Point& at : evenlyAlong(curveThrough(element, false), step))
      m_plan.things.push_back(propAt(keys[count++ % keys.size()], at, m_catalogue));
  }

  void addScatter(pugi::xml_node element) {
    allowAttributes(element, "of count on");
    // Nothing is placed yet. The plan keeps the wish with its place in the source, and without
    // "on" it is meant for the map's own look.
    MapPlan::Scatter scatter{keysOf(element), {}, kv_ToInt(numbersOf<1>(element, "count")[0]), m_file.placeOf(element)};
    for (const std::string& look : wordsOf(element, "on")) scatter.on.push_back(&m_looks.named(look));
    if (scatter.on.empty()) scatter.on.push_back(m_plan.look);
    m_plan.scatters.push_back(std::move(scatter));
  }

  std::vector<std::string> keysOf(pugi::xml_node element) {
    const std::vector<std::string> keys = wordsOf(element, "of");
    if (keys.empty()) throw std::runtime_error(fmt::format("<{}> of what?", element.name()));
    // Makes a prop of each key and drops it, so that an unknown key or a model without a prop
    // fails at the element that names it.
    for (const std::string& key : keys) propAt(key, {}, m_catalogue);
    return keys;
  }

  void addLayer(pugi::xml_node element) {
    allowAttributes(element, "type");
    const std::string type = element.attribute("type").value();
    const int layer = MissionDifficultyType::names().value(type, -1);
    // An unknown name gives -1, and 0 is refused as well. The children go straight to addThing, so
    // ground, rows and scatters cannot be in a layer.
    if (layer < 1) throw std::runtime_error("no such layer: " + type);
    for (const pugi::xml_node thing : element.children())
      m_file.at(thing, [&] { addThing(thing, std::uint32_t(layer)); });
  }

  void addThing(pugi::xml_node element, std::uint32_t layer) {
    const auto kind = std::ranges::find(THINGS, element.name(), &std::pair<std::string_view, int>::first);
    if (kind == std::end(THINGS)) throw std::runtime_error(fmt::format("no <{}> can stand here", element.name()));
    const int type = kind->second;
    const auto [x, y] = numbersOf<2>(element, "at");
    // The lower borders belong to the map, the upper ones do not: on a map 1024 wide, 0 is inside
    // and 1024 is outside.
    if (x < 0 || y < 0 || x >= m_plan.size.width || y >= m_plan.size.height)
      throw std::runtime_error("it lies outside the map");
    // A destination goes to the layer of destinations, whichever layer it is written in.
    MapPlan::Thing thing{.entry = entryAt(type, element.attribute("key").value(), {x, y}),
                         .layer = type == EntityType::DESTINATION ? kv_MapEntityLayerPack::DESTINATIONS : layer,
                         .place = m_file.placeOf(element)};
    // Has to come before the portal's box is asked for, because that depends on the entry's scale
    // and flip.
    takeAttributes(element, *thing.entry);
    // Asked for in each layer, so a missing model is an error there too, but kept only for the
    // common one. The ground's shadows and the minimap pass over things without a prop, so they
    // leave out those of other layers.
    if (const Prop* prop = m_catalogue.propOf(*thing.entry); layer == kv_MapEntityLayerPack::COMMON) thing.prop = prop;
    if (type == EntityType::PORTAL) thing.portalBox = m_catalogue.portalBox(*thing.entry);
    m_plan.things.push_back(std::move(thing));
  }

  const SourceFile& m_file;
  const Looks& m_looks;
  Catalogue& m_catalogue;
  MapPlan& m_plan;
};

}  // namespace

MapPlan MapPlan::read(const SourceFile& file, const pugi::xml_node& map, const Looks& looks, Catalogue& catalogue) {
  MapPlan plan;
  PlanReader(file, looks, catalogue, plan).read(map);
  return plan;
}

// Unlike addThing, which accepts a thing without a prop, this insists on one, so rows may use its
// foot and sketch unchecked. Layer and place in the source are not filled in.
MapPlan::Thing propAt(const std::string& key, Point at, Catalogue& catalogue) {
  MapPlan::Thing thing{entryAt(EntityType::PROP, key, at)};
  thing.prop = catalogue.propOf(*thing.entry);
  if (!thing.prop) throw std::runtime_error("the model of " + key + " is no <prop>");
  return thing;
}
