#pragma once

#include "game/items/sort_chain.h"
#include "ui/controls/simple_button.h"
#include "ui/lists/list_control.h"

// Sorts the rows and shows them from the top of their list, and the order's name on its button. An item that was
// selected stays selected.
template <class Row>
void showSorted(kv_ListControl& list, const kv_Ref<kv_ListOf<Row>>& rows, std::span<const SortKey<Row>> keys,
                int chosen, kv_SimpleButton& button) {
  const kv_Ref<Row> selected = list.DataProvider().getItemAt<Row>(list.selectedIndex());
  sortByChain(rows->items, keys, chosen);
  button.countsEachTap = true;
  button.setLabelTID(int(sortLabel(keys, chosen)));
  list.scrollToIndex(0);
  list.ValidateList();
  list.DataProvider().SetReference(rows);
  const auto place = std::ranges::find(rows->items, selected);
  if (selected && place != rows->items.end()) list.setSelectedIndex(int(place - rows->items.begin()));
}
