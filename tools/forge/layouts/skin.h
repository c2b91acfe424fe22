#pragma once

#include <array>
#include <cstdint>

#include "forge/layouts/element.h"
#include "forge/pictures/sketch.h"

namespace layouts {

enum Axis { X, Y };
using Pair = std::array<int, 2>;  // by axis

struct TextStyle {
  std::string font;
  int size;
  std::uint32_t color, met, unmet;  // RGB
  std::optional<std::uint32_t> glow;
  std::vector<std::uint32_t> more;  // from format 3 on
};

// A rounded box, or a sketch. Colours are ARGB.
struct Look {
  std::string name;
  Origin origin;
  std::optional<Pair> size;  // a sketch has one; a box without one stretches
  int number = 0;            // the cell or template at which code expects it
  std::string icon;          // or the icon: "ETC_64 130"

  std::optional<Sketch> sketch;
  std::array<int, 4> radii{};  // clockwise from the top left
  std::uint32_t fill = 0, to = 0, line = 0;
  int lineWidth = 0, lip = 0;

  Pair firstCorner() const;  // what does not stretch at the left and the top
  Pair lastCorner() const;
  kv_Ref<platform::Bitmap> picture(Pair size) const;
};

struct ButtonStyle {
  const Look *look, *disabled;  // without the second it turns grey
  const TextStyle* text;
};

// The one look of all screens: skin.xml. What is asked for by a name that it lacks is a std::runtime_error.
class Skin {
 public:
  explicit Skin(const SourceFile& file);

  const TextStyle& text(std::string_view name) const;
  const Look& look(std::string_view name) const;
  const ButtonStyle& button(std::string_view name) const;
  std::uint32_t color(std::string_view name) const { return Sketch::color(name, m_palette); }

  const auto& looks() const { return m_looks; }

 private:
  void addText(const std::string& name, Attributes& attributes);
  void addButton(const std::string& name, Attributes& attributes);
  Look& addLook(const std::string& name, Attributes& attributes, const Origin& origin);
  void readBox(Look& box, Attributes& attributes) const;

  Sketch::Palette m_palette;
  std::map<std::string, TextStyle, std::less<>> m_texts;
  std::map<std::string, Look, std::less<>> m_looks;
  std::map<std::string, ButtonStyle, std::less<>> m_buttons;
};

}  // namespace layouts
