/*
 * Paints a picture from the children of an XML node in their order, so that later parts cover
 * earlier ones. The constructor loads the source, the second document it may refer to and one
 * palette merged from both; painting only reads them. paint() hands each child by its name to a
 * Sketch or to one of the methods below it, which share that palette.
 */
#include "forge/pictures/painter.h"

#include <fmt/format.h>

#include <stdexcept>

#include "forge/io.h"
#include "platform/display/text_field.h"

using platform::Bitmap;

Painter::Painter(const std::string& source) : m_document(readXmlOrThrow(source)), m_source(source) {
  // The path is relative to the folder of the source. Without a slash, rfind() gives npos, which
  // plus 1 is 0, so the prefix is empty.
  if (const pugi::xml_attribute others = root().attribute("things"))
    m_others = readXmlOrThrow(source.substr(0, source.rfind('/') + 1) + others.value());
  // The source itself comes last, so its colours replace those of the same name and may refer to
  // them.
  for (const pugi::xml_node document : {m_others.document_element(), root()})
    Sketch::readPalette(document.child("palette"), m_palette);
}

void Painter::paint(Bitmap& picture, pugi::xml_node parts) const {
  for (const pugi::xml_node part : parts.children()) {
    const std::string_view kind = part.name();
    if (kind == "draw") Sketch(part, m_palette).draw(picture, {0, 0}, 1);
    if (kind == "put") put(picture, part);
    if (kind == "fade") fade(picture, part);
    if (kind == "text") write(picture, part);
  }
}

std::uint32_t Painter::color(pugi::xml_node part, const char* attribute) const {
  return Sketch::color(part.attribute(attribute).value(), m_palette);
}

void Painter::put(Bitmap& picture, pugi::xml_node part) const {
  const char* name = part.attribute("thing").value();
  pugi::xml_node thing = root().find_child_by_attribute("thing", "name", name);
  // A thing of the source itself hides one of the same name in the other document.
  if (!thing) thing = m_others.document_element().find_child_by_attribute("thing", "name", name);
  if (!thing) throw std::runtime_error(fmt::format("{}: there is no thing called {}", m_source, name));
  const Sketch sketch(thing, m_palette);
  // The zoom does not move the place: 300,240 is pixel 600,480 at each zoom.
  for (const Point& at : pointsOf(part, "at"))
    sketch.draw(picture, {at.x * Sketch::SCALE, at.y * Sketch::SCALE}, part.attribute("zoom").as_double(1));
}

void Painter::fade(Bitmap& picture, pugi::xml_node part) const {
  const auto [top, bottom] = numbersOf<2>(part, "over");
  const auto shape = kv_Make<platform::Shape>();
  shape->rectangle(0, 0, picture.width(), picture.height());
  shape->fill(color(part, "from"), color(part, "to"), top * Sketch::SCALE, bottom * Sketch::SCALE);
  picture.draw(*shape);
}

void Painter::write(Bitmap& picture, pugi::xml_node part) const {
  const auto [x, y] = numbersOf<2>(part, "at");
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.font = "Quicksand Bold",
                    .size = part.attribute("size").as_double() * Sketch::SCALE,
                    .color = color(part, "color") & 0xFFFFFF});
  field->setAutoSize(true);
  field->setText(part.child_value());
  std::vector<platform::Glow> outline;
  // Colours carry alpha in their top byte; the mask leaves the RGB part.
  if (part.attribute("line")) outline.push_back({.color = color(part, "line") & 0xFFFFFF, .strength = 10});
  const platform::TextPicture text = field->picture({.glows = outline});
  // The place is the middle of the text: at x = 284, a field 100 pixels wide begins at 568 - 50 =
  // 518, before the picture's own offset is added.
  picture.draw(*text.bitmap, {.tx = std::round(x * Sketch::SCALE - field->width() / 2) + text.x,
                              .ty = std::round(y * Sketch::SCALE - field->height() / 2) + text.y});
}
