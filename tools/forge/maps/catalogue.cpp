/*
 * Tells a map about the props, buildings, portals and foregrounds it names. The constructor reads
 * three tables of the forged content; an entry's id then leads to a row and the row to a model's
 * path. For props that path is looked up in the source folder, whose figures are read once for
 * each folder and kept. Portal models and the foreground table are read again at each call.
 */
#include "forge/maps/catalogue.h"

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/foreground_table.h"
#include "data/tables/world/zone_tables.h"
#include "files/content.h"
#include "forge/io.h"
#include "forge/source_file.h"
#include "model/model_file.h"
#include "world/maps/map_entity_info.h"

namespace {

std::unique_ptr<kv_CoreParser> readTable(const std::string& content, int kind) {
  const kv_TableEntry& entry = kv_DataFactory::catalogue()[std::size_t(kv_DataFactory::placeOfKind(kind))];
  auto table = entry.make(entry.form);
  if (!table->readCsv(*kv_Make<kv_CSV>(readOrThrow(content + "/" + entry.path()))))
    throw std::runtime_error("cannot read " + entry.path());
  return table;
}

// The cast is unchecked, so Row has to be the row type of the kind with which the table was read.
template <class Row>
const Row& rowOf(const kv_CoreParser& table, int id) {
  const Row* row = static_cast<const kv_Table<Row>&>(table).Get(id);
  if (!row) throw std::runtime_error("it has no model");
  return *row;
}

std::map<std::string, Prop> propsIn(const std::string& folder) {
  std::map<std::string, Prop> props;
  for (const auto& [name, isFolder] : platform::listFolder(folder)) {
    if (!name.ends_with("figures.xml")) continue;
    const SourceFile file(folder + "/" + name);
    // Of two props with one name in a folder the first stays, as emplace leaves a known key alone.
    for (const pugi::xml_node prop : file.root().children("prop")) props.emplace(prop.attribute("name").value(), prop);
  }
  return props;
}

}  // namespace

Catalogue::Catalogue(std::string sources, std::string content)
    : m_sources(std::move(sources)),
      m_content(std::move(content)),
      m_propRows(readTable(m_content, CIDType::PropCID)),
      m_portalRows(readTable(m_content, CIDType::PortalCID)),
      m_buildingRows(readTable(m_content, CIDType::BuildingLevelCID)) {}

Catalogue::~Catalogue() = default;

const Prop* Catalogue::propOf(const kv_MapEntityInfo& entry) {
  int id = entry.m_CId;
  // A building is stood for by its top prop: the id is exchanged for that prop's, and the rest
  // goes as for a prop.
  if (entry.m_eEntityType == EntityType::BUILDINGLEVEL_PROP)
    id = rowOf<kv_BuildingLevelInfoType>(*m_buildingRows, id).m_cidResourceProp_Top;
  else if (entry.m_eEntityType != EntityType::PROP) return nullptr;
  return propAt(rowOf<kv_PropInfoType>(*m_propRows, id).m_Prop_Resource);
}

const Prop* Catalogue::propAt(const std::string& model) {
  if (model.empty()) throw std::runtime_error("it has no model");
  // "a/b/oak.x.y" is split into the folder "a/b/" and the name "oak", which ends at the first dot.
  // Without a slash, rfind's npos + 1 is 0 and the folder is empty.
  const std::size_t name = model.rfind('/') + 1;
  const auto [folder, isNew] = m_props.try_emplace(model.substr(0, name));
  if (isNew) folder->second = propsIn(m_sources + "/" + folder->first);
  const auto prop = folder->second.find(model.substr(name, model.find('.', name) - name));
  // The pointer stays good as long as the catalogue, since a folder is filled once and a std::map
  // does not move its values.
  return prop == folder->second.end() ? nullptr : &prop->second;
}

kv_Rectangle Catalogue::portalBox(const kv_MapEntityInfo& portal) const {
  const std::string& path = rowOf<kv_PortalInfoType>(*m_portalRows, portal.m_CId).m_Portal_Resource;
  if (path.empty()) throw std::runtime_error("it has no model");
  kv_Content content;
  if (path.ends_with(".xml"))
    content.xml = std::make_shared<pugi::xml_document>(readXmlOrThrow(m_content + "/" + path));
  else content.bytes = std::make_shared<std::string>(readOrThrow(m_content + "/" + path));
  kv_ModelFile model;
  if (model.read(content) != 0) throw std::runtime_error("cannot read " + path);
  return onMap(upright(model.pickBox), portal);
}

bool Catalogue::hasForeground(std::string_view key) const {
  kv_ForeGroundTable table;
  table.DeserializeXMLs(readXmlOrThrow(m_content + "/media/foreground/foreground_table.xml").document_element());
  return table.Find(key) != nullptr;
}

// Flipping mirrors the box at the thing's origin. A box from -10 to 20 then starts at -20; with
// scale 2 at x 100 it starts at 100 - 40 = 60 and is 60 wide.
kv_Rectangle onMap(const kv_Rectangle& box, const kv_MapEntityInfo& entry) {
  const double scale = entry.m_Scale;
  return {entry.m_PosX + scale * (entry.m_hFlip ? -box.right() : box.x), entry.m_PosY + scale * box.y,
          scale * box.width, scale * box.height};
}

// Turns y around: a box from -30 to 10, with y downwards, becomes one from -10 to 30, with y
// upwards.
kv_Rectangle upright(const kv_Rectangle& box) { return {box.x, -box.bottom(), box.width, box.height}; }
