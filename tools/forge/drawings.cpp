#include <fmt/format.h>

#include <pugixml.hpp>
#include <stdexcept>

#include "forge/format.h"
#include "forge/io.h"
#include "forge/sketch.h"
#include "picture_file.h"
#include "platform/text_field.h"

// Pictures that are drawn whole. The root of a source holds colours and things, and a picture's parts are painted in
// their order. Places are in the units of a sketch, of two pixels.
//   <palette grass="#9CB86A"/>
//   <thing name="tree"><ellipse at="0,-8" size="6,7" fill="grass"/></thing>
// Those of another source serve as well: <drawings things="../install/drawings.xml">.
//
//   <draw><blob points="…" fill="grass"/></draw>
//   <put thing="tree" at="300,240 312,251" zoom="2"/>
//   <fade from="sky" to="white" over="0,200"/>                          the whole picture, between those heights
//   <text at="284,60" size="20" color="white" line="line">Hello</text>  around that place

namespace {

using platform::Bitmap;

class Painter {
 public:
  explicit Painter(const std::string& source) : m_document(readXmlOrThrow(source)), m_source(source) {
    if (const pugi::xml_attribute others = root().attribute("things"))
      m_others = readXmlOrThrow(source.substr(0, source.rfind('/') + 1) + others.value());
    for (const pugi::xml_node document : {m_others.document_element(), root()})
      Sketch::readPalette(document.child("palette"), m_palette);
  }
  pugi::xml_node root() const { return m_document.document_element(); }

  void paint(Bitmap& picture, pugi::xml_node parts) const {
    for (const pugi::xml_node part : parts.children()) {
      const std::string_view kind = part.name();
      if (kind == "draw") Sketch(part, m_palette).draw(picture, {0, 0}, 1);
      if (kind == "put") put(picture, part);
      if (kind == "fade") fade(picture, part);
      if (kind == "text") write(picture, part);
    }
  }

 private:
  std::uint32_t color(pugi::xml_node part, const char* attribute) const {
    return Sketch::color(part.attribute(attribute).value(), m_palette);
  }

  void put(Bitmap& picture, pugi::xml_node part) const {
    const char* name = part.attribute("thing").value();
    pugi::xml_node thing = root().find_child_by_attribute("thing", "name", name);
    if (!thing) thing = m_others.document_element().find_child_by_attribute("thing", "name", name);
    if (!thing) throw std::runtime_error(fmt::format("{}: there is no thing called {}", m_source, name));
    const Sketch sketch(thing, m_palette);
    for (const Point& at : pointsOf(part, "at"))
      sketch.draw(picture, {at.x * Sketch::SCALE, at.y * Sketch::SCALE}, part.attribute("zoom").as_double(1));
  }

  void fade(Bitmap& picture, pugi::xml_node part) const {
    const auto [top, bottom] = numbersOf<2>(part, "over");
    const auto shape = kv_Make<platform::Shape>();
    shape->rectangle(0, 0, picture.width(), picture.height());
    shape->fill(color(part, "from"), color(part, "to"), top * Sketch::SCALE, bottom * Sketch::SCALE);
    picture.draw(*shape);
  }

  void write(Bitmap& picture, pugi::xml_node part) const {
    const auto [x, y] = numbersOf<2>(part, "at");
    const auto field = kv_Make<platform::TextField>();
    field->setFormat({.font = "Quicksand Bold",
                      .size = part.attribute("size").as_double() * Sketch::SCALE,
                      .color = color(part, "color") & 0xFFFFFF});
    field->setAutoSize(true);
    field->setText(part.child_value());
    std::vector<platform::Glow> outline;
    if (part.attribute("line")) outline.push_back({.color = color(part, "line") & 0xFFFFFF, .strength = 10});
    const platform::TextPicture text = field->picture({.glows = outline});
    picture.draw(*text.bitmap, {.tx = std::round(x * Sketch::SCALE - field->width() / 2) + text.x,
                                .ty = std::round(y * Sketch::SCALE - field->height() / 2) + text.y});
  }

  const pugi::xml_document m_document;
  pugi::xml_document m_others;  // another source, whose colours and things serve here too
  const std::string m_source;
  Sketch::Palette m_palette;
};

}  // namespace

// Each <picture file="logo/first.png" size="530,97">, in pixels, with its parts inside. It begins transparent.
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
