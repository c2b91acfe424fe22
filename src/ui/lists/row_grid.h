#pragma once

#include <vector>

#include "objects/ref.h"

class kv_ItemRenderer;

// The rows of a list in the order in which they stand: lines beside each other, and in each line its elements along the
// axis that scrolls. A vertical grid counts its cells across the lines first, a horizontal one line after line.
class kv_RowGrid {
 public:
  static constexpr int MAX_CELLS = 1024;

  struct Shape {
    bool isHorizontal = true;
    int lines = 0, elements = 0;
    int cells() const { return lines * elements; }
    int itemsPerSlot() const { return isHorizontal ? 1 : lines; }
  };
  struct Cell {
    kv_Ref<kv_ItemRenderer> row;
    bool needsItem = true;
  };

  kv_RowGrid() = default;
  kv_RowGrid(Shape shape, std::vector<Cell> cells, int firstSlot);  // line by line

  const Shape& shape() const { return m_shape; }
  std::vector<Cell>& cells() { return m_cells; }
  const std::vector<Cell>& cells() const { return m_cells; }

  // The slot that the first element stands for, and its item. Each cell shows the item of its number after that one.
  int firstSlot() const { return m_firstSlot; }
  int firstIndex() const { return m_firstSlot * m_shape.itemsPerSlot(); }
  int placeOf(int dataIndex) const;  // in cells(); -1 for an item outside the grid

  // Turns the lines until that slot is the first. The rows that go round to the other end need an item.
  void turnTo(int slot);
  // Numbers and moves the rows; `offset` is where the first element begins.
  void arrange(int offset, int slotSize, int linePitch) const;

 private:
  Shape m_shape;
  std::vector<Cell> m_cells;
  int m_firstSlot = 0;
};
