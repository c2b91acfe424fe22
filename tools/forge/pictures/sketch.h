#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "forge/pictures/curves.h"
#include "platform/pictures/bitmap.h"
#include "platform/pictures/shape.h"

namespace pugi {
class xml_node;
}

// Simple figures, described in XML, as pictures: soft shapes with a dark outline, lighter at the top.
//   <ellipse at="0,-20" size="12,9" turn="10" fill="skin"/>
//   <limb from="0,0,5" to="0,14,4" open="true" fill="skin"/>          two circles and what lies between; no outline at
//                                                                     the second if open: there it covers another limb
//   <blob points="-9,0 -7,-12! 7,-12 9,0" fill="#C04040"/>            a closed curve through the points; "!": a corner
//   <curve points="-4,2 0,4 4,2" width="1.5" line="line"/>            an open one
//   <box at="0,0" size="40,12" radius="6" fill="paper"/>              with round corners; size: half its sides
//   <puff at="0,-90" size="60,40" bumps="9" fill="leaf"/>             an ellipse with a rim like a cloud's
//   <copies at="-40,0 40,0">…</copies>                                what it holds, moved to each of these places
//   <part of="window" at="-40,0 40,0" frame="teal"/>                  likewise a <part name="window"> of the root,
//                                                                     with further colours for its palette
//   <glyph of="🍄" at="0,-10" size="24"/>                             for small things, in a square of that side
// Colours are #RRGGBB, #AARRGGBB or a name of the palette. What is filled has an outline in the colour "line", unless
// line="none"; flat="true" leaves the light out.
class Sketch {
 public:
  using Palette = std::map<std::string, std::uint32_t, std::less<>>;
  static void readPalette(const pugi::xml_node& element, Palette& palette);
  static std::uint32_t color(std::string_view text, const Palette& palette);
  static constexpr int SCALE = 2;  // pixels of the picture for a unit

  Sketch(const pugi::xml_node& element, const Palette& palette);

  // The whole pixels that it takes, and where its origin lies in them.
  int width() const { return m_right - m_left; }
  int height() const { return m_bottom - m_top; }
  int originX() const { return -m_left; }
  int originY() const { return -m_top; }
  void draw(platform::Bitmap& picture, int x, int y) const;                        // its top-left corner
  kv_Ref<platform::Bitmap> picture(double scale = SCALE) const;                    // with so many pixels for a unit
  void draw(platform::Bitmap& picture, Point origin, double zoom) const;           // at zoom 1 a unit is SCALE pixels
  void draw(platform::Bitmap& picture, const platform::Transform2D& place) const;  // from units to its pixels
  kv_Rectangle box() const;  // the same in units, around the origin

 private:
  void addChildren(const pugi::xml_node& element, const Palette& palette);
  void addCopies(const pugi::xml_node& element, const Palette& palette);
  void addPart(const pugi::xml_node& element, Palette palette);
  void add(const pugi::xml_node& element, const Palette& palette);
  void paint(Points outline, Points line, const pugi::xml_node& element, const Palette& palette);
  void addGlyph(const pugi::xml_node& element, const Palette& palette);
  platform::Shape& shape() { return *m_layers.back().shape; }
  void cover(const Points& points, double margin);

  struct Layer {  // shapes, and over them a glyph with its top-left corner, in pixels from the origin
    kv_Ref<platform::Shape> shape = kv_Make<platform::Shape>();
    kv_Ref<platform::Bitmap> glyph;
    int x = 0, y = 0;
  };
  std::vector<Layer> m_layers;
  Point m_shift{0, 0};  // of the copy that is being added
  int m_left = 0, m_top = 0, m_right = 1, m_bottom = 1;
};
