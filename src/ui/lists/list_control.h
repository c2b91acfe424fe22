#pragma once

#include <array>
#include <string>
#include <vector>

#include "files/content.h"
#include "ui/lists/item_renderer.h"
#include "ui/lists/list_collection.h"
#include "ui/lists/row_grid.h"
#include "ui/lists/scroller.h"

// Shows any number of items through the few rows that fill its box. Its document names the rows' document; a screen
// gives it their class and the items, and hears CHANGE_SELECTION after each tap on a row:
//   bind("list_item", m_list);
//   m_list->setItemRendererClass<GoodsTile>();
//   m_list->DataProvider().Set(goods);
//   on("list_item", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { show(m_list->selectedIndex()); });
//
// A change of the items builds and binds the rows inside the call, and keeps the position. All else is only noted:
// rows follow positions, selection and settings at the next drawing, or at ValidateList. A row may do anything to its
// list from any of its hooks. A list that is drawn with items but without rows is a miss.
class kv_ListControl : public kv_Scroller {
 public:
  static constexpr int TYPE = kv_EControlType::LIST;
  static constexpr const char* LIST_SELECTION_TEMPLATE = "media/ui/bin/common/listselection01.ui.xml";

  kv_ListControl();
  void dispose() override;

  // --- Items and rows ---

  kv_ListCollection& DataProvider() const { return *m_items; }

  // Disposes of all rows and makes new ones. Give it before the items: only a change of those sets the scroll range.
  template <std::derived_from<kv_ItemRenderer> Row>
  void setItemRendererClass() {
    setItemRendererClass(makeControl<Row>);
  }
  void setItemRendererClass(kv_ControlClass rowClass);
  kv_ControlClass ItemRendererClass() const { return m_rowClass; }
  const kv_Content& ItemRendererSrc() const { return m_rowDocument; }

  // The row that stands for that item now; null outside the grid. Past the last item it is one without data.
  kv_ItemRenderer* GetItemRenderer(int dataIndex) const;
  template <class Row>
  Row* GetItemRenderer(int dataIndex) const {
    return dynamic_cast<Row*>(GetItemRenderer(dataIndex));
  }
  int GetFirstItemRendererDataIndex() const;  // at the present position; -1 without rows

  // A row with the item gap, and how many of those fit along the axis. Each is 1 while there are no rows.
  int GetSlotWidth() const;
  int GetSlotHeight() const;
  int GetMaxVisibleElement() const;

  // --- Layout. With both directions it is horizontal, with neither it has no rows. ---

  bool horizontalLayout() const { return m_isHorizontal; }
  bool verticalLayout() const { return m_isVertical; }
  bool multiLine() const { return m_isMultiLine; }
  int itemgab() const { return m_itemGap; }  // along the axis
  int lineGab() const { return m_lineGap; }  // across it
  void setHorizontalLayout(bool on) { m_isHorizontal = on, invalidateGrid(); }
  void setVerticalLayout(bool on) { m_isVertical = on, invalidateGrid(); }
  void setMultiLine(bool on) { m_isMultiLine = on, invalidateGrid(); }
  void setItemgab(int gap) { m_itemGap = gap, invalidateGrid(); }
  void setLineGab(int gap) { m_lineGap = gap, invalidateGrid(); }

  void Validate() override;  // another size shows in the grid only at its next layout
  void ValidateList();

  // --- Selection: indices of items, which nothing checks or renumbers. Only taps raise the event; a reset clears it,
  // unless it keeps places (kept_places.h). ---

  int selectedIndex() const { return m_selected.empty() ? -1 : m_selected.back(); }
  void setSelectedIndex(int index) { setSelectedIndices({index}); }
  const std::vector<int>& selectedIndices() const { return m_selected; }  // in the order in which they were selected
  void setSelectedIndices(std::vector<int> indices);
  void addSelection(std::vector<int> indices);

  bool multiSelection = false;  // whether the mode may begin in which taps add and remove
  void beginMultiSelect() { m_isMultiSelecting = multiSelection; }
  void endMultiSelect() { m_isMultiSelecting = false; }

  // --- Scrolling ---

  void scrollToIndex(int index);  // a jump that counts slots, also in a grid, and does not stop a throw

  double scrollbaralpha() const;
  void setScrollbaralpha(double alpha);

  // An arrow shows while there is more on its side, and only on a list with a clip rectangle.
  bool ArrowRight() const { return m_hasArrow[kv_ScrollArrows::RIGHT]; }
  void setArrowRight(bool on) { m_hasArrow[kv_ScrollArrows::RIGHT] = on; }
  // For all lists from then on.
  void setTopScrollArrowSkin(std::string path) { replaceArrow(kv_ScrollArrows::TOP, std::move(path)); }
  void setBottomScrollArrowSkin(std::string path) { replaceArrow(kv_ScrollArrows::BOTTOM, std::move(path)); }
  void setLeftScrollArrowSkin(std::string path) { replaceArrow(kv_ScrollArrows::LEFT, std::move(path)); }
  void setRightScrollArrowSkin(std::string path) { replaceArrow(kv_ScrollArrows::RIGHT, std::move(path)); }

  // --- Input and frame ---

  kv_Call<> OnMouseDownBefor;  // on each press that it takes, before it looks for the row

  bool IsCollision(kv_Point point);      // whether that lies on an enabled row
  bool IsListCollision(kv_Point point);  // or in the gap between two of a line

  const kv_PropertyTable& properties() const override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void OnDrag(kv_Point point) override;
  void OnEndDrag() override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 protected:
  void InitializedCall() override;
  void DeActivedCall() override;
  void describeBody(kv_UIRecord& record) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void startScroll() override;
  void completeScroll() override;

  virtual bool IsOnMultiSelect() const { return m_isMultiSelecting; }
  virtual void RemoveSelection(int index);
  virtual void RemoveSelectionAll();
  virtual void SetItemRendererRes(std::string_view path = {}, const kv_Content& source = {});

  // The steps, in their order.
  virtual void InvalidateLayout();
  virtual void InvalidateScroll();
  virtual void InvalidateScrollArrow() {}
  virtual void InvalidateItemData();
  virtual void InvalidateSelected();
  virtual void InvalidateStyle();

 private:
  using Row = kv_Ref<kv_ItemRenderer>;

  // list_control.cpp
  void invalidateGrid();
  void onResetData();
  void onAddData();
  void onRemoveData(int index);
  void onReplaceData(int index);
  void rebuild();
  void checkNewItems();
  void renderClipped(kv_IRenderer& renderer, const kv_IRenderableArgs* args);

  // list_geometry.cpp
  bool hasLayout() const { return m_isHorizontal || m_isVertical; }
  Axis& axis() { return m_isHorizontal ? m_horizontal : m_vertical; }
  const Axis& axis() const { return m_isHorizontal ? m_horizontal : m_vertical; }
  int lengthOf(const kv_CoreControl& box) const { return m_isHorizontal ? box.width() : box.height(); }
  int breadthOf(const kv_CoreControl& box) const { return m_isHorizontal ? box.height() : box.width(); }
  int slotSize() const { return m_isHorizontal ? GetSlotWidth() : GetSlotHeight(); }
  int countLines() const;
  kv_RowGrid::Shape gridShape() const;
  int slotAtPosition() const;
  void updateRange();
  void arrangeRows();

  // list_rows.cpp
  Row allocateItemRenderer();
  void deactivate(const Row& row);
  void restoreItemRenderer(const Row& row);
  void disposeItemRenderPool();
  void RemoveItemRenderingList(bool dispose, Row nextTypical = nullptr);
  void bind(const Row& row);

  // list_selection.cpp
  bool isSelected(int index) const;
  kv_ItemRenderer* rowWithItem(int index) const;
  void unmark(kv_ItemRenderer& row);
  void showGraphicOn(kv_ItemRenderer& row);
  template <class Accepts>
  kv_ItemRenderer* rowAt(kv_Point local, int gapBefore, Accepts accepts) const;
  kv_ItemRenderer* enabledRowAt(kv_Point local, int gapBefore = 0) const;
  bool takesInputAt(kv_Point local);
  Row takePressedRow();
  bool selectByTap(int index);

  // list_feedback.cpp
  kv_Scrollbar* bar() const;
  void InvalidateScrollStyle();
  void InvalidateScrollPos();
  void fadeBar(double alpha, double delay);
  void replaceArrow(kv_ScrollArrows::Side side, std::string path);
  void placeArrow(kv_ScrollArrows::Side side, kv_ScrollArrow& arrow) const;
  void renderFeedback(kv_IRenderer& renderer, const kv_IRenderableArgs* args);

  bool m_isHorizontal = true, m_isVertical = false, m_isMultiLine = false;
  int m_itemGap = 0, m_lineGap = 0;
  bool m_ownsSelectionGraphic = true;
  bool m_hasDirectInput = true;  // a tap that changes the selection also reaches the row
  std::array<bool, kv_ScrollArrows::SIDES> m_hasArrow{};
  std::string m_rowPath;

  const kv_Ref<kv_ListCollection> m_items = kv_Make<kv_ListCollection>();
  bool m_hasNewItems = false;  // since the last drawing
  kv_Content m_rowDocument;
  kv_ControlClass m_rowClass = nullptr;
  Row m_typical;  // it gives the size of all, and is the last cell that was built
  kv_RowGrid m_grid;
  unsigned m_clearings = 0;  // of the grid: by this a step sees that a row's hook has built another meanwhile
  std::vector<Row> m_pool;

  std::vector<int> m_selected, m_deselected;  // the second: since the last selection step
  bool m_isMultiSelecting = false;
  kv_Weak<kv_ItemRenderer> m_pressedRow;  // it stays active while the grid is built anew, so that its press goes on
  kv_Sight::Thing m_pressedThing;
  kv_Ref<kv_ListSelection> m_selectionGraphic;
  kv_TweenSlot m_barFade;
};

using kv_IItemRendererable = kv_ListControl;  // nothing else is one
