#include "platform/web/page_document.h"

#include <glib.h>
#include <litehtml/litehtml.h>
// These need the one above.
#include <litehtml/el_anchor.h>
#include <litehtml/el_base.h>
#include <litehtml/el_body.h>
#include <litehtml/el_break.h>
#include <litehtml/el_div.h>
#include <litehtml/el_font.h>
#include <litehtml/el_image.h>
#include <litehtml/el_link.h>
#include <litehtml/el_para.h>
#include <litehtml/el_table.h>
#include <litehtml/el_td.h>
#include <litehtml/el_title.h>
#include <litehtml/el_tr.h>

#include <deque>
#include <set>

#include "platform/web/address.h"
#include "platform/web/page_canvas.h"
#include "platform/web/page_files.h"
#include "platform/web/page_font.h"
#include "platform/web/page_limits.h"

namespace litehtml {

// The only element whose header the package leaves out.
class el_li : public html_tag {
 public:
  explicit el_li(const std::shared_ptr<document>& document);
  int render(int x, int y, int width, bool isSecondPass) override;

 private:
  bool m_index_initialized;
};

}  // namespace litehtml

namespace platform::web {

namespace {

constexpr int WIDEST_SPAN = 100, FONT_SIZE = 16, DPI = 96;

constexpr char DEFAULT_STYLE[] = R"(
html, body, div, p, h1, h2, h3, h4, h5, h6, ul, ol, dl, dt, dd, pre, hr, form, center, blockquote, address, fieldset,
header, footer, main, nav, section, article, aside, figure, figcaption { display: block }
head, title, meta, link, base, style, script, template, select, textarea, input[type=hidden] { display: none }
html { width: 100% }
body { margin: 8px }
p, ul, ol, dl, pre { margin: 1em 0 }
blockquote, figure { margin: 1em 40px }
dd { margin-left: 40px }
h1 { font-size: 2em; margin: 0.67em 0 }
h2 { font-size: 1.5em; margin: 0.83em 0 }
h3 { font-size: 1.17em; margin: 1em 0 }
h4, h5, h6 { margin: 1.33em 0 }
h1, h2, h3, h4, h5, h6, b, strong, th { font-weight: bold }
i, em, cite { font-style: italic }
u, ins { text-decoration: underline }
s, strike, del { text-decoration: line-through }
small, sub, sup { font-size: 0.83em }
sub { vertical-align: sub }
sup { vertical-align: super }
pre, code, tt { font-family: monospace }
pre { white-space: pre }
center, th { text-align: center }
a[href] { color: #0645ad; text-decoration: underline }
br { display: inline-block }
hr { margin: 0.5em 0; border-top: 1px solid #999 }
img { display: inline-block }
ul, ol { padding-left: 40px }
ul { list-style-type: disc }
ol { list-style-type: decimal }
li { display: list-item }
li ul, li ol { margin: 0 }
table { display: table; border-collapse: separate; border-spacing: 2px }
caption { display: table-caption }
thead, tbody, tfoot { display: table-row-group; vertical-align: middle }
tr { display: table-row; vertical-align: inherit }
td, th { display: table-cell; vertical-align: inherit; padding: 1px }
table[border] td, table[border] th { border: 1px solid #999 }
input, button { display: inline-block; vertical-align: middle; color: #000; border: 1px solid #767676; border-radius: 3px }
input { width: 12em; height: 1.7em; padding: 0 2px; background-color: #fff }
button { padding: 0.2em 0.8em; text-align: center; background-color: #efefef }
)";

litehtml::context& defaults() {
  static litehtml::context& context = *[] {
    auto* const made = new litehtml::context;
    made->load_master_stylesheet(DEFAULT_STYLE);
    return made;
  }();
  return context;
}

template <class Element>
class Corrected final : public Element {
 public:
  using Element::Element;

  // Each word of a selector may multiply the time of its search, which takes no memory.
  using Element::select;
  int select(const litehtml::css_selector& selector, bool withPseudo) override {
    PageLimits::ask();
    return Element::select(selector, withPseudo);
  }
  // The library looks for the parent of whatever is a part of a table, also of the root.
  const char* get_style_property(const char* name, bool isInherited, const char* otherwise) const override {
    if (!this->have_parent() && name == std::string_view("display")) return "block";
    return Element::get_style_property(name, isInherited, otherwise);
  }
  void set_attr(const char* name, const char* value) override {
    if (name != std::string_view("colspan") && name != std::string_view("rowspan"))
      return Element::set_attr(name, value);
    Element::set_attr(name, std::to_string(std::clamp<long>(std::strtol(value, nullptr, 10), 1, WIDEST_SPAN)).c_str());
  }
};

template <class Element>
litehtml::element::ptr make(const litehtml::document::ptr& document) {
  return std::make_shared<Corrected<Element>>(document);
}

PageFont& fontOf(litehtml::uint_ptr handle) { return *reinterpret_cast<PageFont*>(handle); }

}  // namespace

// What the library asks of the program around it.
class PageDocument::Host final : public litehtml::document_container {
 public:
  using Handle = litehtml::uint_ptr;

  Host(std::string address, PageFiles& files, int width, int height)
      : base(std::move(address)), window(0, 0, width, height), m_files(files) {}

  std::string base;
  litehtml::position window;
  PageCanvas* canvas = nullptr;  // while it draws
  litehtml::document::ptr document;

 private:
  // --- Texts ---

  Handle create_font(const char* families, int size, int weight, litehtml::font_style style, unsigned lines,
                     litehtml::font_metrics* metrics) override {
    const TextFormat format{.size = double(size),
                            .bold = weight >= 600,
                            .italic = style == litehtml::fontStyleItalic,
                            .underline = (lines & litehtml::font_decoration_underline) != 0};
    PageFont& font = m_fonts.emplace_back(families, format, lines & litehtml::font_decoration_linethrough);
    metrics->ascent = font.ascent(), metrics->descent = font.descent();
    metrics->height = font.ascent() + font.descent();
    metrics->x_height = font.ascent() / 2;
    metrics->draw_spaces = font.hasLine();
    return reinterpret_cast<Handle>(&font);
  }
  void delete_font(Handle) override {}  // they go with this object
  // A size of 0 has no font.
  int text_width(const char* word, Handle font) override {
    PageLimits::ask();
    return font ? fontOf(font).widthOf(word) : 0;
  }
  void split_text(const char* text, const PieceCall& onWord, const PieceCall& onBlank) override {
    splitIntoWords(text, onWord, onBlank);
  }
  void transform_text(std::string& text, litehtml::text_transform how) override {
    if (how == litehtml::text_transform_capitalize && !text.empty()) text[0] = g_ascii_toupper(text[0]);
    if (how == litehtml::text_transform_uppercase) std::ranges::transform(text, text.begin(), g_ascii_toupper);
    if (how == litehtml::text_transform_lowercase) std::ranges::transform(text, text.begin(), g_ascii_tolower);
  }
  int pt_to_px(int points) const override { return int(std::int64_t(points) * DPI / 72); }
  int get_default_font_size() const override { return FONT_SIZE; }
  const char* get_default_font_name() const override { return "sans-serif"; }

  // --- Styles and pictures ---

  std::string whole(const std::string& reference, const char* from) const {
    return resolve(from && *from ? from : base, reference);
  }
  void set_base_url(const char* reference) override {
    if (reference) base = resolve(base, reference);
  }
  void import_css(std::string& text, const std::string& reference, std::string& from) override {
    from = whole(reference, from.c_str());
    if (m_imported.insert(from).second) text = m_files.style(from);
  }
  void load_image(const char* reference, const char* from, bool) override { m_files.picture(whole(reference, from)); }
  void get_image_size(const char* reference, const char* from, litehtml::size& size) override {
    const Pixels& picture = m_files.picture(whole(reference, from));
    size.width = picture.width, size.height = picture.height;
  }

  // --- Drawing ---

  void draw_text(Handle, const char* word, Handle font, litehtml::web_color color,
                 const litehtml::position& place) override {
    if (font) canvas->text(word, fontOf(font), color, place);
  }
  void draw_background(Handle, const litehtml::background_paint& paint) override {
    canvas->background(paint,
                       paint.image.empty() ? nullptr : &m_files.picture(whole(paint.image, paint.baseurl.c_str())));
  }
  void draw_borders(Handle, const litehtml::borders& borders, const litehtml::position& box, bool) override {
    canvas->borders(borders, box);
  }
  void draw_list_marker(Handle, const litehtml::list_marker& marker) override { canvas->marker(marker); }
  void set_clip(const litehtml::position& box, const litehtml::border_radiuses& corners, bool, bool) override {
    canvas->pushClip(box, corners);
  }
  void del_clip() override { canvas->popClip(); }

  // --- The rest ---

  litehtml::element::ptr create_element(const char* tag, const litehtml::string_map&,
                                        const litehtml::document::ptr& owner) override {
    using Make = litehtml::element::ptr (*)(const litehtml::document::ptr&);
    static const std::map<std::string_view, Make> SPECIAL{
        {"a", make<litehtml::el_anchor>},  {"base", make<litehtml::el_base>},   {"body", make<litehtml::el_body>},
        {"br", make<litehtml::el_break>},  {"div", make<litehtml::el_div>},     {"font", make<litehtml::el_font>},
        {"img", make<litehtml::el_image>}, {"li", make<litehtml::el_li>},       {"link", make<litehtml::el_link>},
        {"p", make<litehtml::el_para>},    {"table", make<litehtml::el_table>}, {"td", make<litehtml::el_td>},
        {"th", make<litehtml::el_td>},     {"title", make<litehtml::el_title>}, {"tr", make<litehtml::el_tr>}};
    if (tag == std::string_view("style")) return nullptr;
    const auto found = SPECIAL.find(tag);
    return found == SPECIAL.end() ? make<litehtml::html_tag>(owner) : found->second(owner);
  }
  void get_client_rect(litehtml::position& client) const override { client = window; }
  void get_media_features(litehtml::media_features& media) const override {
    media.type = litehtml::media_type_screen;
    media.width = media.device_width = window.width;
    media.height = media.device_height = window.height;
    media.color = 8, media.resolution = DPI;
  }
  void get_language(std::string&, std::string&) const override {}
  void set_caption(const char*) override {}
  void set_cursor(const char*) override {}
  void link(const litehtml::document::ptr&, const litehtml::element::ptr&) override {}
  void on_anchor_click(const char*, const litehtml::element::ptr&) override {}  // Page::click() finds links itself

  PageFiles& m_files;
  std::deque<PageFont> m_fonts;
  std::set<std::string> m_imported;  // each once: a style may import itself
};

PageDocument::PageDocument(const std::string& html, const std::string& address, PageFiles& files, int width, int height)
    : m_host(std::make_unique<Host>(address, files, width, height)) {
  const PageLimits limits;
  m_host->document = litehtml::document::createFromUTF8(html.c_str(), m_host.get(), &defaults());
}

PageDocument::~PageDocument() { m_host->document = nullptr; }  // it calls its host to the last

void PageDocument::layOut(int width, int height) {
  const PageLimits limits;
  m_host->window = {0, 0, width, height};
  m_host->document->media_changed();
  m_host->document->render(width);
}

void PageDocument::draw(Pixels& pixels, int scrolled) {
  const PageLimits limits;
  PageCanvas canvas(pixels);
  m_host->canvas = &canvas;
  m_host->document->draw(0, 0, -scrolled, &m_host->window);
}

int PageDocument::height() const { return m_host->document->height(); }
const std::string& PageDocument::base() const { return m_host->base; }

litehtml::element& PageDocument::root() const { return *m_host->document->root(); }

TextFormat PageDocument::formatOf(litehtml::element& element) const {
  TextFormat format = element.get_font() ? fontOf(element.get_font()).format() : TextFormat{};
  const litehtml::web_color color = element.get_color("color", true);
  format.color = std::uint32_t(color.red << 16 | color.green << 8 | color.blue);
  return format;
}

}  // namespace platform::web
