// How a list makes its rows, pools them and gives them their items. Each hook of a row may change the items, the row
// class or the list's life, so every walk goes by index and holds the row that it calls.

#include "base/misses.h"
#include "files/pack_factory.h"
#include "ui/documents/ui_document.h"
#include "ui/lists/kept_places.h"
#include "ui/lists/list_control.h"

// --- Document and class ---

void kv_ListControl::SetItemRendererRes(std::string_view path, const kv_Content& source) {
  m_rowDocument =
      kv_PackFactory::IsValidResource(path) ? kv_UIDocument::open(path) : kv_PackFactory::CopySource(source);
}

void kv_ListControl::setItemRendererClass(kv_ControlClass rowClass) {
  if (IsGone()) return;
  const kv_Ref held(this);
  m_rowClass = rowClass;
  RemoveItemRenderingList(true);
  disposeItemRenderPool();
  if (!m_rowDocument) return;
  InvalidateLayout();
  m_invalid.scroll = m_invalid.data = m_invalid.selected = true;
}

// --- The pool ---

kv_ListControl::Row kv_ListControl::allocateItemRenderer() {
  while (!m_pool.empty()) {
    Row row = std::move(m_pool.back());
    m_pool.pop_back();
    if (!row->IsGone()) return row;
  }
  if (!m_rowClass || !m_rowDocument) return nullptr;

  const kv_ControlClass rowClass = m_rowClass;
  const auto made = kv_ControlFactory::CreateEmpty(kv_EControlType::ITEMRENDERER, rowClass);
  const Row row = dynamic_cast<kv_ItemRenderer*>(made.get());
  if (row && row->Deserialize(kv_Content(m_rowDocument))) {
    row->Initialize(true);
    row->ValidateNow();
    if (!row->IsGone() && rowClass == m_rowClass) return row;
  } else if (row) {
    kv_Misses::report(kv_MissKind::FILE, m_rowPath);
  }
  made->dispose();
  return nullptr;
}

void kv_ListControl::deactivate(const Row& row) {
  if (row->IsActivated() && !row->IsGone() && !m_pressedRow.refersTo(row.get())) row->OnDeActive();
}

void kv_ListControl::restoreItemRenderer(const Row& row) {
  const kv_ControlClass rowClass = m_rowClass;
  // What it plays goes on if the new grid needs it. So does the press that the list checks at the release; any other
  // would act on the item that the row has by then.
  if (!kv_KeptPlaces::isOn() || !row->data()) deactivate(row);
  else if (!m_pressedRow.refersTo(row.get())) row->OnEndDrag();
  if (!row->IsGone()) row->setData(nullptr);
  if (rowClass && rowClass == m_rowClass) m_pool.push_back(row);
  else row->dispose();
}

void kv_ListControl::disposeItemRenderPool() {
  for (const Row& row : std::exchange(m_pool, {})) row->dispose();
}

// They enter the pool backwards, so that a new grid finds each in its old cell, with the texts that it has drawn.
void kv_ListControl::RemoveItemRenderingList(bool dispose, Row nextTypical) {
  ++m_clearings;
  const kv_ControlClass rowClass = m_rowClass;
  kv_RowGrid old = std::exchange(m_grid, {});
  if (const Row typical = std::exchange(m_typical, std::move(nextTypical)); typical && old.cells().empty())
    old.cells().push_back({typical});

  for (const auto& cell : old.cells()) {
    unmark(*cell.row);
    RemoveChild(cell.row.get());
  }
  for (auto cell = old.cells().rbegin(); cell != old.cells().rend(); ++cell) {
    if (dispose || rowClass != m_rowClass) cell->row->dispose();
    else restoreItemRenderer(cell->row);
  }
}

// --- The steps ---

void kv_ListControl::InvalidateLayout() {
  const Row typical = allocateItemRenderer();
  if (!typical) return;
  const unsigned clearing = m_clearings + 1;
  const auto isOvertaken = [&] { return m_clearings != clearing; };
  RemoveItemRenderingList(false, typical);
  if (isOvertaken()) return;

  if (hasLayout()) axis().step = slotSize();
  const kv_RowGrid::Shape shape = gridShape();
  std::vector<kv_RowGrid::Cell> cells;
  cells.reserve(std::size_t(shape.cells()));
  while (std::ssize(cells) < shape.cells() - 1) {
    const Row row = allocateItemRenderer();
    if (row) cells.push_back({row});
    if (row && !isOvertaken()) continue;
    for (const auto& cell : cells) cell.row->dispose();
    return;
  }
  if (!m_pool.empty() && !m_pool.back()->IsGone()) std::swap(m_typical, m_pool.back());  // the last one's old row
  if (shape.cells() > 0) cells.push_back({m_typical});

  m_grid = {shape, std::move(cells), slotAtPosition()};
  arrangeRows();
  InvalidateScrollStyle();
  for (std::size_t i = 0; !isOvertaken() && i < m_grid.cells().size(); ++i) AddChild(m_grid.cells()[i].row);
  for (std::size_t i = 0; i < m_pool.size(); ++i) deactivate(Row(m_pool[i]));  // that are left over
}

void kv_ListControl::InvalidateItemData() {
  for (std::size_t i = 0; i < m_grid.cells().size(); ++i)
    if (kv_RowGrid::Cell& cell = m_grid.cells()[i]; std::exchange(cell.needsItem, false)) bind(Row(cell.row));
}

void kv_ListControl::bind(const Row& row) {
  const unsigned clearing = m_clearings;
  const auto isStillIn = [&] { return m_clearings == clearing && !row->IsGone(); };
  const int wanted = m_grid.firstIndex() + row->index;
  const int index = wanted < m_items->length() ? wanted : -1;

  // One from the pool has lost its mark already, unless it is new and shows what its document has.
  const bool keepsMark = index >= 0 && index == row->dataIndex && row->data();
  if (index != row->dataIndex || index < 0) unmark(*row);
  if (!isStillIn()) return;
  row->dataIndex = index;
  row->setData(m_items->getItemAt(index));
  if (index < 0 || !isStillIn()) return;

  if (!keepsMark && isSelected(index)) {
    showGraphicOn(*row);
    row->onSelect();
  }
  row->Invalidate(INVALIDATE_FLAG_DATA);
}

kv_ItemRenderer* kv_ListControl::GetItemRenderer(int dataIndex) const {
  const int place = m_grid.placeOf(dataIndex);
  return place < 0 ? nullptr : m_grid.cells()[std::size_t(place)].row.get();
}
