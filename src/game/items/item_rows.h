#pragma once

#include <map>

#include "game/items/sort_chain.h"
#include "player/items/item_model.h"
#include "ui/core/list_collection_data.h"

class kv_ListControl;

// What all lists of the warehouse's items share: tabs, stacks in pieces, the ways to sort, and a selection that
// outlives a rebuild of the rows.

struct kv_EInvenTabCategory {
  enum : int { ALL, EQP, COS, DECO, MAT, ROD, LURE, FISH, MAX, ETC };  // the tabs are those below MAX

  static std::string_view toString(int tab);  // empty for MAX and for what is none
  static std::uint32_t label(int tab);
  static bool admits(int tab, const kv_ItemBaseInfoType* item);  // one without a row is only under ALL
};

// An item, or a piece of its stack. The item may leave before its row does.
class ItemRow : public kv_IListCollectionData {
 public:
  ItemRow(kv_Ref<kv_ItemBase> ofItem, int pieceStack, int place)
      : item(std::move(ofItem)), info(item->itemInfo()), uid(item->itemUID()), stack(pieceStack), latest(place) {}

  const std::string& name() const;

  const kv_Ref<kv_ItemBase> item;
  const kv_ItemBaseInfoType* const info;  // may be null
  const std::uint32_t uid;
  const int stack;
  const int latest;  // its item's place in the warehouse, which has them in the order of arrival
};

constexpr std::size_t MAX_ITEM_ROWS = 10000;  // of a list: a broken stack may be of any size

// The sizes of the pieces: full ones, then the rest. Without a maximum the units stand alone, and below 0 nothing is
// divided.
std::vector<int> splitStack(int stack, int maximum, std::size_t most = MAX_ITEM_ROWS);
int stackMaximum(const kv_ItemBaseInfoType* item);  // as the warehouse counts its slots

// Rows of a class that derives from ItemRow and has its constructor, for the items that the tab admits.
template <class Row, class MaximumOf>
std::vector<kv_Ref<Row>> makeItemRows(const kv_ItemList& items, int tab, const MaximumOf& maximumOf) {
  std::vector<kv_Ref<Row>> rows;
  int place = 0;
  for (const auto& item : items) {
    const int latest = place++;
    const kv_ItemBaseInfoType* const info = item->itemInfo();
    if (!kv_EInvenTabCategory::admits(tab, info)) continue;
    for (const int stack : splitStack(item->stack(), maximumOf(info), MAX_ITEM_ROWS - rows.size()))
      rows.push_back(kv_Make<Row>(item, stack, latest));
  }
  return rows;
}

// --- Sorting: sortByChain(rows, itemSortKeys(), ItemSort::GRADE) ---

struct ItemSort {
  enum : int { GRADE, LEVEL_ASCENT, LEVEL_DESCENT, LATEST, PRICE, CLASS, COUNT };
};
std::span<const SortKey<ItemRow>> itemSortKeys();
std::span<const SortKey<ItemRow>> itemSortKeysByKind();  // those of one grade or level stand by their kind

// --- The selection ---

// How many units of each item are selected. Counted anew from the list each time, because tiles come and go as it
// scrolls.
using SelectedUnits = std::map<std::uint32_t, int>;
SelectedUnits selectedUnits(const kv_ListControl& list);
void selectUnits(kv_ListControl& list, SelectedUnits units);  // by whole rows, from the top
