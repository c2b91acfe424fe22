/*
 * Maps items to places in a grid of rows and lets the grid follow the scrolling by turning each
 * line like a ring. Rows are reused rather than made: turnTo reorders the cells and flags those
 * that went round, and arrange then gives the rows their numbers and positions from the new order.
 */
#include "ui/lists/row_grid.h"

#include <algorithm>

#include "ui/lists/item_renderer.h"

kv_RowGrid::kv_RowGrid(Shape shape, std::vector<Cell> cells, int firstSlot)
    : m_shape(shape), m_cells(std::move(cells)), m_firstSlot(firstSlot) {}

int kv_RowGrid::placeOf(int dataIndex) const {
  if (dataIndex < firstIndex() || dataIndex - firstIndex() >= m_shape.cells()) return -1;
  const int number = dataIndex - firstIndex();
  return m_shape.isHorizontal ? number : number % m_shape.lines * m_shape.elements + number / m_shape.lines;
}

void kv_RowGrid::turnTo(int slot) {
  const int length = m_shape.elements;
  // A jump of a whole line or more replaces every row, so more turns than that would add nothing:
  // from slot 0 to 9 with 4 elements makes 4 turns, and all cells ask for an item.
  const int turns = std::clamp(slot - std::exchange(m_firstSlot, slot), -length, length);
  if (turns == 0) return;
  const auto ask = [](Cell& cell) { cell.needsItem = true; };
  for (auto begin = m_cells.begin(); begin != m_cells.end(); begin += length) {
    const auto end = begin + length;
    if (turns > 0) std::for_each(std::rotate(begin, begin + turns, end), end, ask);
    else std::for_each(begin, std::rotate(begin, end + turns, end), ask);
  }
}

void kv_RowGrid::arrange(int offset, int slotSize, int linePitch) const {
  for (int place = 0; place < m_shape.cells(); ++place) {
    const int line = place / m_shape.elements, element = place % m_shape.elements;
    const int along = kv_ToInt(offset + double(element) * slotSize), across = kv_ToInt(double(line) * linePitch);
    kv_ItemRenderer& row = *m_cells[std::size_t(place)].row;
    row.index = m_shape.isHorizontal ? place : element * m_shape.lines + line;
    m_shape.isHorizontal ? row.MoveTo(along, across) : row.MoveTo(across, along);
  }
}
