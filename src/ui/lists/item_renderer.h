#pragma once

#include "engine/second_tap.h"
#include "ui/lists/list_item.h"
#include "ui/screens/layer_ui.h"

// A row of a list: a small screen of its own, read from the list's row document. The list makes a few and gives them
// other items as it scrolls, with no empty one between, so setData sets everything that depends on the item. This class
// fills the document's forms from a kv_FormItem.
class kv_ItemRenderer : public kv_CoreLayerUI {
 public:
  static constexpr int TYPE = kv_EControlType::ITEMRENDERER;

  void dispose() override;  // it only lets go of its item

  const kv_ListItem& data() const { return m_data; }
  template <class T>
  auto dataAs() const {  // null for an item of another kind, and for none
    return kv_ListItemAs<T>(m_data.get());
  }
  kv_Sight::Thing thing();                 // what it stands for. Lists are filled anew with items that were made anew
  virtual void setData(kv_ListItem item);  // none past the last item and in the pool; an override calls this one first

  int index = -1;      // of its cell in the grid
  int dataIndex = -1;  // of its item, set before that; -1 past the last one, and left as it was in the pool

  // The mark of a selected item. Either call may come again without the other between.
  virtual bool isSelect() const { return false; }
  virtual void onSelect() {}
  virtual void onRemoveSelect() {}

 private:
  kv_ListItem m_data;
};

using kv_IItemRenderer = kv_ItemRenderer;  // nothing else is one

// A row that acts on a tap, and not at the end of a drag.
//   class FriendTile final : public kv_TileControl {
//     void InitializedCall() override { bind("label_name", m_name); }
//     void setData(kv_ListItem item) override {
//       kv_TileControl::setData(item);
//       const auto* shown = dataAs<Friend>();
//       m_name->setText(shown ? shown->name : "");
//     }
//     void OnClick() override { … }
//   };
class kv_TileControl : public kv_ItemRenderer {
 public:
  bool selected = false;  // for the classes that keep their mark here

  const kv_PropertyTable& properties() const override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void OnDrag(kv_Point) override { m_isDragging = true; }
  void OnEndDrag() override;
  void OnRemoved() override;

 protected:
  void CheckValidClick();
  virtual void OnClick() {}  // inside the release; it may reset, change or close its own list

  // The delay of a play info counts once for each row of the list, and its speed not at all.
  bool startPlayInfo(const kv_AnimationPlayInfo& info) override;

 private:
  bool m_isDragging = false;
};
