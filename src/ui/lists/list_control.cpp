// A list's life, its answers to changes of the items, and its frame.

#include "ui/lists/list_control.h"

#include <algorithm>

#include "base/misses.h"
#include "render/render_stacks.h"
#include "render/scissor.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"
#include "ui/lists/kept_places.h"

// --- Life ---

// Here and not at the initialisation, so that no screen's listener can be before these.
kv_ListControl::kv_ListControl() {
  using Event = kv_ListCollectionEvent;
  m_items->addEventListener<&kv_ListControl::onResetData>(Event::RESET, this);
  m_items->addEventListener<&kv_ListControl::onAddData>(Event::ADD_ITEM, this);
  m_items->addEventListener<&kv_ListControl::onRemoveData>(Event::REMOVE_ITEM, this);
  m_items->addEventListener<&kv_ListControl::onReplaceData>(Event::REPLACE_ITEM, this);
}

void kv_ListControl::InitializedCall() {
  kv_Scroller::InitializedCall();
  if (!m_selectionGraphic) m_selectionGraphic = kv_ControlFactory::Create<kv_ListSelection>();
  m_selectionGraphic->Initialize();
  // Reading the document only stored the path; it is put to use here, when the selection graphic
  // is ready.
  SetItemRendererRes(m_rowPath);
}

void kv_ListControl::DeActivedCall() {
  // The size is asked anew on each turn and the row is copied out of the pool, because OnDeActive
  // may change the pool.
  for (std::size_t i = 0; i < m_pool.size(); ++i)
    if (const Row row = m_pool[i]; row->IsActivated()) row->OnDeActive();
  m_horizontal.throwTarget = 0;
}

void kv_ListControl::dispose() {
  const kv_Ref held(this);
  m_rowDocument = {};
  m_rowClass = nullptr;
  m_rowPath.clear();
  m_hasArrow = {};
  disposeItemRenderPool();
  ++m_clearings;
  // Both are taken out of the members before a row is disposed. Whatever calls back into the list
  // meanwhile finds no typical row and an empty grid, and the item listeners return early.
  const Row typical = std::exchange(m_typical, nullptr);
  const kv_RowGrid grid = std::exchange(m_grid, {});
  for (const auto& cell : grid.cells()) cell.row->dispose();  // while a grid is built, not all are children yet
  // It may be gone by now, and is not disposed twice.
  if (typical && !typical->IsGone()) typical->dispose();
  m_selected.clear(), m_deselected.clear();
  m_pressedRow = {};
  kv_SafeDispose(std::exchange(m_selectionGraphic, nullptr).get());
  // The collection puts in its empty sequence directly and not through SetReference(), so no RESET
  // comes back to this list.
  m_items->dispose();
  OnMouseDownBefor = nullptr;
  m_barFade.stop();
  kv_Scroller::dispose();
}

const kv_PropertyTable& kv_ListControl::properties() const {
  using L = kv_ListControl;
  using P = kv_Property;
  // Built at the first call and shared by all lists, on top of the scroller's table. The entries
  // made with P::method have a setter and nothing to read.
  static const kv_PropertyTable table(kv_Scroller::properties(),
                                      {
                                          P::of<&L::horizontalLayout, &L::setHorizontalLayout>("horizontalLayout"),
                                          P::of<&L::verticalLayout, &L::setVerticalLayout>("verticalLayout"),
                                          P::of<&L::multiLine, &L::setMultiLine>("multiLine"),
                                          P::of<&L::itemgab, &L::setItemgab>("itemgab"),
                                          P::of<&L::lineGab, &L::setLineGab>("lineGab"),
                                          P::of<&L::selectedIndex, &L::setSelectedIndex>("selectedIndex"),
                                          P::of<&L::multiSelection>("multiSelection"),
                                          P::of<&L::scrollbaralpha, &L::setScrollbaralpha>("scrollbaralpha"),
                                          P::of<&L::ArrowRight, &L::setArrowRight>("ArrowRight"),
                                          P::method<&L::setTopScrollArrowSkin>("topScrollArrowSkin"),
                                          P::method<&L::setBottomScrollArrowSkin>("bottomScrollArrowSkin"),
                                          P::method<&L::setLeftScrollArrowSkin>("leftScrollArrowSkin"),
                                          P::method<&L::setRightScrollArrowSkin>("rightScrollArrowSkin"),
                                      });
  return table;
}

void kv_ListControl::describeBody(kv_UIRecord& record) {
  // For flags that are on by default. When XML is read, an absent attribute and any word but
  // "false" mean true, so "1" does too, which an ordinary bool field would read as false. Writing,
  // and both directions in bytes, treat it as an ordinary bool.
  const auto onUnlessFalse = [&](const char* name, bool& flag) {
    if (!record.isXml() || !record.reads()) return void(record.field(name, flag));
    std::string word;
    flag = !record.field(name, word) || word != "false";
  };
  // The calls from here on are the layout of the bytes: one that is added, removed or moved shifts
  // all that follow it. In XML the fieldOr flags fall back to false when absent, while the
  // policies, gaps and arrows keep what they had.
  kv_Scroller::describeBody(record);
  record.fieldOr("layout_h", m_isHorizontal, false);
  record.fieldOr("layout_v", m_isVertical, false);
  record.field("scrollpolicy_h", horizontalScrollPolicy);
  record.field("scrollpolicy_v", verticalScrollPolicy);
  record.fieldOr("multiline", m_isMultiLine, false);
  record.field("itemgab", m_itemGap);
  record.field("linegab", m_lineGap);
  onUnlessFalse("default_selection", m_ownsSelectionGraphic);
  record.field("itemrenderer", m_rowPath);
  onUnlessFalse("direct_input", m_hasDirectInput);
  record.field("arrow_top", m_hasArrow[kv_ScrollArrows::TOP]);
  record.field("arrow_bottom", m_hasArrow[kv_ScrollArrows::BOTTOM]);
  record.field("arrow_left", m_hasArrow[kv_ScrollArrows::LEFT]);
  record.field("arrow_right", m_hasArrow[kv_ScrollArrows::RIGHT]);
}

// --- Changes of the items ---

void kv_ListControl::onResetData() {
  // Noted even without a typical row, so that checkNewItems() can later report items that nothing
  // can show.
  m_hasNewItems = true;
  if (!m_typical) return;
  // With kept places only the selected indices that no longer exist go: of 1, 4 and 7, with five
  // new items, 1 and 4 stay. Otherwise both the scroll position and the selection start afresh.
  if (kv_KeptPlaces::isOn()) std::erase_if(m_selected, [this](int index) { return index >= m_items->length(); });
  else ResetScroll(), RemoveSelectionAll();
  updateRange();
  rebuild();
}

void kv_ListControl::onAddData() {
  m_hasNewItems = true;
  if (!m_typical) return;
  stopScrolling();
  updateRange();
  rebuild();
}

void kv_ListControl::onRemoveData(int index) {
  m_hasNewItems = true;
  // Stands before the return, because the selection has to follow the items even while there are
  // no rows.
  RemoveSelection(index);
  if (!m_typical) return;
  stopScrolling();
  updateRange();
  // The range may have become shorter: at position 500 with a new maximum of 420 the list moves to
  // 420. This has to come after updateRange() and before the rows are placed.
  axis().position = std::min(axis().position, axis().range.max);
  rebuild();
}

void kv_ListControl::onReplaceData(int index) {
  const int place = m_grid.placeOf(index);
  // An item without a cell needs nothing now. For one that has a cell only that cell is marked;
  // the number of items is the same, so range and layout stay.
  if (place < 0) return;
  m_grid.cells()[std::size_t(place)].needsItem = true;
  InvalidateItemData();
}

// Does at once what ValidateList() does by its flags, and likewise begins with the layout, then
// the scroll position, the items and the selection.
void kv_ListControl::rebuild() {
  InvalidateLayout();
  InvalidateScroll();
  InvalidateItemData();
  InvalidateSelected();
  InvalidateScrollArrow();
}

// --- What was only noted ---

void kv_ListControl::invalidateGrid() { m_invalid.layout = m_invalid.scroll = m_invalid.data = true; }

void kv_ListControl::Validate() {
  kv_Scroller::Validate();
  Invalidate(INVALIDATE_FLAG_SELECTED);
}

// What a row's hook notes meanwhile waits for the next pass.
void kv_ListControl::ValidateList() {
  const kv_Ref held(this);
  const Invalid invalid = std::exchange(m_invalid, {});
  // A step brings along those that depend on it: layout leads to scroll, arrows and items, and
  // scroll to arrows and items. Selection and styles run only when they were noted themselves.
  if (invalid.layout) InvalidateLayout();
  if (invalid.scroll || invalid.layout) InvalidateScroll(), InvalidateScrollArrow();
  if (invalid.data || invalid.scroll || invalid.layout) InvalidateItemData();
  if (invalid.selected) InvalidateSelected();
  if (invalid.styles) InvalidateStyle();
}

// Not inside the change: a list that is emptied and filled again keeps its position, and the row class may come last.
void kv_ListControl::checkNewItems() {
  // While the list moves or a drag is ready the flag stays set, so the check is made in a later
  // frame and does not pull the position from under the player.
  if (!m_hasNewItems || isMoving() || IsDragReady()) return;
  m_hasNewItems = false;
  // Brings the position back into the range that the new items left. Items without a row or a
  // layout to show them are a miss, reported once for each change because the flag is already
  // cleared; an empty list is none.
  if (m_typical && hasLayout()) setPosition(axis(), std::clamp(axis().position, axis().range.min, axis().range.max));
  else if (m_items->length() > 0) kv_Misses::report(kv_MissKind::LIST, GetCustomID());
}

// --- Drawing ---

void kv_ListControl::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone() || !visible()) return;
  const kv_Ref held(this);
  // Comes before ValidateList(), so that what the corrected position calls for is still done in
  // this frame.
  checkNewItems();
  ValidateList();
  scissorClipping ? renderClipped(renderer, args) : kv_Scroller::Render(renderer, args);
  // Drawing may have disposed of the list; the hold above keeps the object itself valid up to this
  // question.
  if (!IsGone()) renderFeedback(renderer, args);
}

void kv_ListControl::renderClipped(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // The list's matrix is on the stack only while the scissor is made, which places scissorClipping
  // in the list's own coordinates. The drawing then starts from the same stack as it does without
  // clipping.
  kv_MatrixStack::Push(LocalMatrix());
  const kv_PushedScissor clip(renderer, *scissorClipping);
  kv_MatrixStack::Pop();
  // The clip has to live until the scroller has drawn. If nothing of it is left, the contents are
  // not drawn at all.
  if (!clip.isEmpty()) kv_Scroller::Render(renderer, args);
}

void kv_ListControl::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_Scroller::InRender(renderer, args);
  // Drawn after the scroller's contents and so on top of the rows, within the same clipping. It is
  // null once the list is disposed.
  if (m_selectionGraphic) m_selectionGraphic->Render(renderer, args);
}
