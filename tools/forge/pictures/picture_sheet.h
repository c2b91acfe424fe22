#pragma once

#include <string>
#include <vector>

#include "platform/pictures/bitmap.h"

// Pictures side by side in rows on one picture, each of them a cell of a material.
class PictureSheet {
 public:
  PictureSheet(int width, int gap) : m_width(width), m_gap(gap) {}

  int add(kv_Ref<platform::Bitmap> picture);  // the number of its cell
  void skipTo(int number);                    // the cells before it that nobody has taken stay empty
  // As the cell of that number, with its edge repeated around it, so that nothing shows of its neighbours when it is
  // stretched. Numbers that nobody takes stay empty.
  void addStretchable(int number, const platform::Bitmap& picture);
  int width(int cell) const { return m_cells[std::size_t(cell)].picture->width(); }
  int height(int cell) const { return m_cells[std::size_t(cell)].picture->height(); }

  // PATH.png, PATH.mat.xml and, for exact picking, PATH.mask. Content finds them under the key in place of the path.
  void write(const std::string& path, const std::string& key, bool withMask = false) const;

 private:
  struct Cell {
    kv_Ref<platform::Bitmap> picture;
    int x = 0, y = 0, rim = 0;
  };
  Cell placed(kv_Ref<platform::Bitmap> picture, int rim);

  const int m_width, m_gap;
  std::vector<Cell> m_cells;
  int m_x = 0, m_y = 0, m_rowHeight = 0;
};

// Content is asked for by its path from the folder "media" on.
std::string keyOf(const std::string& path);
