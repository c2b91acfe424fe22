#include "platform/text/fonts.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>
#include <tuple>

#include "platform/text/font_faces.h"

namespace platform {

namespace {

constexpr double LARGEST_SIZE = 256;
constexpr std::size_t MOST_FACES = 256;
constexpr std::string_view BOLD = " Bold";

struct State {
  std::map<std::tuple<std::string, double, bool, bool>, FontFace, std::less<>> faces;
};
State& state = *new State;

std::string familyOf(const std::string& name) {
  return name.ends_with(BOLD) ? name.substr(0, name.size() - BOLD.size()) : name;
}

const char* genericFamilyOf(const std::string& name) {
  return name == "_sans" ? "sans-serif" : name == "_serif" ? "serif" : name == "_typewriter" ? "monospace" : nullptr;
}

FontFace load(const TextFormat& format, double size) {
  PangoFontDescription* font = pango_font_description_new();
  const char* generic = genericFamilyOf(format.font);
  pango_font_description_set_family(font, generic ? generic : (familyOf(format.font) + ",Noto Sans CJK JP").c_str());
  pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
  if (format.bold || format.font.ends_with(BOLD)) pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
  if (format.italic) pango_font_description_set_style(font, PANGO_STYLE_ITALIC);

  // Not an empty line: that comes out too low in a font of pictures, which would be cut off.
  PangoLayout* blank = pango_layout_new(textContext());
  pango_layout_set_text(blank, " ", 1);
  pango_layout_set_font_description(blank, font);
  int height = 0;
  pango_layout_get_pixel_size(blank, nullptr, &height);
  const int ascent = PANGO_PIXELS(pango_layout_get_baseline(blank));
  g_object_unref(blank);
  return {font, double(ascent), double(height - ascent)};
}

}  // namespace

PangoContext* textContext() {
  static PangoContext* const context = [] {
    PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);  // texts lie over anything, at any place
    pango_cairo_context_set_font_options(made, options);
    cairo_font_options_destroy(options);
    return made;
  }();
  return context;
}

const FontFace& faceOf(const TextFormat& format) {
  const double size = format.size >= 1 ? std::min(format.size, LARGEST_SIZE) : 1;
  const auto key = std::tie(format.font, size, format.bold, format.italic);
  if (const auto found = state.faces.find(key); found != state.faces.end()) return found->second;
  if (state.faces.size() >= MOST_FACES) {
    for (const auto& [name, face] : state.faces) pango_font_description_free(face.description);
    state.faces.clear();
  }
  return state.faces.emplace(key, load(format, size)).first->second;
}

bool hasFont(const std::string& name) {
  return genericFamilyOf(name) || pango_font_map_get_family(pango_cairo_font_map_get_default(), familyOf(name).c_str());
}

std::vector<std::string> fontFamilies() {
  PangoFontFamily** families = nullptr;
  int count = 0;
  pango_font_map_list_families(pango_cairo_font_map_get_default(), &families, &count);
  std::vector<std::string> names;
  for (int index = 0; index < count; ++index) names.emplace_back(pango_font_family_get_name(families[index]));
  g_free(families);
  std::ranges::sort(names);
  return names;
}

}  // namespace platform
