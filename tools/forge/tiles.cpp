/*
 * Paints one large picture from sketches and cuts it into square PNG files. The children are
 * painted in document order, so later ones cover earlier ones, and the cutting starts when all are
 * done.
 */
#include <fmt/format.h>

#include <pugixml.hpp>
#include <stdexcept>

#include "base/bitmap_helper.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/sketch.h"

namespace {

// Scales the point to pixels and takes off the sketch's origin, so that this origin, not the
// bitmap's corner, lands on the point.
void paint(platform::Bitmap& picture, const Sketch& sketch, double x, double y) {
  sketch.draw(picture, int(x * Sketch::SCALE) - sketch.originX(), int(y * Sketch::SCALE) - sketch.originY());
}

}  // namespace

// A picture too large for one texture: valley.tiles.xml makes valley_1.png, valley_2.png and so on, row by row.
//   <tiles size="512" columns="4" rows="2">
//     <palette grass="#9CB86A"/>
//     <thing name="tree"><ellipse at="0,-8" size="6,7" fill="grass"/></thing>
//     <draw><blob points="…" fill="grass"/></draw>
//     <put thing="tree" at="300,240 312,251"/>
void forgeTiles(const std::string& source, const std::string& folder) {
  const pugi::xml_document document = readXmlOrThrow(source);
  const pugi::xml_node tiles = document.child("tiles");
  const int size = tiles.attribute("size").as_int(), columns = tiles.attribute("columns").as_int(),
            rows = tiles.attribute("rows").as_int();
  Sketch::Palette palette;
  Sketch::readPalette(tiles.child("palette"), palette);

  const auto whole = kv_Make<platform::Bitmap>(size * columns, size * rows);
  for (const pugi::xml_node part : tiles.children()) {
    if (part.name() == std::string_view("draw")) paint(*whole, Sketch(part, palette), 0, 0);
    if (part.name() != std::string_view("put")) continue;
    const std::string name = part.attribute("thing").value();
    // The search covers all children, so a thing may be defined after the put that uses it. Things
    // paint nothing by themselves.
    const pugi::xml_node thing = tiles.find_child_by_attribute("thing", "name", name.c_str());
    if (!thing) throw std::runtime_error(fmt::format("{}: there is no thing called {}", source, name));
    const Sketch sketch(thing, palette);
    for (const Point& at : pointsOf(part, "at")) paint(*whole, sketch, at.x, at.y);
  }
  // "art/valley.tiles.xml" becomes "valley": cut after the last slash, then at the first dot.
  // Without a slash npos + 1 is 0, and the whole name stays.
  const std::string_view file = std::string_view(source).substr(source.rfind('/') + 1);
  const std::string name = folder + "/" + std::string(file.substr(0, file.find('.')));
  for (int i = 0; i < columns * rows; ++i) {
    const auto tile = kv_Make<platform::Bitmap>(size, size);
    // With 4 columns of size 512, i = 5 is cut from x = 512, y = 512 and saved as number 6.
    tile->copyPixels(*whole, {i % columns * size, i / columns * size, size, size}, 0, 0);
    if (!qd_BitmapHelper::SaveToFile(*tile, fmt::format("{}_{}.png", name, i + 1)))
      throw std::runtime_error("cannot write into " + folder);
  }
}
