/*
 * Shows a plain or HTML text through a single Pango layout and draws it into a bitmap. markupOf
 * rewrites HTML as Pango markup, and TextField::Layout builds the layout from the field's members.
 * That happens when a size, a line, a place or a picture is first asked for; setters that alter
 * the outcome call changed() to drop it. So a member must have its new value before layout() is
 * called, and a reference from layout() is good only until the next change.
 */
#include "platform/text_field.h"

#include <cairo.h>
#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

namespace {

constexpr double GUTTER = 2;

std::string familyOf(const std::string& font) {
  if (font == "_sans") return "sans-serif";
  if (font == "_serif") return "serif";
  if (font == "_typewriter") return "monospace";
  return font;
}

// Quotes are escaped as well, so the result fits both between tags and in an attribute. GLib
// allocates it, hence the g_free.
std::string escaped(const std::string& text) {
  char* const made = g_markup_escape_text(text.data(), gssize(text.size()));
  std::string result = made;
  g_free(made);
  return result;
}

// The character that an entity like "lt" or "#33" stands for; empty for what is none.
std::string entity(const std::string& name) {
  constexpr std::pair<std::string_view, std::string_view> known[] = {{"lt", "<"},    {"gt", ">"},   {"amp", "&"},
                                                                     {"quot", "\""}, {"apos", "'"}, {"nbsp", "\u00A0"}};
  for (const auto& [word, character] : known)
    if (word == name) return std::string(character);
  if (!name.starts_with('#')) return "";
  const bool hexadecimal = name.starts_with("#x");
  // For "#x41" two characters are skipped and "41" is read with base 16, which gives "A".
  const auto code = gunichar(std::strtoul(name.c_str() + (hexadecimal ? 2 : 1), nullptr, hexadecimal ? 16 : 10));
  char character[6];
  if (code == 0 || !g_unichar_validate(code)) return "";
  return {character, std::size_t(g_unichar_to_utf8(code, character))};
}

// What stands between tags, as it is read. A "&" that begins no entity stands for itself.
std::string unescaped(std::string text) {
  for (std::size_t at = 0; (at = text.find('&', at)) != text.npos; ++at) {
    const std::size_t end = text.find(';', at);
    // With no ";" behind this "&" there is none behind any later one either.
    if (end == text.npos) break;
    const std::string character = entity(text.substr(at + 1, end - at - 1));
    // The loop goes on behind the first byte put in, so a "&" that came from "&amp;" doesn't begin
    // another entity.
    if (!character.empty()) text.replace(at, end + 1 - at, character);
  }
  return text;
}

struct Tag {
  std::string name;  // in lower case, "/b" at an end
  std::map<std::string, std::string> attributes;
};

Tag readTag(const std::string& text) {
  Tag tag;
  std::size_t at = std::min(text.find_first_of(" /", 1), text.size());
  tag.name = text.substr(0, at);
  for (std::size_t sign; (sign = text.find('=', at)) != text.npos;) {
    // In font size="12" the name ends at 4, the sign is at 9 and the quotes at 10 and 13, which
    // gives "size" the value "12". A missing end quote lets the value run to the end of the tag.
    const std::size_t name = text.find_first_not_of(' ', at), quote = text.find_first_of("\"'", sign);
    if (quote == text.npos) break;
    const std::size_t end = std::min(text.find(text[quote], quote + 1), text.size());
    std::string key = text.substr(name, sign - name);
    std::ranges::transform(key, key.begin(), [](char c) { return char(g_ascii_tolower(c)); });
    tag.attributes[key] = text.substr(quote + 1, end - quote - 1);
    at = std::min(end + 1, text.size());
  }
  std::ranges::transform(tag.name, tag.name.begin(), [](char c) { return char(g_ascii_tolower(c)); });
  return tag;
}

// Bitmaps have red where Cairo has blue. Exchanging only the text's colour would miss the glyphs that bring their own.
void exchangeRedAndBlue(std::span<std::uint8_t> bytes) {
  // Each pixel has four bytes, so the size must be a multiple of four. Green and alpha stay where
  // they are.
  for (std::size_t i = 0; i < bytes.size(); i += 4) std::swap(bytes[i], bytes[i + 2]);
}

std::string spanOf(Tag& font) {
  std::string span = "<span";
  const auto add = [&](const char* attribute, const std::string& value) {
    // The values come from the HTML, and a quote or "<" in them would break the markup. Empty ones
    // are left out.
    if (!value.empty()) span += std::string(" ") + attribute + "=\"" + escaped(value) + '"';
  };
  add("foreground", font.attributes["color"]);
  add("face", font.attributes["face"].empty() ? "" : familyOf(font.attributes["face"]));
  // At the layout's resolution of 72 these points are pixels. Zero, negative sizes and what is no
  // number leave the size alone.
  if (const int size = std::atoi(font.attributes["size"].c_str()); size > 0) add("size", std::to_string(size) + "pt");
  return span + '>';
}

// As Pango reads it. Tags that it must not see fall away, and every one is closed.
std::string markupOf(const std::string& html) {
  std::string markup;
  std::vector<std::string> open;
  for (std::size_t at = 0; at < html.size();) {
    const std::size_t begin = std::min(html.find('<', at), html.size()), end = html.find('>', begin);
    // Entities are resolved first and then escaped for Pango, which doesn't know "&nbsp;". Without
    // a complete tag ahead, all the rest is text.
    markup += escaped(unescaped(html.substr(at, end == html.npos ? end : begin - at)));
    if (end == html.npos) break;
    Tag tag = readTag(html.substr(begin + 1, end - begin - 1));
    at = end + 1;
    if (tag.name == "br" || tag.name == "/p") markup += '\n';
    else if (tag.name == "b" || tag.name == "i" || tag.name == "u") {
      markup += '<' + tag.name + '>';
      open.push_back(tag.name);
    } else if (tag.name == "font") {
      markup += spanOf(tag);
      // A font tag without attributes also opens a span, so that its end tag finds its own
      // partner.
      open.push_back("span");
    } else if (!open.empty() && (tag.name == '/' + open.back() || (tag.name == "/font" && open.back() == "span"))) {
      // Only the innermost tag can be closed; other end tags are dropped, because Pango refuses
      // markup that is not properly nested.
      markup += "</" + open.back() + '>';
      open.pop_back();
    }
  }
  for (; !open.empty(); open.pop_back()) markup += "</" + open.back() + '>';
  // Keeps "<p>a</p>" from getting an empty second line.
  if (markup.ends_with('\n')) markup.pop_back();
  return markup;
}

}  // namespace

struct TextField::Layout {
  explicit Layout(const TextField& field) {
    PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
    pango_cairo_context_set_resolution(context, 72);  // a point is a pixel
    layout = pango_layout_new(context);
    g_object_unref(context);

    PangoFontDescription* font = pango_font_description_new();
    pango_font_description_set_family(font, familyOf(field.m_format.font).c_str());
    // An absolute size is in pixels already, so the resolution matters only to the sizes that
    // spanOf writes.
    pango_font_description_set_absolute_size(font, field.m_format.size * PANGO_SCALE);
    pango_font_description_set_weight(font, field.m_format.bold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_layout_set_font_description(layout, font);
    pango_font_description_free(font);

    pango_layout_set_single_paragraph_mode(layout, !field.m_multiline);
    pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
    // The gutter lies on both sides, so a width of 100 leaves 96 to the text. If no width is set,
    // Pango doesn't wrap.
    if (field.m_wordWrap) pango_layout_set_width(layout, int((field.m_width - 2 * GUTTER) * PANGO_SCALE));
    if (field.m_html.empty()) pango_layout_set_text(layout, field.m_text.data(), int(field.m_text.size()));
    else pango_layout_set_markup(layout, markupOf(field.m_html).c_str(), -1);
    pango_layout_get_pixel_size(layout, &width, &height);
  }
  ~Layout() { g_object_unref(layout); }
  Layout(const Layout&) = delete;
  Layout& operator=(const Layout&) = delete;

  PangoLayout* layout;
  int width = 0, height = 0;
};

// Both stand here because the unique_ptr can delete a Layout only where the type is complete.
TextField::TextField() = default;
TextField::~TextField() = default;
void TextField::changed() { m_layout.reset(); }

TextField::Layout& TextField::layout() const {
  if (!m_layout) m_layout = std::make_unique<Layout>(*this);
  return *m_layout;
}

void TextField::setText(std::string text) {
  // The same text is no reason to stop while HTML is set, as its formatting has to go.
  if (m_html.empty() && text == m_text) return;
  m_text = std::move(text);
  m_html.clear();
  changed();
}

void TextField::setHtmlText(std::string html) {
  // An empty m_html also stands for a plain text, so empty HTML must go on and clear that text.
  if (!html.empty() && html == m_html) return;
  m_html = std::move(html);
  changed();
  // The readable text is what Pango kept of the markup, so the layout is built at once here, after
  // changed() has dropped the old one.
  m_text = m_html.empty() ? "" : pango_layout_get_text(layout().layout);
}

void TextField::setFormat(Format format) {
  if (format == m_format) return;
  m_format = std::move(format);
  changed();
}

void TextField::setWordWrap(bool on) {
  if (std::exchange(m_wordWrap, on) != on) changed();
}
void TextField::setMultiline(bool on) {
  if (std::exchange(m_multiline, on) != on) changed();
}
// The layout doesn't depend on this; only width() and height() read it.
void TextField::setAutoSize(bool on) { m_autoSize = on; }

void TextField::setSize(double width, double height) {
  // The exchange must come first: behind m_wordWrap, it would not store the width of a field that
  // doesn't wrap. The height has no part in the layout.
  if (std::exchange(m_width, width) != width && m_wordWrap) changed();
  m_height = height;
}

// A wrapped text is broken to m_width, so that stays its width even with automatic size.
double TextField::width() const { return m_autoSize && !m_wordWrap ? layout().width + 2 * GUTTER : m_width; }
double TextField::height() const { return m_autoSize ? layout().height + 2 * GUTTER : m_height; }

int TextField::numLines() const { return pango_layout_get_line_count(layout().layout); }

TextField::Line TextField::line(int index) const {
  // Pango returns null for an index past the last line, so both ends of the range give an empty
  // Line.
  PangoLayoutLine* line = index < 0 ? nullptr : pango_layout_get_line_readonly(layout().layout, index);
  if (!line) return {};
  PangoRectangle logical;
  pango_layout_line_get_extents(line, nullptr, &logical);
  return {std::size_t(line->start_index), std::size_t(line->length), double(logical.height) / PANGO_SCALE};
}

// If the longest line takes 150 pixels in a field of 100, this is 54.
double TextField::maxScrollH() const { return std::max(0.0, layout().width + 2 * GUTTER - width()); }

int TextField::charAt(double x, double y) const {
  int index = 0, trailing = 0;
  const bool inside = pango_layout_xy_to_index(layout().layout, int((x - GUTTER) * PANGO_SCALE),
                                               int((y - GUTTER) * PANGO_SCALE), &index, &trailing);
  // Pango sets the index to the nearest place even when the point is outside, so its answer
  // decides.
  return inside ? index : -1;
}

kv_Ref<Bitmap> TextField::draw() const {
  // At least one pixel each way, as an empty field may have no size.
  const int across = std::max(1, int(std::ceil(width()))), down = std::max(1, int(std::ceil(height())));
  auto bitmap = kv_Make<Bitmap>(across, down, true, 0);
  // Cairo draws straight into the bitmap's bytes, in rows of four bytes a pixel without padding,
  // so the bitmap must outlive the surface.
  cairo_surface_t* surface =
      cairo_image_surface_create_for_data(bitmap->bytes().data(), CAIRO_FORMAT_ARGB32, across, down, across * 4);
  cairo_t* cairo = cairo_create(surface);
  const auto setColor = [&](std::uint32_t rgb) {
    cairo_set_source_rgb(cairo, (rgb >> 16 & 0xFF) / 255.0, (rgb >> 8 & 0xFF) / 255.0, (rgb & 0xFF) / 255.0);
  };
  if (background) {
    setColor(backgroundColor);
    cairo_paint(cairo);
  }
  // Holds for text without a colour of its own; the foreground of a span goes before it.
  setColor(m_format.color);
  cairo_move_to(cairo, GUTTER, GUTTER);
  pango_cairo_show_layout(cairo, layout().layout);
  // Cairo must be done with the bytes before they are changed behind its back.
  cairo_destroy(cairo);
  cairo_surface_destroy(surface);
  exchangeRedAndBlue(bitmap->bytes());
  return bitmap;
}

// The far edges are outside, and the whole rectangle counts, not just the glyphs. With automatic
// size, asking may build the layout.
DisplayObject* TextField::targetAt(double px, double py) {
  return mouseEnabled && px >= 0 && py >= 0 && px < width() && py < height() ? this : nullptr;
}

}  // namespace platform
