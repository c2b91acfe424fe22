/*
 * Fills the walkable grid of a map from the raw bytes of its file, one byte for each cell.
 */
#include "world/maps/collision_grid.h"

#include <fmt/format.h>

#include "base/debugger.h"
#include "files/content.h"

kv_CollisionGrid::kv_CollisionGrid(kv_MapSize size)
    : m_size(size.isValid() ? size : kv_MapSize{}), m_cells(std::size_t(columns() * rows()), FREE) {}

void kv_CollisionGrid::read(std::span<const std::uint8_t> file, std::string_view path) {
  const std::size_t cells = m_cells.size();
  if (file.size() != cells)
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource,
                            fmt::format("{}: {} bytes for a grid of {} by {}", path, file.size(), columns(), rows()));
  m_cells.assign(file.begin(), file.begin() + std::ptrdiff_t(std::min(cells, file.size())));
  // The file runs from the bottom row up, so a short one lacks the end of the top: 10 bytes for 4
  // by 3 cells block the last two cells of the top row.
  m_cells.resize(cells, BLOCKED);
}

bool kv_CollisionGrid::read(const kv_Content& content, std::string_view path) {
  if (!content.bytes) return false;
  read({reinterpret_cast<const std::uint8_t*>(content.bytes->data()), content.bytes->size()}, path);
  return true;
}
