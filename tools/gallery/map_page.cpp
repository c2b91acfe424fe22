/*
 * Sets up a town map with a hero, a hall and its villager, whose places come from the hall's table
 * row, and lets keys change zoom, quality and sector. Opening the town again is allowed at any
 * time.
 */
#include "gallery/map_page.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "ui/text/portal_sign.h"
#include "ui/text/text_pictures.h"
#include "world/entities/portal.h"

MapPage::MapPage() { kv_Portal::makeSign = kv_MakePortalSign; }

void MapPage::dispose() {
  ScenePage::dispose();
  kv_TextPictures::clear();
}

void MapPage::open() {
  if (!openSector("brookhollow")) throw std::runtime_error("Brookhollow cannot be opened");
  // When the town is opened again, a hero who is still there is kept.
  if (!Player()) addHero(World()->FindDestinationPosition(0, false).value());
  const int hall = BuildingLevelCID::names().value("town_hall_1");
  const kv_BuildingLevelInfoType& row = *kv_DataFactory::BuildingLevelInfoData().Get(hall);
  const kv_Vector3D foot{double(row.m_nBuilding_Position_X), double(row.m_nBuilding_Position_Y)};
  addHouse(hall, foot);
  // The villager's offset is subtracted: with the foot at x = 500 and an offset of 40 he stands at
  // 460.
  addVillager(row.m_cidNPC_CID, {foot.x - row.m_nNPC_Position_X, foot.y - row.m_nNPC_Position_Y});
}

// So far that the camera still shows nothing beyond the map.
double MapPage::farthestZoom() const {
  constexpr double EDGES = 64;
  const kv_Rectangle screen = kv_EngineINST->GetViewPort();
  // The larger ratio wins, so that neither side shows too much: 0.57 across and 0.64 down give
  // 0.64.
  return std::max(screen.width / (World()->Width() - EDGES), screen.height / (World()->Height() - EDGES));
}

void MapPage::key(int code) {
  if (code == 'N') setSceneScale(std::min(SceneScale() * 1.25, 2.0));
  if (code == 'F') setSceneScale(std::max(SceneScale() / 1.25, farthestZoom()));
  if (code == 'Q') GameOption::setRenderingQuality((GameOption::RenderingQuality() + 1) % 3);
  if (code == 'W') openSector("wolf_wood");
  if (code == 'B') open();
}
