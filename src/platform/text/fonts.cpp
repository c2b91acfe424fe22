/*
 * Turns text formats into Pango font descriptions with fixed line measures, and answers which
 * fonts there are. faceOf() looks in a bounded cache and has load() measure a missing face in the
 * shared textContext(). Since a full cache is emptied at once, a face is good only until the next
 * faceOf(). With SANITIZED, the functions at the end take the place of fontconfig's and one of
 * GLib's, to keep the leak check and threads cheap.
 */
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
  // By font name, size, bold and italic. The transparent comparison lets a tuple of references be
  // looked up without copying the name.
  std::map<std::tuple<std::string, double, bool, bool>, FontFace, std::less<>> faces;
};
// Never destroyed, so the descriptions stay reachable until the process ends.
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
  // "Arial Bold" becomes the families "Arial,Noto Sans CJK JP", and its ending turns into a weight
  // below. The second family serves characters that the first lacks. Pango copies the text, so the
  // temporary may go.
  pango_font_description_set_family(font, generic ? generic : (familyOf(format.font) + ",Noto Sans CJK JP").c_str());
  // Absolute sizes are in Pango's units, 1024 to a pixel: 12 pixels are 12288.
  pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
  if (format.bold || format.font.ends_with(BOLD)) pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);
  if (format.italic) pango_font_description_set_style(font, PANGO_STYLE_ITALIC);

  // Not an empty line: that comes out too low in a font of pictures, which would be cut off.
  PangoLayout* blank = pango_layout_new(textContext());
  pango_layout_set_text(blank, " ", 1);
  pango_layout_set_font_description(blank, font);
  int height = 0;
  pango_layout_get_pixel_size(blank, nullptr, &height);
  // The baseline comes in Pango's units and is rounded to pixels. The descent takes what is left
  // of the height, so both add up to it: a baseline of 11000 gives an ascent of 11, and a height
  // of 15 then a descent of 4.
  const int ascent = PANGO_PIXELS(pango_layout_get_baseline(blank));
  g_object_unref(blank);
  return {font, double(ascent), double(height - ascent)};
}

}  // namespace

PangoContext* textContext() {
  // One for the whole run, so that measuring and drawing agree on the font options.
  static PangoContext* const context = [] {
    PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);  // texts lie over anything, at any place
    pango_cairo_context_set_font_options(made, options);
    // The context has a copy of its own.
    cairo_font_options_destroy(options);
    return made;
  }();
  return context;
}

const FontFace& faceOf(const TextFormat& format) {
  // Held between 1 and 256 before it becomes part of the key, so that all sizes beyond a limit
  // share a face: 300 becomes 256, and 0.5 becomes 1. A size that is not a number fails the
  // comparison and also gives 1.
  const double size = format.size >= 1 ? std::min(format.size, LARGEST_SIZE) : 1;
  const auto key = std::tie(format.font, size, format.bold, format.italic);
  if (const auto found = state.faces.find(key); found != state.faces.end()) return found->second;
  // Continuously scaled text could ask for ever new sizes. The cache owns the descriptions, so
  // they are freed before their entries go; nobody else may free them.
  if (state.faces.size() >= MOST_FACES) {
    for (const auto& [name, face] : state.faces) pango_font_description_free(face.description);
    state.faces.clear();
  }
  // Here the key's references are copied into a tuple that owns its name.
  return state.faces.emplace(key, load(format, size)).first->second;
}

bool hasFont(const std::string& name) {
  // The three generic names count as present without a question to the system. For others " Bold"
  // is cut off first, as it is part of no family here.
  return genericFamilyOf(name) || pango_font_map_get_family(pango_cairo_font_map_get_default(), familyOf(name).c_str());
}

std::vector<std::string> fontFamilies() {
  PangoFontFamily** families = nullptr;
  int count = 0;
  pango_font_map_list_families(pango_cairo_font_map_get_default(), &families, &count);
  std::vector<std::string> names;
  for (int index = 0; index < count; ++index) names.emplace_back(pango_font_family_get_name(families[index]));
  // Only the array is the caller's; the families belong to the font map.
  g_free(families);
  std::ranges::sort(names);
  return names;
}

}  // namespace platform

#ifdef SANITIZED

#include <dlfcn.h>
#include <fontconfig/fontconfig.h>
#include <sanitizer/lsan_interface.h>

#include <cstdarg>

// The leak check cannot follow fontconfig's pointers, and would start a symbolizer in each test to tell whose memory
// that is. A library calls a function of the program before another library's of the same name.
#define NO_LEAK(function, parameters, arguments)                               \
  extern "C" auto function parameters->decltype(function arguments) {          \
    static const auto real = decltype(&function)(dlsym(RTLD_NEXT, #function)); \
    const __lsan::ScopedDisabler disabler;                                     \
    return real arguments;                                                     \
  }

// Each of these looks up the real function once, behind the program's own, and calls it while
// leaks are not recorded for this thread.
NO_LEAK(FcInit, (), ())
NO_LEAK(FcFontSetList, (FcConfig * config, FcFontSet** sets, int count, FcPattern* pattern, FcObjectSet* objects),
        (config, sets, count, pattern, objects))
NO_LEAK(FcFontSetMatch, (FcConfig * config, FcFontSet** sets, int count, FcPattern* pattern, FcResult* result),
        (config, sets, count, pattern, result))
NO_LEAK(FcFontSetSort,
        (FcConfig * config, FcFontSet** sets, int count, FcPattern* pattern, FcBool trim, FcCharSet** covered,
         FcResult* result),
        (config, sets, count, pattern, trim, covered, result))
NO_LEAK(FcFontRenderPrepare, (FcConfig * config, FcPattern* pattern, FcPattern* font), (config, pattern, font))
NO_LEAK(FcConfigSubstitute, (FcConfig * config, FcPattern* pattern, FcMatchKind kind), (config, pattern, kind))
NO_LEAK(FcDefaultSubstitute, (FcPattern * pattern), (pattern))
NO_LEAK(FcPatternDuplicate, (const FcPattern* pattern), (pattern))
NO_LEAK(FcPatternVaBuild, (FcPattern * pattern, va_list values), (pattern, values))
NO_LEAK(FcPatternAddBool, (FcPattern * pattern, const char* key, FcBool value), (pattern, key, value))
NO_LEAK(FcPatternAddDouble, (FcPattern * pattern, const char* key, double value), (pattern, key, value))
NO_LEAK(FcPatternAddInteger, (FcPattern * pattern, const char* key, int value), (pattern, key, value))
NO_LEAK(FcPatternAddMatrix, (FcPattern * pattern, const char* key, const FcMatrix* value), (pattern, key, value))
NO_LEAK(FcPatternAddString, (FcPattern * pattern, const char* key, const FcChar8* value), (pattern, key, value))

extern "C" FcPattern* FcPatternBuild(FcPattern* pattern, ...) {
  // Variable arguments can't be passed on as they are, so they travel as a list through the
  // wrapper above, which also keeps them from the leak check.
  va_list values;
  va_start(values, pattern);
  FcPattern* const built = FcPatternVaBuild(pattern, values);
  va_end(values);
  return built;
}

// Pango sorts the fonts for each size in threads of their own, and a thread is dear with the sanitizers.
extern "C" GThread* g_thread_new(const char* name, GThreadFunc work, void* data) {
  static const auto real = decltype(&g_thread_new)(dlsym(RTLD_NEXT, "g_thread_new"));
  const std::string_view task = name ? name : "";
  // Other threads start as usual; only Pango's two font tasks run at once, in the caller, and are
  // done before this returns.
  if (task != "[pango] FcFontSetMatch" && task != "[pango] FcFontSetSort") return real(name, work, data);
  work(data);
  // The caller expects a reference of its own to release, so it gets one to the current thread.
  return g_thread_ref(g_thread_self());
}

#endif
