/*
 * Numbers the cells of a grid row by row, with a blocked rim around them, and converts between
 * points and these numbers.
 */
#include "world/paths/dijk_graph.h"

namespace {
constexpr int CELL = kv_CollisionGrid::CELL;
}

kv_DijkGraph::kv_DijkGraph(kv_CollisionGrid grid)
    : m_grid(std::move(grid)),
      m_stride(std::uint32_t(m_grid.columns() + 2)),
      m_isFree(m_stride * std::size_t(m_grid.rows() + 2)) {
  for (int row = 0; row < m_grid.rows(); ++row)
    for (int column = 0; column < m_grid.columns(); ++column)
      m_isFree[nodeOf(column, row)] = m_grid.cell(column, row) == kv_CollisionGrid::FREE;
}

std::uint32_t kv_DijkGraph::FindIndex(double x, double y) const { return nodeOf(int(x) / CELL, int(y) / CELL); }

kv_Vector3D kv_DijkGraph::GetNode(std::uint32_t node) const {
  const std::uint32_t column = node % m_stride, row = node / m_stride;
  // Takes off the rim and adds half a cell: with 10 columns the stride is 12, so node 40 is column
  // 4, row 3, and its centre lies 3.5 and 2.5 cells in.
  return {(column - 0.5) * CELL, (row - 0.5) * CELL};
}
