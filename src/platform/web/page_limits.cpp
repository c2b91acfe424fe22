#include "platform/web/page_limits.h"

#include <gumbo.h>

#include <algorithm>
#include <new>
#include <stdexcept>
#include <string>
#include <utility>

namespace platform::web {

namespace {

constexpr std::size_t MOST_BYTES = 512 << 20;
constexpr std::ptrdiff_t MOST_TAGS = 20000;
constexpr int DEEPEST = 200;  // the library goes as deep on the stack as the tags are nested

PageLimits* current = nullptr;

[[noreturn]] void refuse() {
  current = nullptr;  // the library tidies up by the same calls
  throw std::runtime_error("a page is too much for the client");
}

bool fits(const GumboNode& node, int levels) {
  if (node.type != GUMBO_NODE_ELEMENT && node.type != GUMBO_NODE_TEMPLATE) return true;
  const GumboVector& children = node.v.element.children;
  return levels > 0 && std::all_of(children.data, children.data + children.length,
                                   [=](void* child) { return fits(*static_cast<GumboNode*>(child), levels - 1); });
}

}  // namespace

PageLimits::PageLimits() : m_time(longestStep) { current = this; }
PageLimits::~PageLimits() { current = nullptr; }

void PageLimits::ask(std::size_t bytes) {
  if (current && current->isExceeded(bytes)) refuse();
}

// It is asked millions of times, so the slow clock is read only when the quick one has moved.
bool PageLimits::isExceeded(std::size_t bytes) {
  timespec quick{};
  clock_gettime(CLOCK_MONOTONIC_COARSE, &quick);
  const bool mustLook = std::exchange(m_lastLook, quick.tv_nsec) != quick.tv_nsec;
  return (m_bytes += bytes) > MOST_BYTES || (mustLook && m_time.isOver());
}

void* PageLimits::take(std::size_t bytes) {
  PageLimits* const step = current;
  ask(bytes);
  return step->m_memory.allocate(std::max<std::size_t>(bytes, 1));
}

}  // namespace platform::web

using platform::web::PageLimits;

extern "C" {

// --- The parser ---

// Its assertions, which some mixtures of tables and foreign tags fail, would end the client.
[[noreturn]] void failHtmlAssertion(const char*, const char*, unsigned, const char*) { platform::web::refuse(); }

GumboOutput* pageParse(const char* html) {
  const std::string_view text = html;
  if (std::ranges::count(text, '<') > platform::web::MOST_TAGS) platform::web::refuse();
  GumboOptions options = kGumboDefaultOptions;
  options.allocator = [](void*, std::size_t size) { return PageLimits::take(size); };
  options.deallocator = [](void*, void*) {};
  GumboOutput* const parsed = gumbo_parse_with_options(&options, text.data(), text.size());
  if (!platform::web::fits(*parsed->root, platform::web::DEEPEST)) platform::web::refuse();
  return parsed;
}
void pageForget(const GumboOptions*, GumboOutput*) {}

// --- Memory, and functions of std::string ---

void* pageNew(std::size_t size) {
  PageLimits::ask(size);
  return ::operator new(size);
}

char* pageTextCreate(std::string&, std::size_t& capacity, std::size_t before) {
  if (capacity > before) capacity = std::max(capacity, 2 * before);
  return static_cast<char*>(pageNew(capacity + 1));
}

void pageTextAssign(std::string& text, const std::string& other) {
  PageLimits::ask(other.size());
  text = other;
}

std::string* pageTextAppend(std::string& text, const char* more, std::size_t size) {
  PageLimits::ask(size);
  return &text.append(more, size);
}

std::string* pageTextReplace(std::string& text, std::size_t at, std::size_t length, const char* by, std::size_t size) {
  PageLimits::ask(size);
  return &text.replace(at, length, by, size);
}

void pageTextErase(std::string& text, std::size_t at, std::size_t size) {
  PageLimits::ask();
  text.erase(at, size);
}
}
