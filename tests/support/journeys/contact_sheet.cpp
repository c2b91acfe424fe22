/*
 * Shrinks or stretches each picture to one width as it is added, and on save lays them out in
 * pages of four by four cells, each name above its picture. Only the fitted pictures are kept, so
 * the originals may go after add.
 */
#include "support/journeys/contact_sheet.h"

#include <fmt/format.h>

#include "platform/display/text_field.h"
#include "platform/files.h"

namespace {

constexpr int WIDTH = 454, GAP = 8, CAPTION = 24, COLUMNS = 4, ROWS = 4;
constexpr std::uint32_t GROUND = 0xFF222222, INK = 0xFFFFFF;

void write(platform::Bitmap& sheet, const std::string& text, int x, int y) {
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.size = 16, .color = INK});
  field->setSize(WIDTH, CAPTION);
  field->setText(text);
  const platform::TextPicture letters = field->picture({});
  if (letters.bitmap) sheet.draw(*letters.bitmap, {.tx = double(x + letters.x), .ty = double(y + letters.y)});
}

}  // namespace

void ContactSheet::add(std::string name, const platform::Bitmap& picture) {
  // The height follows the width: 908 by 600 gives a scale of 0.5 and so 454 by 300.
  const double scale = double(WIDTH) / picture.width();
  const int height = int(picture.height() * scale);
  m_entries.push_back(
      {std::move(name), kv_Make<platform::Bitmap>(fitted(picture.pixels(), scale, scale, WIDTH, height))});
}

void ContactSheet::save(const std::string& path) const {
  constexpr std::size_t EACH = COLUMNS * ROWS;
  for (std::size_t first = 0; first < m_entries.size(); first += EACH) {
    // The page's first picture sets the height of all its rows, so pictures on one page should
    // have the same proportions; a taller one would reach into the row below.
    const int rowHeight = m_entries[first].small->height() + CAPTION + GAP;
    const std::size_t end = std::min(first + EACH, m_entries.size());
    // Rounds up, so that a row begun counts whole. Of 18 entries, the second page starts at 16,
    // holds 2 in (2 + 3) / 4 = 1 row, and gets the number 16 / 16 + 1 = 2.
    const int rows = int(end - first + COLUMNS - 1) / COLUMNS;
    const auto sheet = kv_Make<platform::Bitmap>(COLUMNS * (WIDTH + GAP) + GAP, rows * rowHeight + GAP, false, GROUND);
    for (std::size_t i = first; i < end; ++i) {
      const int x = GAP + int((i - first) % COLUMNS) * (WIDTH + GAP), y = GAP + int((i - first) / COLUMNS) * rowHeight;
      write(*sheet, m_entries[i].name, x, y);
      const platform::Bitmap& small = *m_entries[i].small;
      sheet->copyPixels(small, {0, 0, small.width(), small.height()}, x, y + CAPTION);
    }
    const std::vector<std::uint8_t> png = platform::encodePng(sheet->pixels());
    platform::writeFile(fmt::format("{}-{}.png", path, first / EACH + 1),
                        {reinterpret_cast<const char*>(png.data()), png.size()});
  }
}
