#pragma once

#include <cstdint>
#include <pugixml.hpp>
#include <string>

#include "forge/pictures/sketch.h"
#include "platform/pictures/bitmap.h"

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
class Painter {
 public:
  explicit Painter(const std::string& source);
  pugi::xml_node root() const { return m_document.document_element(); }
  void paint(platform::Bitmap& picture, pugi::xml_node parts) const;

 private:
  std::uint32_t color(pugi::xml_node part, const char* attribute) const;
  void put(platform::Bitmap& picture, pugi::xml_node part) const;
  void fade(platform::Bitmap& picture, pugi::xml_node part) const;
  void write(platform::Bitmap& picture, pugi::xml_node part) const;

  const pugi::xml_document m_document;
  pugi::xml_document m_others;  // another source, whose colours and things serve here too
  const std::string m_source;
  Sketch::Palette m_palette;
};
