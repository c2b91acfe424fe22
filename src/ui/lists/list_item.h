#pragma once

#include <type_traits>
#include <utility>
#include <vector>

#include "objects/ref.h"
#include "ui/core/list_collection_data.h"
#include "ui/core/ui_value.h"

// What a list holds for one row: any counted object. Lists and rows only share it, and never dispose of it.
using kv_ListItem = kv_Ref<kv_IBase>;

// A plain value as an item: a number, a struct, the pointer to a table's row.
template <class T>
class kv_ListValue final : public kv_IListCollectionData {
 public:
  explicit kv_ListValue(T held) : value(std::move(held)) {}
  T value;
};

// An item that fills the forms of its row's document, so that the row needs no class of its own.
class kv_FormItem : public kv_IListCollectionData {
 public:
  explicit kv_FormItem(std::vector<kv_UIValue> values = {}, std::vector<kv_UIHandler> handlers = {})
      : dataform(std::move(values)), eventform(std::move(handlers)) {}
  std::vector<kv_UIValue> dataform;
  std::vector<kv_UIHandler> eventform;
};

// A counted object is an item as it is; anything else is wrapped.
template <class T>
kv_ListItem kv_ToListItem(kv_Ref<T> object) {
  return object ? kv_BaseOf(object.get()) : nullptr;
}
template <class T>
kv_ListItem kv_ToListItem(T value) {
  if constexpr (std::is_convertible_v<T, kv_IBase*>) return static_cast<kv_IBase*>(value);
  else return kv_Make<kv_ListValue<T>>(std::move(value));
}

// The item as the class or the wrapped value that it was made of; null for another kind and for none. A wrapped pointer
// is given itself.
//   kv_ListItemAs<kv_ItemBase>(item), kv_ListItemAs<int>(item), kv_ListItemAs<const kv_ShopInfoType*>(item)
template <class T>
auto kv_ListItemAs(kv_IBase* item) {
  if constexpr (std::is_polymorphic_v<T>) {
    if (T* object = dynamic_cast<T*>(item)) return object;
  }
  if constexpr (std::is_base_of_v<kv_IBase, T> || std::is_abstract_v<T>) {
    return static_cast<T*>(nullptr);
  } else {
    auto* wrapped = dynamic_cast<kv_ListValue<T>*>(item);
    if constexpr (std::is_pointer_v<T>) return wrapped ? wrapped->value : nullptr;
    else return wrapped ? &wrapped->value : nullptr;
  }
}
