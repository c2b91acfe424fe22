#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/geometry.h"
#include "world/maps/collision_grid.h"

// A grid seen as a graph. Each cell is a node at its centre. A free one has edges to its eight neighbours, as far as
// they are free and no corner is cut; they are computed when they are asked for.
class kv_DijkGraph {
 public:
  static constexpr std::uint32_t STRAIGHT = 32, DIAGONAL = 46;  // costs, in pixels

  explicit kv_DijkGraph(kv_CollisionGrid grid);

  const kv_CollisionGrid& grid() const { return m_grid; }
  std::uint32_t NumNodes() const { return std::uint32_t(m_isFree.size()); }
  std::uint32_t FindIndex(double x, double y) const;  // of a point that has a cell
  kv_Vector3D GetNode(std::uint32_t node) const;      // where it lies

  // Calls use(to, cost) for each edge of a free node, always in the same order.
  void GetEdges(std::uint32_t node, auto&& use) const {
    const std::uint32_t left = node - 1, right = node + 1;
    const bool isLeftFree = m_isFree[left], isRightFree = m_isFree[right];
    if (isLeftFree) use(left, STRAIGHT);
    if (isRightFree) use(right, STRAIGHT);
    for (const std::uint32_t next : {node - m_stride, node + m_stride}) {
      if (!m_isFree[next]) continue;
      use(next, STRAIGHT);
      if (isLeftFree && m_isFree[next - 1]) use(next - 1, DIAGONAL);
      if (isRightFree && m_isFree[next + 1]) use(next + 1, DIAGONAL);
    }
  }

  // What the way between two nodes costs when nothing is in it.
  std::uint32_t leastCost(std::uint32_t from, std::uint32_t to) const {
    const auto apart = [](std::uint32_t a, std::uint32_t b) { return a > b ? a - b : b - a; };
    const std::uint32_t dx = apart(from % m_stride, to % m_stride), dy = apart(from / m_stride, to / m_stride);
    return dx > dy ? dx * STRAIGHT + dy * (DIAGONAL - STRAIGHT) : dy * STRAIGHT + dx * (DIAGONAL - STRAIGHT);
  }

 private:
  std::uint32_t nodeOf(int column, int row) const {
    return std::uint32_t(row + 1) * m_stride + std::uint32_t(column + 1);
  }

  kv_CollisionGrid m_grid;
  std::uint32_t m_stride;
  std::vector<std::uint8_t> m_isFree;  // with a blocked rim, so that every cell has its neighbours
};
