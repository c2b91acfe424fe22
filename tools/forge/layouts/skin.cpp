/*
 * Reads the skin file into named text styles, looks and button styles, and finds them again by
 * name. Elements are handled in the order of the file, and names are resolved at once: a colour
 * must be in the palette before it is used, and a look or text style must precede the button that
 * names it. Every attribute is taken out as it is read, so that one left over can be reported.
 * Button styles and callers hold pointers or references into the maps, whose entries stay where
 * they are as others are added.
 */
#include "forge/layouts/skin.h"

#include <fmt/format.h>

#include <sstream>

namespace layouts {

namespace {

// Masks off the alpha, since text colours are kept without one.
constexpr std::uint32_t RGB = 0xFFFFFF;

template <class Map>
const auto& named(const Map& map, std::string_view what, std::string_view name) {
  const auto found = map.find(name);
  if (found == map.end()) throw unknown(what, name, map);
  return found->second;
}

template <class Map>
auto& added(Map& map, const std::string& name) {
  // A name that is already taken fails instead of replacing the earlier entry, to which a button
  // may already point.
  const auto [entry, isNew] = map.try_emplace(name);
  if (!isNew || name.empty()) throw std::runtime_error("it needs a name of its own, not \"" + name + '"');
  return entry->second;
}

}  // namespace

Skin::Skin(const SourceFile& file) {
  for (const pugi::xml_node element : file.root().children()) {
    const std::string_view kind = element.name();
    const Origin origin{&file, element};
    // Skipped before its attributes are looked at, so they are not checked here.
    if (kind == "block") continue;
    origin.at([&] {
      if (kind == "palette") return Sketch::readPalette(element, m_palette);
      Attributes attributes;
      // Copied so that reading can take them away one by one, which the check at the end relies
      // on.
      for (const pugi::xml_attribute attribute : element.attributes())
        attributes.set(attribute.name(), attribute.value());
      const std::string name = attributes.take("name", "");
      if (kind == "text") addText(name, attributes);
      else if (kind == "button") addButton(name, attributes);
      else if (kind == "box") readBox(addLook(name, attributes, origin), attributes);
      else if (kind != "sketch") throw std::runtime_error(fmt::format("a skin has no <{}>", kind));
      else if (!attributes.has("size")) throw std::runtime_error("a sketch needs a size");
      else addLook(name, attributes, origin).sketch.emplace(element, m_palette);
      // Catches misspelt attributes and those that belong to another kind of element, naming the
      // first in the map.
      if (!attributes.left().empty())
        throw std::runtime_error(fmt::format("<{}> has no attribute {}", kind, attributes.left().begin()->first));
    });
  }
}

const TextStyle& Skin::text(std::string_view name) const { return named(m_texts, "text style", name); }
const Look& Skin::look(std::string_view name) const { return named(m_looks, "look", name); }
const ButtonStyle& Skin::button(std::string_view name) const { return named(m_buttons, "button look", name); }

void Skin::addText(const std::string& name, Attributes& attributes) {
  // The values on the right are worked out before the entry is added, so a bad colour leaves no
  // half-made style behind.
  TextStyle& style = added(m_texts, name) = {.font = attributes.take("font", "basicfont"),
                                             .size = attributes.takeNumber("size", 20),
                                             .color = color(attributes.take("color", "ink")) & RGB,
                                             .met = color(attributes.take("met", "good")) & RGB,
                                             .unmet = color(attributes.take("unmet", "bad")) & RGB};
  if (const auto glow = attributes.take("glow")) style.glow = color(*glow) & RGB;
  // Splits at commas and keeps the order: "ink,good" adds two colours.
  std::istringstream more(attributes.take("more", ""));
  for (std::string next; std::getline(more, next, ',');) style.more.push_back(color(next) & RGB);
}

void Skin::addButton(const std::string& name, Attributes& attributes) {
  const auto disabled = attributes.take("disabled");
  // Without a look of its own the button uses the one that shares its name. Both looks and the
  // text style are stored as pointers to the skin's entries.
  added(m_buttons, name) = {&look(attributes.take("look", name)), disabled ? &look(*disabled) : nullptr,
                            &text(attributes.take("text", ""))};
}

Look& Skin::addLook(const std::string& name, Attributes& attributes, const Origin& origin) {
  Look& look = added(m_looks, name) = {.name = name,
                                       .origin = origin,
                                       .number = attributes.takeNumber("number", 0),
                                       .icon = attributes.take("icon", "")};
  const std::vector<int> size = attributes.takeNumbers("size");
  // Both sides must be above 0, because pictures are scaled by dividing by them. A size may be
  // left out, but not for an icon.
  if (size.size() == 2 && size[X] > 0 && size[Y] > 0) look.size = {size[X], size[Y]};
  else if (!size.empty() || !look.icon.empty()) throw std::runtime_error("its size is \"WIDTH,HEIGHT\"");
  return look;
}

void Skin::readBox(Look& box, Attributes& attributes) const {
  const std::vector<int> radii = attributes.takeNumbers("radius");
  if (radii.size() == 1) box.radii.fill(radii[0]);
  else if (radii.size() == 4) std::ranges::copy(radii, box.radii.begin());
  else if (!radii.empty()) throw std::runtime_error("radius is one number, or four from the top left clockwise");
  const std::string fill = attributes.take("fill", "#00000000");
  box.fill = color(fill);
  // Without "to" both ends have the same colour, which makes the fill plain.
  box.to = color(attributes.take("to", fill));
  // Naming a line colour sets a width of 2, which the next line uses as its default; so this order
  // matters, and "width" can still override it.
  if (const auto line = attributes.take("line")) box.line = color(*line), box.lineWidth = 2;
  box.lineWidth = attributes.takeNumber("width", box.lineWidth);
  box.lip = attributes.takeNumber("lip", 0);
}

}  // namespace layouts
