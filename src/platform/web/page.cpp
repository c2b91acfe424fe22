#include "platform/web/page.h"

#include <litehtml/litehtml.h>

#include "platform/display/edit_field.h"
#include "platform/web/page_document.h"
#include "platform/web/page_files.h"
#include "platform/web/time_limit.h"

namespace platform::web {

namespace {

using Element = litehtml::element;

constexpr std::size_t MOST_FIELDS = 64;
constexpr double LONGEST_START = 1;        // seconds for all the scripts of a page
constexpr double LONGEST_STANDSTILL = 10;  // seconds; what comes after that no longer changes the page

std::string attribute(const Element& element, const char* name) {
  std::string text = element.get_attr(name, "");
  litehtml::trim(text);
  return text;
}

std::string typeOf(const Element& input) {
  std::string type = attribute(input, "type");
  litehtml::lcase(type);
  return type.empty() ? "text" : type;
}

litehtml::elements_vector inputsOf(const PageDocument& document) {
  litehtml::elements_vector inputs = document.root().select_all("input");
  std::erase_if(inputs, [](const Element::ptr& input) {
    return !litehtml::value_in_list(typeOf(*input), "text;password;hidden;number;tel;email;search;url");
  });
  inputs.resize(std::min(inputs.size(), MOST_FIELDS));
  return inputs;
}

kv_Ref<EditField> editorOf(const Element& input) {
  const auto editor = kv_Make<EditField>();
  editor->setText(input.get_attr("value", ""));
  editor->setDisplayAsPassword(typeOf(input) == "password");
  editor->setVerticalAlign(0.5);
  editor->maxChars = int(std::strtol(input.get_attr("maxlength", "0"), nullptr, 10));
  return editor;
}

bool isShown(const Element& element) {
  return element.is_visible() && (!element.parent() || isShown(*element.parent()));
}

// An element in a line has no box of its own: that of its first word stands for it.
Box boxAround(const Element& element) {
  if (element.get_display() == litehtml::display_inline)
    for (std::size_t index = 0; index < element.get_children_count(); ++index)
      if (const auto child = element.get_child(int(index)); !child->is_white_space()) return boxAround(*child);
  const litehtml::position place = element.get_placement();
  return {double(place.x), double(place.y), double(place.width), double(place.height)};
}

// Adds the seconds for which the client stands still.
struct Standstill {
  double& sum;
  const double start = secondsOfWork();
  ~Standstill() {
    constexpr double NOTICED = 0.1;
    if (const double seconds = secondsOfWork() - start; seconds > NOTICED) sum += seconds;
  }
};

}  // namespace

Page::Page(std::string html, std::string address, bool isInteractive)
    : m_html(std::move(html)),
      m_address(std::move(address)),
      m_isInteractive(isInteractive),
      m_files(kv_Make<PageFiles>()) {
  constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";
  if (m_html.starts_with(BYTE_ORDER_MARK)) m_html.erase(0, BYTE_ORDER_MARK.size());
  std::erase(m_html, '\0');
  if (m_html.size() > MOST_BYTES) giveUp();
  // A slow page with a hundred pictures that come one by one would else hold the client up for minutes.
  m_files->onPicture = {this, [this] { m_mustLayOut |= m_standstill < LONGEST_STANDSTILL; }};
  m_files->onStyles = {this, [this] { m_files->onPicture(), m_mustRead |= m_mustLayOut; }};
}

Page::~Page() = default;

bool Page::layOut(int width, int height) try {
  if (!m_failure.empty()) return false;
  if (!m_mustLayOut && width == m_width && height == m_height) return true;
  const Standstill standstill{m_standstill};
  m_width = width, m_height = height, m_mustLayOut = false;
  ++m_revision;
  if (std::exchange(m_mustRead, false)) read();
  m_document->layOut(width, height);
  placeFields();
  return true;
} catch (const std::exception&) {
  giveUp();
  return false;
}

void Page::giveUp() {
  m_failure = "The page is too large or too intricate to be shown.";
  m_document = nullptr;
  for (Field& field : m_fields) field.box = {};
}

void Page::read() {
  m_document = std::make_unique<PageDocument>(m_html, m_address, *m_files, m_width, m_height);
  if (!m_isInteractive || m_script) return;
  std::vector<PageScript::Input> named;
  for (const Element::ptr& input : inputsOf(*m_document)) {
    m_fields.push_back({editorOf(*input)});
    named.push_back({attribute(*input, "name"), m_fields.back().editor});
  }
  m_script = std::make_unique<PageScript>(std::move(named));
}

void Page::placeFields() {
  if (m_fields.empty()) return;
  const litehtml::elements_vector inputs = inputsOf(*m_document);
  for (std::size_t index = 0; index < m_fields.size(); ++index) {
    Element& input = *inputs.at(index);
    Field& field = m_fields[index];
    field.box = isShown(input) ? boxAround(input) : Box{};
    field.editor->setFormat(m_document->formatOf(input));
  }
}

int Page::height() const { return m_document ? m_document->height() : 0; }
std::string Page::base() const { return m_document ? m_document->base() : m_address; }

bool Page::draw(Pixels& pixels, int scrolled) try {
  const Standstill standstill{m_standstill};
  if (m_document) m_document->draw(pixels, scrolled);
  return m_failure.empty();
} catch (const std::exception&) {
  giveUp();
  return false;
}

std::optional<Box> Page::boxOf(const std::string& selector) const {
  const Element::ptr found = m_document ? m_document->root().select_one(selector) : nullptr;
  return found && isShown(*found) ? std::optional(boxAround(*found)) : std::nullopt;
}

std::optional<Box> Page::anchor(const std::string& name) const {
  if (!m_document) return std::nullopt;
  for (const Element::ptr& element : m_document->root().select_all("*"))
    if (attribute(*element, "id") == name || attribute(*element, "name") == name) return boxAround(*element);
  return std::nullopt;
}

void Page::runScripts() {
  if (!m_script || !m_document) return;
  const TimeLimit limit(LONGEST_START);
  for (const Element::ptr& script : m_document->root().select_all("script")) {
    if (limit.isOver()) break;
    std::string program;
    script->get_text(program);
    if (const auto location = m_script->run(program).location) onNavigate(*location);
  }
}

// The handlers hear it from the innermost element outwards. A link is followed unless one of them refuses or leads
// elsewhere.
void Page::click(int x, int y, int scrolled) {
  if (!m_document) return;
  const TimeLimit limit(LONGEST_START);
  std::optional<std::string> link, assigned;
  bool isRefused = false;
  for (auto element = m_document->root().get_element_by_point(x, y, x, y - scrolled); element;
       element = element->parent()) {
    if (!link && element->get_tagName() == std::string_view("a") && element->get_attr("href"))
      link = attribute(*element, "href");
    const char* const handler = element->get_attr("onclick");
    if (!handler || !m_script || limit.isOver()) continue;
    const PageScript::Outcome outcome = m_script->runHandler(handler);
    if (outcome.location) assigned = outcome.location;
    isRefused |= outcome.isRefusal;
  }
  if (assigned) onNavigate(*assigned);
  else if (link && !isRefused) onNavigate(*link);
}

}  // namespace platform::web
