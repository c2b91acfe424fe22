// How many rows a list needs, where they stand, and how far it scrolls.

#include <algorithm>
#include <climits>

#include "platform/trace.h"
#include "ui/lists/list_control.h"

namespace {

// A gap may be negative and a row 0 wide.
int pitchOf(int size, int gap) { return int(std::clamp<std::int64_t>(std::int64_t(size) + gap, 1, INT_MAX)); }

// The last row needs no gap after it, so the room is lengthened by one gap: 350 with rows of 100
// and gaps of 10 gives 360 / 110 = 3 whole rows, and the rest of 30 makes a fourth if a cut one
// counts. The cap of INT_MAX - 1 lets gridShape() add one more.
int countCells(int room, int size, int gap, bool withCutOne) {
  const std::int64_t length = std::max<std::int64_t>(std::int64_t(room) + gap, 0), pitch = pitchOf(size, gap);
  return int(std::min<std::int64_t>(length / pitch + (withCutOne && length % pitch > 0), INT_MAX - 1));
}

}  // namespace

int kv_ListControl::GetSlotWidth() const { return m_typical ? pitchOf(m_typical->width(), m_itemGap) : 1; }

int kv_ListControl::GetSlotHeight() const { return m_typical ? pitchOf(m_typical->height(), m_itemGap) : 1; }

int kv_ListControl::GetMaxVisibleElement() const {
  return m_typical ? countCells(lengthOf(*this), lengthOf(*m_typical), m_itemGap, false) : 1;
}

int kv_ListControl::countLines() const {
  if (!m_isMultiLine) return 1;
  return std::min(countCells(breadthOf(*this), breadthOf(*m_typical), m_lineGap, clipContent), kv_RowGrid::MAX_CELLS);
}

// A list that scrolls by a slot or more shows a part of one more element.
kv_RowGrid::Shape kv_ListControl::gridShape() const {
  const int lines = hasLayout() ? countLines() : 0;
  if (lines == 0) return {m_isHorizontal};
  const int wanted = countCells(lengthOf(*this), lengthOf(*m_typical), m_itemGap, clipContent) +
                     (clipContent && axis().range.max >= slotSize());
  // Lines are at most MAX_CELLS, so at least one element is allowed for each.
  const int elements = std::min(wanted, kv_RowGrid::MAX_CELLS / lines);
  if (elements < wanted) platform::trace("[list] '" + GetCustomID() + "' would need too many rows");
  return {m_isHorizontal, lines, elements};
}

void kv_ListControl::updateRange() {
  if (!hasLayout()) return;
  const int itemsPerSlot = m_isHorizontal ? 1 : std::max(countLines(), 1);
  const double slots = std::ceil(double(m_items->length()) / itemsPerSlot);
  // No gap follows the last slot. Ten items in one column with a slot of 110, a gap of 10 and a
  // list of 320 give 1100 - 10 - 320 = 770; items that all fit give 0.
  axis().range.max = slots == 0 ? 0 : std::max(slots * slotSize() - m_itemGap - lengthOf(*this), 0.0);
}

int kv_ListControl::slotAtPosition() const {
  // Keeps the slot times the items per slot, plus a whole grid, within an int. A position before
  // the start counts as slot 0.
  const int last = (INT_MAX - kv_RowGrid::MAX_CELLS) / (m_isHorizontal ? 1 : std::max(countLines(), 1));
  return int(std::clamp<double>(axis().position / slotSize(), 0, last));
}

int kv_ListControl::GetFirstItemRendererDataIndex() const {
  if (!m_typical) return -1;
  return int(std::min<std::int64_t>(std::int64_t(slotAtPosition()) * m_grid.shape().itemsPerSlot(), INT_MAX));
}

void kv_ListControl::arrangeRows() {
  // With a slot of 110, position 250 lies in slot 2, so the first row stands at 220 - 250 = -30.
  // Without clipping, rows stay on whole slots.
  const double offset = clipContent ? double(m_grid.firstSlot()) * slotSize() - axis().position : 0;
  m_grid.arrange(int(std::clamp<double>(offset, -MAX_SIZE, MAX_SIZE)), slotSize(),
                 pitchOf(breadthOf(*m_typical), m_lineGap));
}

void kv_ListControl::InvalidateScroll() {
  if (!m_typical) return;
  // Turned first, because arrangeRows() measures from the grid's first slot.
  m_grid.turnTo(slotAtPosition());
  arrangeRows();
  InvalidateScrollPos();
}

void kv_ListControl::scrollToIndex(int index) {
  if (index < 0 || index >= m_items->length() || !m_typical || !hasLayout()) return;
  // With a slot of 110 and a range of 770, index 2 goes to 220, but index 9 stops at 770 instead
  // of 990.
  axis().throwTarget = std::min(double(slotSize()) * index, axis().range.max);  // the next step counts from here
  setPosition(axis(), axis().throwTarget);
}
