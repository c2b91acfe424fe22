/*
 * Turns a folder of zone files into the files of each map. A map is read into a plan, given its
 * rim and scattered props, reduced to a collision grid, tested for walking, painted, and only then
 * written. Looks, catalogue and the set of names are shared by all zones, while a plan lives for
 * one map. Pictures are packed and written by threads of their own, so the work isn't over until
 * finish has waited for them.
 */
#include <future>
#include <set>

#include "forge/format.h"
#include "forge/io.h"
#include "forge/maps/ground.h"
#include "forge/maps/planting.h"
#include "forge/maps/walking.h"
#include "forge/source_file.h"

namespace {

std::string bytesOf(const kv_ISerializerFile& file) {
  const auto bytes = file.toBinary();
  if (!bytes) throw std::runtime_error("it holds a value that its files cannot");
  return *bytes;
}

class Maps {
 public:
  Maps(const std::string& source, std::string content)
      : m_content(std::move(content)),
        m_looks(source + "/looks.xml"),
        m_catalogue(source.substr(0, source.rfind('/')), m_content) {}

  void forgeZone(const std::string& path) {
    const SourceFile file(path);
    for (const pugi::xml_node map : file.root().children())
      file.at(map, [&] {
        if (map.name() != std::string_view("map")) throw std::runtime_error("a zone holds only <map>");
        forge(MapPlan::read(file, map, m_looks, m_catalogue));
      });
  }

  void finish() {
    // A failure to pack or write a picture stays in its future until get throws it here; without
    // this it would go unnoticed.
    for (auto& picture : m_pictures) picture.get();
  }

 private:
  void forge(MapPlan plan) {
    // Names become file names, so they must differ between zones too.
    if (!m_names.insert(plan.name).second) throw std::runtime_error("there is another map called " + plan.name);
    const Terrain terrain(plan);
    // Planting adds to the plan's things, so the grid has to come after it, or the new props would
    // not block. The walk is tested before the first write, so a map that fails it writes nothing.
    plant(plan, terrain, m_catalogue);
    const kv_CollisionGrid grid = gridOf(plan, terrain);
    checkWalking(plan, grid);

    const std::string key = "media/maps/" + plan.name;
    const auto ground = paintGround(plan, terrain);
    writePicture(key + "_ground.png", *ground);
    writePicture(key + "_minimap.png", *paintMinimap(plan, *ground));

    kv_MapFile map;
    map.size = plan.size;
    map.ground = {key + "_ground.png", {kv_OneTileInfo()}};
    map.entityLayerPath = key + ".entities";
    map.collisionPath = key + ".collision";
    map.environmentPath = key + ".env.xml";
    kv_MapEntityLayerPack layers;
    // This takes the entries out of the things, and at, picture and foot need them, so whatever
    // asks for those must come earlier.
    for (MapPlan::Thing& thing : plan.things) layers.Get(thing.layer)->m_list.push_back(std::move(thing.entry));
    write(key + ".map", bytesOf(map));
    write(map.entityLayerPath, bytesOf(layers));
    write(map.collisionPath, grid.toBinary());
    write(map.environmentPath, plan.environment.toXml());
  }

  void write(const std::string& key, std::string_view bytes) const { writeOrThrow(m_content + "/" + key, bytes); }

  // Packing a picture takes longer than painting it, so the next map is painted meanwhile.
  void writePicture(const std::string& key, const platform::Bitmap& picture) {
    m_pictures.push_back(std::async(std::launch::async, [this, key, pixels = picture.pixels()] {
      const auto file = platform::encodePng(pixels);
      write(key, {reinterpret_cast<const char*>(file.data()), file.size()});
    }));
  }

  // The catalogue's constructor uses m_content, so this has to be declared before it.
  const std::string m_content;
  const Looks m_looks;
  Catalogue m_catalogue;
  std::set<std::string> m_names;
  std::vector<std::future<void>> m_pictures;  // last: they wait for their threads before the rest goes
};

}  // namespace

// A folder with looks.xml (looks.h) and a file for each zone, which holds its maps (map_plan.h). Each map makes
// media/maps/NAME.map with its companion files, and NAME_minimap.png. The folders "tables" and "media" lie beside it.
void forgeMaps(const std::string& source, const std::string& folder) {
  Maps maps(source, folder);
  for (const auto& [name, isFolder] : platform::listFolder(source))
    if (name != "looks.xml") maps.forgeZone(source + "/" + name);
  maps.finish();
}
