#include <fmt/format.h>

#include <stdexcept>

#include "forge/format.h"
#include "forge/pictures/painter.h"
#include "picture_file.h"

using platform::Bitmap;

// Each <picture file="logo/first.png" size="530,97">, in pixels, with its parts (painter.h) inside. It begins
// transparent.
void forgeDrawings(const std::string& source, const std::string& folder) {
  const Painter painter(source);
  for (const pugi::xml_node parts : painter.root().children("picture")) {
    const auto [width, height] = numbersOf<2>(parts, "size");
    const auto picture = kv_Make<Bitmap>(int(width), int(height), true, 0);
    painter.paint(*picture, parts);
    writePictureOrThrow(*picture, folder + "/" + parts.attribute("file").value());
  }
}

// One picture, too large for one texture: valley.tiles.xml makes valley_1.png, valley_2.png and so on, row by row. Its
// parts stand in the root, <tiles size="512" columns="4" rows="2">.
void forgeTiles(const std::string& source, const std::string& folder) {
  const Painter painter(source);
  const pugi::xml_node tiles = painter.root();
  const int size = tiles.attribute("size").as_int(), columns = tiles.attribute("columns").as_int(),
            rows = tiles.attribute("rows").as_int();
  const auto whole = kv_Make<Bitmap>(size * columns, size * rows);
  painter.paint(*whole, tiles);

  const std::string_view file = std::string_view(source).substr(source.rfind('/') + 1);
  const std::string name = folder + "/" + std::string(file.substr(0, file.find('.')));
  for (int i = 0; i < columns * rows; ++i) {
    const auto tile = kv_Make<Bitmap>(size, size);
    tile->copyPixels(*whole, {i % columns * size, i / columns * size, size, size}, 0, 0);
    writePictureOrThrow(*tile, fmt::format("{}_{}.png", name, i + 1));
  }
}
