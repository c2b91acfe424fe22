/*
 * Turns figures described in XML into layers of vector shapes and glyph bitmaps, which can then be
 * drawn at any place and zoom. The constructor walks the children of an element, and add() picks
 * by name how each becomes points in units. Copies and parts come back to addChildren() with
 * m_shift moved, and what is recorded is shifted by it. Everything recorded also widens the box of
 * pixels through cover(), on which the size and the origin of the finished picture depend.
 */
#include "forge/pictures/sketch.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <pugixml.hpp>
#include <stdexcept>

#include "forge/pictures/glyph.h"

namespace {

constexpr double OUTLINE = 1.3, TURN = 2 * std::numbers::pi;

std::uint32_t mixed(std::uint32_t argb, std::uint32_t with, double share) {
  std::uint32_t result = argb & 0xFF000000;
  for (const int shift : {0, 8, 16}) {
    const double a = argb >> shift & 0xFF, b = with >> shift & 0xFF;
    result |= std::uint32_t(a + (b - a) * share) << shift;
  }
  return result;
}

// Appends 17 points, both ends included, so that several calls build one outline. As y grows
// downwards, a growing angle runs clockwise in the picture.
void arc(Points& points, Point centre, double radius, double from, double to) {
  constexpr int STEPS = 16;
  for (int i = 0; i <= STEPS; ++i) {
    const double angle = from + (to - from) * i / STEPS;
    points.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
  }
}

Points ellipse(pugi::xml_node element) {
  const auto [x, y] = numbersOf<2>(element, "at");
  const auto [rx, ry] = numbersOf<2>(element, "size");
  const double turn = element.attribute("turn").as_double() * TURN / 360;
  Points points;
  for (int i = 0; i < 48; ++i) {
    const double angle = TURN * i / 48, px = rx * std::cos(angle), py = ry * std::sin(angle);
    // The point is turned around the centre of the ellipse before it is moved there, so "turn"
    // does not shift the figure.
    points.push_back({x + px * std::cos(turn) - py * std::sin(turn), y + px * std::sin(turn) + py * std::cos(turn)});
  }
  return points;
}

Points roundBox(pugi::xml_node element) {
  const auto [x, y] = numbersOf<2>(element, "at");
  const auto [rx, ry] = numbersOf<2>(element, "size");
  const double radius = element.attribute("radius").as_double();
  Points points;
  int quarter = 0;
  // The corners follow the growing angle, from the bottom right by way of the bottom left; the
  // straight sides appear where one arc is joined to the next. For size 40,12 and radius 6 the
  // first arc has its centre at 34,6 and runs from 40,6 to 34,12, seen from the middle of the box.
  for (const Point side : {Point{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}) {
    const double from = quarter++ * TURN / 4;
    arc(points, {x + side.x * (rx - radius), y + side.y * (ry - radius)}, radius, from, from + TURN / 4);
  }
  return points;
}

// Each bump is an arc over a side of a polygon whose corners lie a little unevenly on the ellipse.
Points puff(pugi::xml_node element) {
  constexpr double BULGE = 0.24;
  const auto [x, y] = numbersOf<2>(element, "at");
  const auto [rx, ry] = numbersOf<2>(element, "size");
  // Fewer than three corners would make no polygon.
  const int bumps = std::max(element.attribute("bumps").as_int(9), 3);
  const auto corner = [&, x = x, y = y, rx = rx, ry = ry](int i) {
    // The sine moves each corner along by up to a fifth of a step. The size enters the angle too,
    // so puffs of different sizes look different, yet the same description gives the same picture
    // each time. The remainder makes the corner after the last one the first again, which closes
    // the rim.
    const double angle = TURN * (i % bumps + 0.2 * std::sin(i % bumps * 2.4 + rx)) / bumps + ry;
    return Point{x + rx * std::cos(angle), y + ry * std::sin(angle)};
  };
  Points points;
  for (int i = 0; i < bumps; ++i) {
    const Point a = corner(i), b = corner(i + 1);
    for (int step = 0; step < 10; ++step) {
      // The share of the way along the side goes from 0 towards 1, slower near the corners. Step
      // 10 is left out, being the first point of the next bump.
      const double along = (1 - std::cos(TURN * step / 20)) / 2;
      // The bulge is highest at step 5, where it is 0.24 of the side: 12 units out for a side of
      // 50.
      const double out = BULGE * std::pow(std::sin(TURN * step / 20), 1.6);
      points.push_back({a.x + (b.x - a.x) * along + (b.y - a.y) * out, a.y + (b.y - a.y) * along - (b.x - a.x) * out});
    }
  }
  return points;
}

// The whole outline, which is filled, and the stretch of it that gets a line. An empty stretch
// means that the line goes all around.
struct Limb {
  Points all, line;
};
Limb limb(pugi::xml_node element) {
  const auto [x0, y0, r0] = numbersOf<3>(element, "from");
  const auto [x1, y1, r1] = numbersOf<3>(element, "to");
  // The sides are the common tangents of the two circles, and "lean" is the angle between the axis
  // and the radii that meet them: 90 degrees for equal radii, about 86 for radii 5 and 4 at a
  // distance of 14. The distance must be greater than the difference of the radii, or there is no
  // such angle.
  const double along = std::atan2(y1 - y0, x1 - x0), lean = std::acos((r0 - r1) / std::hypot(x1 - x0, y1 - y0));
  Points end, begin;
  arc(end, {x1, y1}, r1, along - lean, along + lean);
  // The full turn added to the end makes this arc go around the back of the first circle instead
  // of returning through its front.
  arc(begin, {x0, y0}, r0, along + lean, along - lean + TURN);
  Limb result{end, {}};
  result.all.insert(result.all.end(), begin.begin(), begin.end());
  if (!element.attribute("open").as_bool()) return result;
  result.line = begin;  // and along both sides
  // The line starts at the last point of the far arc, passes around the first circle and ends at
  // the first point of the far arc. Only that arc is left without a line.
  result.line.insert(result.line.begin(), end.back());
  result.line.push_back(end.front());
  return result;
}

}  // namespace

std::uint32_t Sketch::color(std::string_view text, const Palette& palette) {
  if (text.starts_with('#')) {
    // strtoul() reads on to the terminating zero, so the text must be a view of a whole C string,
    // as attribute values are.
    const auto value = std::uint32_t(std::strtoul(text.data() + 1, nullptr, 16));
    // Six digits get full alpha, eight bring their own: "#C04040" becomes 0xFFC04040.
    return text.size() > 7 ? value : 0xFF000000 | value;
  }
  const auto found = palette.find(text);
  if (found == palette.end()) throw std::runtime_error("no such colour: " + std::string(text));
  return found->second;
}

void Sketch::readPalette(const pugi::xml_node& element, Palette& palette) {
  // Entries are taken in order, so one may name a colour that stands before it.
  for (const pugi::xml_attribute entry : element.attributes()) palette[entry.name()] = color(entry.value(), palette);
}

Sketch::Sketch(const pugi::xml_node& element, const Palette& palette) : m_layers(1) { addChildren(element, palette); }

void Sketch::addChildren(const pugi::xml_node& element, const Palette& palette) {
  for (const pugi::xml_node child : element.children())
    if (child.type() == pugi::node_element) add(child, palette);
}

void Sketch::addCopies(const pugi::xml_node& element, const Palette& palette) {
  // Shifts add up when copies are nested: a place 10,0 within copies at -40,0 is drawn at -30,0.
  // The old shift is put back at the end, or the next sibling would be moved as well.
  const Point origin = m_shift;
  for (const Point& at : pointsOf(element, "at")) {
    m_shift = {origin.x + at.x, origin.y + at.y};
    addChildren(element, palette);
  }
  m_shift = origin;
}

// The palette is a copy, so the colours added here hold inside this part and not for what follows
// it.
void Sketch::addPart(const pugi::xml_node& element, Palette palette) {
  const auto isElement = [](const pugi::xml_node& node) { return node.type() == pugi::node_element; };
  // The search starts from the root element of the document, so a part can be used at any depth.
  const pugi::xml_node part =
      element.root().find_child(isElement).find_child_by_attribute("part", "name", element.attribute("of").value());
  if (!part) throw std::runtime_error("no such part: " + std::string(element.attribute("of").value()));
  for (const pugi::xml_attribute entry : element.attributes())
    if (const std::string_view name = entry.name(); name != "of" && name != "at")
      palette[entry.name()] = color(entry.value(), palette);
  const Point origin = m_shift;
  // Without places the part is drawn once, at the current shift.
  for (const Point& at : element.attribute("at") ? pointsOf(element, "at") : Points{{0, 0}}) {
    m_shift = {origin.x + at.x, origin.y + at.y};
    addChildren(part, palette);
  }
  m_shift = origin;
}

void Sketch::add(const pugi::xml_node& element, const Palette& palette) {
  const std::string_view kind = element.name();
  if (kind == "ellipse") return paint(ellipse(element), {}, element, palette);
  if (kind == "box") return paint(roundBox(element), {}, element, palette);
  if (kind == "blob") return paint(curveThrough(element, true), {}, element, palette);
  if (kind == "puff") return paint(puff(element), {}, element, palette);
  if (kind == "copies") return addCopies(element, palette);
  if (kind == "part") return addPart(element, palette);
  if (kind == "palette") return;
  if (kind == "glyph") return addGlyph(element, palette);
  if (kind == "limb") {
    const Limb made = limb(element);
    return paint(made.all, made.line, element, palette);
  }
  if (kind != "curve") throw std::runtime_error("nobody can draw <" + std::string(kind) + ">");
  const Points points = moved(curveThrough(element, false), m_shift);
  const double width = element.attribute("width").as_double(1.5);
  shape().path(points, false);
  shape().stroke(width, color(element.attribute("line").as_string("line"), palette), true, true);
  // A curve is stroked along its middle, so half the width lies on each side.
  cover(points, width / 2);
}

void Sketch::paint(Points outline, Points line, const pugi::xml_node& element, const Palette& palette) {
  outline = moved(std::move(outline), m_shift);
  line = moved(std::move(line), m_shift);
  const std::string_view lineColor = element.attribute("line").as_string("line");
  // The line must come before the fill. It is stroked at twice its width, and the fill then covers
  // the inner half, which leaves 1.3 units outside the figure.
  if (lineColor != "none") {
    shape().path(line.empty() ? outline : line, line.empty());
    shape().stroke(2 * OUTLINE, color(lineColor, palette), true, line.empty());
  }
  const std::uint32_t fill = color(element.attribute("fill").value(), palette);
  // The light is spread over the height of this figure alone, from its highest point to its
  // lowest, after the shift; a copy therefore looks the same at any height. The outline must have
  // at least one point.
  const auto [top, bottom] = std::ranges::minmax(outline, {}, &Point::y);
  shape().path(outline, true);
  // Parts that continue each other must not differ where they meet.
  if (element.attribute("flat").as_bool() || !line.empty()) shape().fill(fill);
  else shape().fill(mixed(fill, 0xFFF6DC, 0.16), mixed(fill, 0x50306A, 0.14), top.y, bottom.y);
  cover(outline, lineColor == "none" ? 0 : OUTLINE);
}

void Sketch::addGlyph(const pugi::xml_node& element, const Palette& palette) {
  const auto at = numbersOf<2>(element, "at");
  const double x = at[0] + m_shift.x, y = at[1] + m_shift.y;
  const auto [size] = numbersOf<1>(element, "size");
  const std::string_view line = element.attribute("line").as_string("line");
  Layer& layer = m_layers.back();
  // The bitmap is made at the scale of the picture: a size of 24 units gives an edge of 48 pixels.
  layer.glyph = outlinedGlyph(element.attribute("of").value(), int(std::ceil(size * SCALE)),
                              {line == "none" ? 0 : color(line, palette), OUTLINE * SCALE});
  // The place is the middle of the square: for 0,-10 and size 24 the corner is at -24,-44 pixels.
  layer.x = int(std::floor((x - size / 2) * SCALE));
  layer.y = int(std::floor((y - size / 2) * SCALE));
  cover({{x, y}}, size / 2);
  // Within a layer the glyph lies over the shapes, so whatever comes next needs a layer of its own
  // to lie over the glyph. The reference taken above may dangle from here on.
  m_layers.emplace_back();
}

// Rounds outwards and adds a pixel on each side: x = 10 with a margin of 1.3 reaches from pixel 16
// to 24. The box starts as the pixel at the origin and only grows, so it is not empty even for a
// sketch without figures.
void Sketch::cover(const Points& points, double margin) {
  for (const Point& point : points) {
    m_left = std::min(m_left, int(std::floor((point.x - margin) * SCALE)) - 1);
    m_top = std::min(m_top, int(std::floor((point.y - margin) * SCALE)) - 1);
    m_right = std::max(m_right, int(std::ceil((point.x + margin) * SCALE)) + 1);
    m_bottom = std::max(m_bottom, int(std::ceil((point.y + margin) * SCALE)) + 1);
  }
}

void Sketch::draw(platform::Bitmap& picture, int x, int y) const {
  // The corner of the box goes to x, y, so the origin of the sketch lies further in by the
  // distance between the two.
  draw(picture, {double(x - m_left), double(y - m_top)}, 1);
}

void Sketch::draw(platform::Bitmap& picture, Point origin, double zoom) const {
  draw(picture, platform::Transform2D{SCALE * zoom, 0, 0, SCALE * zoom, origin.x, origin.y});
}

void Sketch::draw(platform::Bitmap& picture, const platform::Transform2D& place) const {
  // Shapes are in units, but glyphs are already in pixels, so the scale is taken out of the
  // transform for them. At zoom 1 this leaves 1, and the bitmap is drawn at its own size.
  const double a = place.a / SCALE, b = place.b / SCALE, c = place.c / SCALE, d = place.d / SCALE;
  for (const Layer& layer : m_layers) {
    picture.draw(*layer.shape, place);
    if (layer.glyph)
      picture.draw(*layer.glyph,
                   {a, b, c, d, place.tx + a * layer.x + c * layer.y, place.ty + b * layer.x + d * layer.y},
                   a != 1 || d != 1);
  }
}

kv_Ref<platform::Bitmap> Sketch::picture(double scale) const {
  // At a scale of 1 the zoom is a half, and a box 48 pixels wide gives a picture of 24. Sizes are
  // rounded up, so nothing is cut off.
  const double zoom = scale / SCALE;
  const auto picture =
      kv_Make<platform::Bitmap>(int(std::ceil(width() * zoom)), int(std::ceil(height() * zoom)), true, 0);
  draw(*picture, {-m_left * zoom, -m_top * zoom}, zoom);
  return picture;
}

kv_Rectangle Sketch::box() const {
  // The conversion comes before the division, as whole numbers would lose half units: -3 pixels
  // are -1.5 units.
  return {double(m_left) / SCALE, double(m_top) / SCALE, double(width()) / SCALE, double(height()) / SCALE};
}
