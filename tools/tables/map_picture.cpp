/*
 * Paints the world map into one bitmap and saves it. The tiles are laid first, then each spot adds
 * its mark and a label with its name, missions and fishing place. Positions of spots are used as
 * pixels of the whole map, without scaling. The tables, the texts and the pack files have to be
 * loaded before saveWorldmap is called.
 */
#include "tables/map_picture.h"

#include <fmt/format.h>

#include <stdexcept>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "files/pack_factory.h"
#include "picture_file.h"
#include "platform/shape.h"
#include "platform/text_field.h"

namespace {

const std::string& textOf(int id) { return kv_TextL10N::INST().Get(std::uint32_t(id)); }

// A tile whose file is missing or cannot be decoded leaves its square unpainted, and the rest of
// the map is still drawn.
void drawTile(platform::Bitmap& map, const std::string& path, int x, int y) {
  const auto file = kv_PackFactory::INST().OpenFile(path);
  if (!file.bytes) return;
  const auto* const bytes = reinterpret_cast<const std::uint8_t*>(file.bytes->data());
  if (auto pixels = platform::decodeImage({bytes, file.bytes->size()}))
    map.draw(*kv_Make<platform::Bitmap>(std::move(*pixels)), {.tx = double(x), .ty = double(y)});
}

// Its name, and below what a player can do there.
std::string labelOf(const kv_WorldmapSpotInfoType& spot) {
  // Links to missions or a fishing place without a row are left out, so a spot that offers nothing
  // has only its name.
  std::string label = textOf(spot.m_Text_Info.m_nName_TID);
  for (const auto& link : spot.m_vecLinked_Mission)
    if (const auto* mission = kv_DataFactory::MissionEx().Get(link.m_cidMission))
      label += fmt::format("\n{}, {}", textOf(mission->m_Desc.m_nName_TID), textOf(mission->m_nLevel));
  if (const auto* place = kv_DataFactory::FishingPlaceInfo().Get(spot.m_Linked_FishingPlace.m_cidFishingPlace))
    label += "\n" + textOf(place->m_Desc.m_nName_TID);
  return label;
}

void drawSpot(platform::Bitmap& map, const kv_WorldmapSpotInfoType& spot) {
  platform::Shape mark;
  // The circle is given twice, once for the filling and once for the white rim around it.
  mark.circle(spot.m_nSpotPos_X, spot.m_nSpotPos_Y, 16);
  mark.fill(0xFFC04030);
  mark.circle(spot.m_nSpotPos_X, spot.m_nSpotPos_Y, 16);
  mark.stroke(5, 0xFFFFFFFF);
  map.draw(mark);
  const auto label = kv_Make<platform::TextField>();
  label->setFormat({.size = 24, .color = 0x302838, .bold = true});
  label->setMultiline(true);
  label->setAutoSize(true);
  // The label gets a background so that it can be read on top of the tiles.
  label->background = true;
  label->setText(labelOf(spot));
  // Half the width to the left centres the label: 100 wide at x 300, it begins at 250. It starts
  // 24 below the spot's centre, past the circle's radius of 16. The text must be set before,
  // because the width follows from it.
  map.draw(*label->draw(), {.tx = spot.m_nSpotPos_X - label->width() / 2, .ty = spot.m_nSpotPos_Y + 24.0});
}

}  // namespace

void saveWorldmap(const std::string& file) {
  const int edge = kv_ConstVars::WORLDMAP_DEF_TILESIZE, columns = kv_ConstVars::WORLDMAP_NUM_COLUMN;
  const auto map = kv_Make<platform::Bitmap>(edge * columns, edge * kv_ConstVars::WORLDMAP_NUM_ROW);
  // All tiles hang on this single row, so without it there is nothing to draw and an error is
  // thrown before any file is written.
  const auto* row = kv_DataFactory::WorldmapUIInfo().Get(kv_WorldmapUIInfoType::ROW);
  if (!row) throw std::runtime_error("there is no world map in these tables; --check tells more");
  // Tiles run from left to right and then down. With 4 columns and an edge of 256, tile 6 lies in
  // column 2 of row 1, at x 512 and y 256.
  for (int i = 0; i < int(row->m_vecResourceInfo.size()); ++i)
    drawTile(*map, row->m_vecResourceInfo[std::size_t(i)].m_Resource_ImgFile, i % columns * edge, i / columns * edge);
  // Spots come after all tiles, or a tile would cover them. Where labels overlap, the later spot
  // is on top.
  for (const auto& spot : kv_DataFactory::WorldmapSpotInfo()) drawSpot(*map, spot);
  writePictureOrThrow(*map, file);
}
