#include "platform/web/html_check.h"

#include <gumbo.h>

#include <algorithm>
#include <memory_resource>
#include <stdexcept>

// The build sends the parser's assertions here, which would end the client.
extern "C" [[noreturn]] void failHtmlAssertion(const char* assertion, const char*, unsigned, const char*) {
  throw std::runtime_error(assertion);
}

namespace platform::web {

namespace {

constexpr std::ptrdiff_t MOST_TAGS = 20000;
constexpr int DEEPEST = 200;
constexpr std::size_t MOST_BYTES = 64 << 20;  // a few tags that stay open can breed millions

// Frees all at once, however the parser has ended.
struct Arena {
  static void* allocate(void* self, std::size_t size) {
    auto& arena = *static_cast<Arena*>(self);
    if ((arena.bytes += size) > MOST_BYTES) throw std::bad_alloc();
    return arena.memory.allocate(std::max<std::size_t>(size, 1));
  }
  std::pmr::monotonic_buffer_resource memory;
  std::size_t bytes = 0;
};

bool fits(const GumboNode& node, int levels) {
  if (node.type != GUMBO_NODE_ELEMENT && node.type != GUMBO_NODE_TEMPLATE) return true;
  const GumboVector& children = node.v.element.children;
  return levels > 0 && std::all_of(children.data, children.data + children.length,
                                   [=](void* child) { return fits(*static_cast<GumboNode*>(child), levels - 1); });
}

}  // namespace

bool isHarmlessHtml(const std::string& html) try {
  if (std::ranges::count(html, '<') > MOST_TAGS) return false;
  Arena arena;
  GumboOptions options = kGumboDefaultOptions;
  options.allocator = Arena::allocate;
  options.deallocator = [](void*, void*) {};
  options.userdata = &arena;
  return fits(*gumbo_parse_with_options(&options, html.data(), html.size())->root, DEEPEST);
} catch (const std::exception&) {
  return false;
}

}  // namespace platform::web
