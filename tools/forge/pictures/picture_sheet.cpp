/*
 * Packs pictures into rows on a sheet of fixed width and writes it with a material that lists
 * their rectangles. Adding a picture only reserves its place, through placed(), which moves a
 * cursor along the row; write() does the copying. The index in m_cells is the number of the cell,
 * so gaps are kept as cells without a picture.
 */
#include "forge/pictures/picture_sheet.h"

#include <bit>
#include <stdexcept>

#include "base/pictures/bitmap_helper.h"
#include "forge/io.h"
#include "model/material.h"

PictureSheet::Cell PictureSheet::placed(kv_Ref<platform::Bitmap> picture, int rim) {
  constexpr int TALLEST = 2048;  // what every phone takes
  const int width = picture->width(), height = picture->height();
  if (width > m_width) throw std::runtime_error("a picture is wider than its sheet");
  // On a sheet 100 wide with gap 2, a picture of 50 after one of 60 would end at 112, so it starts
  // a row below the tallest of this one.
  if (m_x + width > m_width) m_x = 0, m_y += m_rowHeight + m_gap, m_rowHeight = 0;
  if (m_y + height > TALLEST) throw std::runtime_error("its sheet is full at 2048 pixels: begin another source");
  const Cell cell{std::move(picture), m_x, m_y, rim};
  m_x += width + m_gap;
  m_rowHeight = std::max(m_rowHeight, height);
  return cell;
}

int PictureSheet::add(kv_Ref<platform::Bitmap> picture) {
  m_cells.push_back(placed(std::move(picture), 0));
  return int(m_cells.size()) - 1;
}

void PictureSheet::skipTo(int number) {
  // Resizing to a smaller number would drop cells that are already placed.
  if (number < std::ssize(m_cells)) throw std::runtime_error("the cells must come in the order of their numbers");
  m_cells.resize(std::size_t(number));
}

void PictureSheet::addStretchable(int number, const platform::Bitmap& picture) {
  const int width = picture.width(), height = picture.height();
  const auto rimmed = kv_Make<platform::Bitmap>(width + 2, height + 2, true, 0);
  // The order matters: corners, then sides, then the middle. Each later copy covers all but the
  // outermost pixels of the earlier ones, and the last leaves the picture whole at 1,1.
  for (const auto& [x, y] : {std::pair{0, 0}, {2, 0}, {0, 2}, {2, 2}, {1, 0}, {1, 2}, {0, 1}, {2, 1}, {1, 1}})
    rimmed->copyPixels(picture, {0, 0, width, height}, x, y);
  m_cells.resize(std::max(m_cells.size(), std::size_t(number) + 1));
  m_cells[std::size_t(number)] = placed(rimmed, 1);
}

void PictureSheet::write(const std::string& path, const std::string& key, bool withMask) const {
  // Rows that end at 300 give a height of 512, and the least is 64.
  const int height = int(std::bit_ceil(unsigned(std::max(m_y + m_rowHeight, 64))));
  const auto sheet = kv_Make<platform::Bitmap>(m_width, height, true, 0);
  kv_MaterialFile material;
  material.texture = key + ".png";
  material.width = m_width;
  material.height = height;
  for (const auto& [picture, x, y, rim] : m_cells) {
    if (!picture) {
      // An empty cell still needs its entry, or the numbers of all later cells would shift.
      material.cells.push_back({.isDeletedMark = true});
      continue;
    }
    sheet->copyPixels(*picture, {0, 0, picture->width(), picture->height()}, x, y);
    // The rim is on the sheet but not in the cell.
    material.add(x + rim, y + rim, picture->width() - 2 * rim, picture->height() - 2 * rim);
  }
  if (withMask) material.mask = key + ".mask";
  if (!qd_BitmapHelper::SaveToFile(*sheet, path + ".png") ||
      (withMask && !qd_BitmapHelper::SaveToRawFile(*sheet, path + ".mask")))
    throw std::runtime_error("cannot write " + path);
  writeOrThrow(path + ".mat.xml", material.toXml());
}

std::string keyOf(const std::string& path) {
  // The last such folder counts: "/a/media/ui/b" gives "media/ui/b", and a path without one stays
  // whole.
  const auto media = path.rfind("/media/");
  return media == path.npos ? path : path.substr(media + 1);
}
