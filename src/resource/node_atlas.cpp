/*
 * Hands out rectangles of a page by halving free ones, and joins two halves again once both are
 * free. The nodes form a tree, and the free ones are also linked into lists by size, whose heads
 * are shared by the whole page. Alloc() takes a node from a list and cuts it down; Free() climbs
 * the tree as far as it can join, then lists the node it reached.
 */
#include "resource/node_atlas.h"

#include <bit>

namespace {

// The side must be a power of two: 64 gives 6.
std::size_t powerOf(int side) { return std::size_t(std::countr_zero(unsigned(side))); }

}  // namespace

kv_NodeAtlas::kv_NodeAtlas(int width, int height)
    : m_rect{0, 0, width, height}, m_parent(nullptr), m_free(std::make_shared<FreeBySize>()) {
  list();
}

kv_NodeAtlas::kv_NodeAtlas(kv_NodeAtlas& parent, const platform::Area& rect)
    : m_rect(rect), m_parent(&parent), m_free(parent.m_free) {
  list();
}

kv_NodeAtlas::~kv_NodeAtlas() { unlist(); }

kv_NodeAtlas*& kv_NodeAtlas::first() const { return (*m_free)[powerOf(m_rect.width)][powerOf(m_rect.height)]; }

void kv_NodeAtlas::list() {
  m_isFree = true;
  m_before = nullptr;
  m_next = std::exchange(first(), this);
  if (m_next) m_next->m_before = this;
}

void kv_NodeAtlas::unlist() {
  if (!std::exchange(m_isFree, false)) return;
  (m_before ? m_before->m_next : first()) = m_next;
  if (m_next) m_next->m_before = m_before;
}

kv_NodeAtlas* kv_NodeAtlas::Alloc(int width, int height) {
  const std::size_t across = powerOf(width), down = powerOf(height);
  // Counts the halvings needed, so a place of the exact size is tried first.
  for (std::size_t larger = 0; larger < 2 * SIZES; ++larger)  // the smallest one that is large enough
    for (std::size_t i = 0; i <= larger; ++i)
      if (across + i < SIZES && down + larger - i < SIZES)
        if (kv_NodeAtlas* free = (*m_free)[across + i][down + larger - i]) return free->cut(width, height);
  return nullptr;
}

kv_NodeAtlas* kv_NodeAtlas::cut(int width, int height) {
  unlist();
  if (m_rect.width == width && m_rect.height == height) return this;
  const auto [x, y, w, h] = m_rect;
  // Halves the side with more to spare: for 32 x 32 out of 256 x 64, 8 >= 2 cuts the width to 128.
  const bool isAcross = w / width >= h / height;
  const platform::Area one = isAcross ? platform::Area{x, y, w / 2, h} : platform::Area{x, y, w, h / 2};
  const platform::Area other =
      isAcross ? platform::Area{x + w / 2, y, w / 2, h} : platform::Area{x, y + h / 2, w, h / 2};
  // Both halves list themselves when made; the cut below takes the first one off again.
  m_halves.reset(new Halves{{{*this, one}, {*this, other}}});
  return (*m_halves)[0].cut(width, height);
}

void kv_NodeAtlas::Free() {
  kv_NodeAtlas* node = this;
  while (kv_NodeAtlas* parent = node->m_parent) {
    const Halves& halves = *parent->m_halves;
    if (!(node == &halves[0] ? halves[1] : halves[0]).m_isFree) break;
    // Destroys both halves, and the free one leaves its list in its destructor. The node must not
    // be touched until it is set to the parent.
    parent->m_halves = nullptr;
    node = parent;
  }
  node->list();
}
