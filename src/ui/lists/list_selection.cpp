// What is selected in a list, how its rows show that, and the taps that change it.

#include <algorithm>

#include "engine/mouse.h"
#include "ui/lists/list_control.h"

using Code = kv_ReturnCodeType;

// --- The indices ---

bool kv_ListControl::isSelected(int index) const { return std::ranges::find(m_selected, index) != m_selected.end(); }

// The old indices are queued in m_deselected before the new ones are added, so an index in both
// keeps its mark. From {2, 3} to {3, 5}: 2 and 3 are queued, then InvalidateSelected skips 3
// because it is selected again, unmarks 2 and marks 5.
void kv_ListControl::setSelectedIndices(std::vector<int> indices) {
  RemoveSelectionAll();
  addSelection(std::move(indices));
}

void kv_ListControl::addSelection(std::vector<int> indices) {
  m_selected.insert(m_selected.end(), indices.begin(), indices.end());
  Invalidate(INVALIDATE_FLAG_SELECTED);
}

// Only the index is taken out here. It is queued in m_deselected because the mark comes off later,
// in InvalidateSelected. An index that is not selected changes nothing.
void kv_ListControl::RemoveSelection(int index) {
  const auto found = std::ranges::find(m_selected, index);
  if (found == m_selected.end()) return;
  m_selected.erase(found);
  m_deselected.push_back(index);
  Invalidate(INVALIDATE_FLAG_SELECTED);
}

void kv_ListControl::RemoveSelectionAll() {
  m_deselected.insert(m_deselected.end(), m_selected.begin(), m_selected.end());
  m_selected.clear();
  Invalidate(INVALIDATE_FLAG_SELECTED);
}

// --- The marks ---

kv_ItemRenderer* kv_ListControl::rowWithItem(int index) const {
  kv_ItemRenderer* row = GetItemRenderer(index);
  return row && row->dataIndex == index ? row : nullptr;
}

void kv_ListControl::unmark(kv_ItemRenderer& row) {
  if (m_selectionGraphic && m_selectionGraphic->IsTarget(&row)) m_selectionGraphic->RemoveTarget();
  if (!row.IsGone()) row.onRemoveSelect();
}

// While several are selected the graphic stays where it is.
void kv_ListControl::showGraphicOn(kv_ItemRenderer& row) {
  if (!m_selectionGraphic || !m_ownsSelectionGraphic || m_selected.size() != 1) return;
  m_selectionGraphic->readOnce(LIST_SELECTION_TEMPLATE);
  m_selectionGraphic->AttachTarget(row);
}

// Takes marks off before it puts marks on. The first loop removes the graphic without asking which
// row it is on, so showGraphicOn has to come last, or the newly selected row could lose it again.
void kv_ListControl::InvalidateSelected() {
  // One that a row's hook adds waits for the next step.
  for (std::size_t left = m_deselected.size(); left > 0 && !m_deselected.empty(); --left) {
    const int index = m_deselected.back();
    m_deselected.pop_back();
    const Row row = rowWithItem(index);
    if (!row || isSelected(index)) continue;
    if (m_selectionGraphic) m_selectionGraphic->RemoveTarget();
    row->onRemoveSelect();
  }
  // Goes by position and reads the size anew each time, since onSelect may change m_selected and
  // so invalidate iterators. Rows that are marked already are passed over.
  for (std::size_t i = 0; i < m_selected.size(); ++i)
    if (const Row row = rowWithItem(m_selected[i]); row && !row->isSelect()) row->onSelect();
  if (kv_ItemRenderer* row = rowWithItem(selectedIndex())) showGraphicOn(*row);
}

// --- Where a point lies ---

template <class Accepts>
kv_ItemRenderer* kv_ListControl::rowAt(kv_Point local, int gapBefore, Accepts accepts) const {
  for (int place = 0; place < m_grid.shape().cells(); ++place) {
    kv_ItemRenderer& row = *m_grid.cells()[std::size_t(place)].row;
    kv_Rectangle box = row.GetLocalBound();
    const int gap = place % m_grid.shape().elements == 0 ? 0 : gapBefore;
    // The gap is added on the side of the row before, and the far edge stays: with a gap of 10, x
    // 0 and width 100 become -10 and 110, which still ends at 100. The first row of a line gets no
    // gap.
    if (m_grid.shape().isHorizontal) box.x -= gap, box.width += gap;
    else box.y -= gap, box.height += gap;
    if (!row.IsGone() && accepts(row) && qd_RectangleHelper::IsInPoint(box, row.GlobalToLocal(local))) return &row;
  }
  return nullptr;
}

kv_ItemRenderer* kv_ListControl::enabledRowAt(kv_Point local, int gapBefore) const {
  return rowAt(local, gapBefore, [](const kv_ItemRenderer& row) { return row.IsEnable(); });
}

bool kv_ListControl::takesInputAt(kv_Point local) { return Code::BREAK(CheckInputValidation(local)); }

bool kv_ListControl::IsCollision(kv_Point point) {
  const kv_Point local = GlobalToLocal(point);
  return takesInputAt(local) && enabledRowAt(local);
}

bool kv_ListControl::IsListCollision(kv_Point point) {
  const kv_Point local = GlobalToLocal(point);
  return takesInputAt(local) && enabledRowAt(local, m_itemGap);
}

// --- Taps: a press and a release on one row, with no drag between ---

int kv_ListControl::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  const int answer = kv_Scroller::OnMouseDown(point, mouse);
  if (Code::FAILED(answer)) return answer;
  OnMouseDownBefor();
  // The press asks for inputenable, the release for IsEnable. A row that takes input but is not
  // enabled can therefore be pressed, and its release ends in RemoveSelection instead of a
  // selection.
  kv_ItemRenderer* row = rowAt(GlobalToLocal(point), 0, [](const kv_ItemRenderer& each) { return each.inputenable; });
  m_pressedRow = row;
  if (row) m_pressedThing = row->thing(), Invalidate(INVALIDATE_FLAG_SELECTED);
  return answer;
}

// Only while it shows what was pressed; else the press ends here, also for the buttons in it.
kv_ListControl::Row kv_ListControl::takePressedRow() {
  // Emptied as it is read, so one press serves one taker: once OnDrag or OnEndDrag has had it,
  // OnMouseUp finds none and selects nothing.
  Row row = std::exchange(m_pressedRow, {}).lock();
  if (!row) return nullptr;
  Invalidate(INVALIDATE_FLAG_SELECTED);
  const bool isInGrid = row->Parent() == this;
  if (isInGrid && m_pressedThing == row->thing()) return row;
  isInGrid ? row->OnEndDrag() : row->OnDeActive();
  return nullptr;
}

void kv_ListControl::OnDrag(kv_Point point) {
  kv_Scroller::OnDrag(point);
  takePressedRow();
}

void kv_ListControl::OnEndDrag() {
  takePressedRow();
  kv_Scroller::OnEndDrag();
}

int kv_ListControl::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  const kv_Point local = GlobalToLocal(point);
  if (const Row pressed = takesInputAt(local) ? takePressedRow() : nullptr) {
    if (enabledRowAt(local) != pressed.get()) RemoveSelection(pressed->dataIndex);
    else if (selectByTap(pressed->dataIndex) && !m_hasDirectInput) return Code::S_OK_BREAK;
  }
  return kv_Scroller::OnMouseUp(point, mouse);
}

// Whether that was not the latest selected item. A row without one has the index -1.
bool kv_ListControl::selectByTap(int index) {
  // With multiple selection a row without an item changes nothing and sends no event; with single
  // selection it clears what was selected.
  if (index < 0 && IsOnMultiSelect()) return false;
  if (IsOnMultiSelect()) kv_SecondTap::noteDeed();  // a tick, which a second tap would take back
  // Asked before the change, since the steps below alter what selectedIndex() answers.
  const bool isAnother = selectedIndex() != index;
  if (index < 0) RemoveSelectionAll();
  else if (!IsOnMultiSelect()) setSelectedIndex(index);
  else if (isSelected(index)) RemoveSelection(index);
  else addSelection({index});
  // With single selection this is also sent when the tap hits the item that is selected already;
  // only the result tells that apart.
  dispatchEventWith(kv_EventType_UIEvent::CHANGE_SELECTION);
  return isAnother;
}
