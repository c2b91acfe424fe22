#pragma once

#include "game/menu/navi_node.h"
#include "ui/core/list_collection_data.h"
#include "ui/lists/item_renderer.h"

class NaviButton;

// A row of a container's list.
class ChildNaviData final : public kv_IListCollectionData {
 public:
  ChildNaviData(NaviNode* node, int index) : child(node), order(index) {}
  void dispose() override;

  kv_Ref<NaviNode> child;
  int order;  // among the container's children
};

// Lends itself to the button of its row as that one's screen, and hides without one.
class kv_TileNaviButton final : public kv_TileControl {
 public:
  void dispose() override;
  void setData(kv_ListItem item) override;

 private:
  void releaseButton();

  kv_Weak<NaviButton> m_NaviNode;
};
