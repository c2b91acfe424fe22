#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "world/maps/map_file.h"

// Where one can walk on a map: a byte for each cell of 32 by 32 pixels, 0 where it is free. Its file holds these bytes
// and nothing else, row by row from the bottom, left to right. A plain record, for the servers and the tools as well.
class kv_CollisionGrid {
 public:
  static constexpr int CELL = 32;
  static constexpr std::uint8_t FREE = 0, BLOCKED = 1;

  kv_CollisionGrid() = default;
  explicit kv_CollisionGrid(kv_MapSize size);  // all free

  // Takes the bytes of the file. One of the wrong length is reported; the cells that it lacks are blocked.
  void read(std::span<const std::uint8_t> file, std::string_view path);
  bool read(const kv_Content& content, std::string_view path);  // false for content that is no bytes
  std::string toBinary() const { return {m_cells.begin(), m_cells.end()}; }

  std::uint32_t Width() const { return m_size.width; }  // of the map, in pixels
  std::uint32_t Height() const { return m_size.height; }
  int columns() const { return int(m_size.width) / CELL; }
  int rows() const { return int(m_size.height) / CELL; }

  // Whatever has no cell is blocked: the outside, a strip behind the last whole cell, not-a-number.
  std::uint32_t Check(double x, double y) const {
    return x >= 0 && y >= 0 && x < Width() && y < Height() ? cell(int(x) / CELL, int(y) / CELL) : BLOCKED;
  }
  std::uint8_t cell(int column, int row) const { return has(column, row) ? m_cells[place(column, row)] : BLOCKED; }
  void setCell(int column, int row, std::uint8_t value) {
    if (has(column, row)) m_cells[place(column, row)] = value;
  }

 private:
  bool has(int column, int row) const { return column >= 0 && row >= 0 && column < columns() && row < rows(); }
  std::size_t place(int column, int row) const { return std::size_t(row * columns() + column); }

  kv_MapSize m_size;
  std::vector<std::uint8_t> m_cells;
};
