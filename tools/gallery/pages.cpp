/*
 * Holds the table of the gallery's pages and gives out a view of it. A row carries a function that
 * makes its page, so nothing is made until a caller picks one. Plain pages fill `open`; scene
 * pages leave it null and fill `openScene`, so a caller has to look which of the two is set.
 */
#include "gallery/map_page.h"
#include "gallery/materials_page.h"
#include "gallery/page.h"
#include "gallery/pictures_page.h"
#include "gallery/puppet_page.h"
#include "gallery/quads_page.h"
#include "gallery/range_page.h"

std::span<const PageRow> pages() {
  // Static, because the returned span only points at the rows and must outlive the call.
  static constexpr PageRow rows[] = {
      {"quads", "textures in all programs, blend modes and colours, clipped, tiled, nested, and 5,000 at once",
       openPage<QuadsPage>},
      {"pictures", "PNG, JPEG and texture files, plain, mirrored and scaled, and icons of all types",
       openPage<PicturesPage>},
      {"atlas", "500 icons whose pictures share a texture", openPage<AtlasPage>},
      {"noatlas", "the same icons, each with a texture of its own", openPage<NoAtlasPage>},
      {"materials", "the numbered cells of a picture, numbers written with them, mirrored, and held by their pivots",
       openPage<MaterialsPage>},
      {"puppets", "the sample's characters in all actions, directions and clothes", openPage<PuppetPage>},
      {"map", "a map to walk on by clicks; Near, Far, Quality, to the Wood and back to Brookhollow", nullptr,
       [] { return kv_Ref<ScenePage>(kv_Make<MapPage>()); }},
      {"range",
       "wolves to strike by clicks; from afar with the Leap or bullets 1 to 5. --png adds strips and all effects",
       nullptr, [] { return kv_Ref<ScenePage>(kv_Make<RangePage>()); }},
  };
  return rows;
}
