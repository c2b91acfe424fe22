#include "gallery/page.h"
#include "gallery/quads_page.h"

std::span<const PageRow> pages() {
  static constexpr PageRow rows[] = {
      {"quads", "textures in all programs, blend modes and colours, clipped, tiled, nested, and 5,000 at once",
       openPage<QuadsPage>},
  };
  return rows;
}
