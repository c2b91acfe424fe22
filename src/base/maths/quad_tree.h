#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/maths/geometry.h"

// Finds elements by their bounds and by their id. An element has ID() and Bounds(); the tree doesn't own it, and files
// it by the bounds that it had when it was inserted: take it out and insert it again when they change. Nothing is
// allocated once the tree has held as many.
//
// Each level halves the cells of the one above. An element lies in the cell that its centre is in, on the finest level
// whose cells are as large as itself, so it reaches at most half a cell beyond; filing it needs no walk. What is larger
// than the world or outside of it lies in the one cell of the first level, which every search looks through.
template <class Element>
class kv_QuadTree {
 public:
  // `minimumBounds` is the smallest side of a cell.
  kv_QuadTree(std::uint32_t maximumDepth, std::uint32_t minimumBounds, const kv_Rectangle& bounds) : m_bounds(bounds) {
    const double smallest = std::max<double>(minimumBounds, 1);
    double width = bounds.width, height = bounds.height;
    for (std::uint32_t depth = 0;
         depth == 0 || (depth <= std::min(maximumDepth, 10u) && width >= smallest && height >= smallest);
         ++depth, width /= 2, height /= 2) {
      m_levels.push_back({width, height, 1 << depth, int(m_cells.size())});
      m_cells.resize(m_cells.size() + (std::size_t(1) << 2 * depth), NONE);
    }
  }

  bool Insert(Element& element) {
    const std::uint32_t id = element.ID();
    if (IsExist(id)) return false;
    const int entry = takeEntry();
    remember(id, entry);
    m_entries[std::size_t(entry)] = {&element, id, element.Bounds()};
    link(entry, cellOf(m_entries[std::size_t(entry)].bounds));
    return true;
  }
  void Remove(std::uint32_t id) {
    const auto found = m_byId.find(id);
    if (found == m_byId.end()) return;
    const int entry = found->second;
    m_spareNodes.push_back(m_byId.extract(found));
    unlink(entry);
    m_entries[std::size_t(entry)] = {.next = std::exchange(m_free, entry)};
  }

  bool IsExist(std::uint32_t id) const { return m_byId.contains(id); }
  Element* Get(std::uint32_t id) const {
    const auto found = m_byId.find(id);
    return found == m_byId.end() ? nullptr : m_entries[std::size_t(found->second)].element;
  }
  std::uint32_t LengthOfElements() const { return std::uint32_t(m_byId.size()); }
  const kv_Rectangle& Bounds() const { return m_bounds; }

  // Calls the function once with every element that overlaps or touches the rectangle, and with all there are if that
  // covers the tree's own. It may change the tree; answering false ends the walk, which then gives false, too.
  template <class Function>
  bool ForEach(const kv_Rectangle& area, Function function) {
    auto found = std::exchange(m_found, {});
    found.clear();
    collect(area, found);
    bool goOn = true;
    for (std::size_t i = 0; goOn && i < found.size(); ++i)
      if (Element* element = stillThere(found[i])) goOn = function(*element);
    m_found = std::move(found);
    return goOn;
  }

 private:
  static constexpr int NONE = -1;

  struct Entry {
    Element* element = nullptr;
    std::uint32_t id = 0;
    kv_Rectangle bounds;
    int cell = NONE, previous = NONE, next = NONE;
  };
  struct Level {
    double width, height;  // of a cell
    int side;              // cells in a row
    int first;
  };
  struct Found {
    std::uint32_t id;
    int entry;
  };
  using Index = std::unordered_map<std::uint32_t, int>;

  void remember(std::uint32_t id, int entry) {
    if (m_spareNodes.empty()) {
      m_byId.emplace(id, entry);
      m_spareNodes.reserve(m_byId.size());
      return;
    }
    auto node = std::move(m_spareNodes.back());
    m_spareNodes.pop_back();
    node.key() = id;
    node.mapped() = entry;
    m_byId.insert(std::move(node));
  }

  int takeEntry() {
    if (m_free == NONE) {
      m_entries.emplace_back();
      return int(m_entries.size()) - 1;
    }
    return std::exchange(m_free, m_entries[std::size_t(m_free)].next);
  }

  void link(int entry, int cell) {
    Entry& added = m_entries[std::size_t(entry)];
    added.cell = cell;
    added.next = std::exchange(m_cells[std::size_t(cell)], entry);
    if (added.next != NONE) m_entries[std::size_t(added.next)].previous = entry;
  }
  void unlink(int entry) {
    const Entry& gone = m_entries[std::size_t(entry)];
    if (gone.next != NONE) m_entries[std::size_t(gone.next)].previous = gone.previous;
    (gone.previous != NONE ? m_entries[std::size_t(gone.previous)].next : m_cells[std::size_t(gone.cell)]) = gone.next;
  }

  int cellOf(const kv_Rectangle& bounds) const {
    const double x = bounds.x + bounds.width / 2 - m_bounds.x, y = bounds.y + bounds.height / 2 - m_bounds.y;
    if (!(x >= 0 && x < m_bounds.width && y >= 0 && y < m_bounds.height)) return 0;
    std::size_t level = m_levels.size() - 1;
    while (level > 0 && !(bounds.width <= m_levels[level].width && bounds.height <= m_levels[level].height)) --level;
    const Level& at = m_levels[level];
    return at.first + column(y / at.height, at) * at.side + column(x / at.width, at);
  }
  // In a world without a size there are no numbers to divide.
  static int column(double cells, const Level& level) {
    return cells > 0 ? int(std::min<double>(cells, level.side - 1)) : 0;
  }

  void collect(const kv_Rectangle& area, std::vector<Found>& found) const {
    const bool all = qd_RectangleHelper::IsInRect(area, m_bounds);
    const double left = area.x - m_bounds.x, top = area.y - m_bounds.y;
    for (const Level& level : m_levels) {
      const int firstColumn = column(left / level.width - 0.5, level);
      const int lastColumn = column((left + area.width) / level.width + 0.5, level);
      const int lastRow = column((top + area.height) / level.height + 0.5, level);
      for (int row = column(top / level.height - 0.5, level); row <= lastRow; ++row)
        for (int at = firstColumn; at <= lastColumn; ++at)
          for (int i = m_cells[std::size_t(level.first + row * level.side + at)]; i != NONE;) {
            const Entry& entry = m_entries[std::size_t(i)];
            if (all || qd_RectangleHelper::IsInRectPart(entry.bounds, area)) found.push_back({entry.id, i});
            i = entry.next;
          }
    }
  }

  Element* stillThere(const Found& found) const {
    const Entry& entry = m_entries[std::size_t(found.entry)];
    return entry.element && entry.id == found.id ? entry.element : Get(found.id);
  }

  kv_Rectangle m_bounds;
  std::vector<Level> m_levels;
  std::vector<int> m_cells;  // the first entry of each
  std::vector<Entry> m_entries;
  int m_free = NONE;
  Index m_byId;
  std::vector<typename Index::node_type> m_spareNodes;
  std::vector<Found> m_found;
};
