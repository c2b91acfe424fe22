/*
 * Builds a Prop from its XML element, all in the constructor: colours, blocked ground and leans
 * are each worked out by a helper.
 */
#include "forge/figures/prop.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <pugixml.hpp>

namespace {

Sketch::Palette paletteOf(pugi::xml_node prop) {
  Sketch::Palette palette;
  for (const pugi::xml_node holder : {prop.parent(), prop}) Sketch::readPalette(holder.child("palette"), palette);
  return palette;
}

kv_Rectangle footOf(pugi::xml_node prop) {
  const std::string_view text = prop.attribute("foot").value();
  if (text.empty()) return {};
  const auto [width, depth] = numbersOf<2>(prop, "foot");
  // Two commas mean a third number, which shifts the middle: "48,32,10" gives {-24, -6, 48, 32}.
  const double behind = std::ranges::count(text, ',') > 1 ? numbersOf<3>(prop, "foot")[2] : 0;
  return {-width / 2, behind - depth / 2, width, depth};
}

double leanOf(pugi::xml_node prop, const char* attribute) {
  // Degrees become a slope: 45 would shift the top sideways by the full height.
  return std::tan(prop.attribute(attribute).as_double() * std::numbers::pi / 180);
}

}  // namespace

Prop::Prop(const pugi::xml_node& element)
    : name(element.attribute("name").value()),
      sketch(element, paletteOf(element)),
      foot(footOf(element)),
      sway(leanOf(element, "sway")),
      work(leanOf(element, "work")) {}
