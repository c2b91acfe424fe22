#pragma once

#include <array>
#include <memory>

#include "platform/pictures/bitmap.h"

// The free space of a page. Places are halves of halves of it, so their sides are powers of two, and what was given
// back grows together with its other half. Free places are listed by size: none is ever searched for.
class kv_NodeAtlas {
 public:
  kv_NodeAtlas(int width, int height);  // a whole page
  kv_NodeAtlas(kv_NodeAtlas& parent, const platform::Area& rect);
  ~kv_NodeAtlas();
  kv_NodeAtlas(const kv_NodeAtlas&) = delete;
  kv_NodeAtlas& operator=(const kv_NodeAtlas&) = delete;

  // Of exactly this size, in powers of two. Null when there is no room.
  kv_NodeAtlas* Alloc(int width, int height);
  void Free();  // the node may be gone then
  const platform::Area& SpaceRect() const { return m_rect; }

 private:
  static constexpr std::size_t SIZES = 16;  // powers of two
  using FreeBySize = std::array<std::array<kv_NodeAtlas*, SIZES>, SIZES>;
  using Halves = std::array<kv_NodeAtlas, 2>;

  kv_NodeAtlas*& first() const;
  void list();
  void unlist();
  kv_NodeAtlas* cut(int width, int height);

  const platform::Area m_rect;
  kv_NodeAtlas* const m_parent;
  std::shared_ptr<FreeBySize> m_free;  // of the page
  std::unique_ptr<Halves> m_halves;
  kv_NodeAtlas *m_before = nullptr, *m_next = nullptr;  // in the list of its size
  bool m_isFree = false;
};
