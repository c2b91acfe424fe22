#pragma once

#include <initializer_list>
#include <iterator>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "ui/lists/list_item.h"

// Items in their order, as a list sees them.
class kv_ListSequence : public kv_IBase {
 public:
  virtual int length() const = 0;
  kv_IBase* at(int index) const { return index >= 0 && index < length() ? item(index) : nullptr; }

 private:
  friend class kv_ListCollection;
  virtual kv_IBase* item(int index) const = 0;
  virtual bool insert(int index, kv_IBase* item) = 0;  // false for one of another class
  virtual void erase(int index) = 0;
};

// A sequence that a screen shares with its list, and goes on filling, sorting and reading by its own class.
template <class T = kv_IBase>
class kv_ListOf final : public kv_ListSequence {
 public:
  std::vector<kv_Ref<T>> items;
  int length() const override { return int(items.size()); }

 private:
  kv_IBase* item(int index) const override { return kv_BaseOf(items[std::size_t(index)].get()); }
  bool insert(int index, kv_IBase* item) override {
    T* own = dynamic_cast<T*>(item);
    if (own || !item) items.emplace(items.begin() + index, own);
    return own || !item;
  }
  void erase(int index) override { items.erase(items.begin() + index); }
};

// All arrive inside the call that changed the items, the list's own listener first.
struct kv_ListCollectionEvent {
  static inline const kv_EventType<> RESET{"reset"};
  static inline const kv_EventType<int> ADD_ITEM{"addItem"}, REMOVE_ITEM{"removeItem"}, REPLACE_ITEM{"replaceItem"};
};

// The items of one list. It never disposes of an item, and never empties a sequence that it shares.
//   list->DataProvider().Set(friends);         // any range: counted objects as they are, plain values wrapped
//   list->DataProvider().SetReference(m_bag);  // a kv_ListOf; call it again to show what has changed in it
class kv_ListCollection final : public kv_EventDispatcher {
 public:
  void dispose() override;

  template <class Range>
  requires requires(const Range& range) { std::begin(range); }
  void Set(const Range& items) {
    const auto copy = kv_Make<kv_ListOf<>>();
    if constexpr (requires { std::size(items); }) copy->items.reserve(std::size(items));
    for (const auto& item : items) copy->items.push_back(kv_ToListItem(item));
    SetReference(copy);
  }
  void Set(std::initializer_list<kv_ListItem> items) { Set<>(items); }
  void Set(const kv_ListSequence& items);
  void SetReference(kv_Ref<kv_ListSequence> items);  // null: none
  void removeAll() { SetReference(nullptr); }

  kv_ListSequence& data() const { return *m_items; }
  int length() const { return m_items->length(); }                     // the present one, also of a shared sequence
  kv_IBase* getItemAt(int index) const { return m_items->at(index); }  // null out of range
  template <class T>
  auto getItemAt(int index) const {
    return kv_ListItemAs<T>(getItemAt(index));
  }

  // These change a shared sequence too. False, and no event, for an index out of range or an item that it cannot hold.
  bool addItem(const kv_ListItem& item) { return addItemAt(item, length()); }
  bool addItemAt(const kv_ListItem& item, int index);
  bool removeItemAt(int index);
  bool setItemAt(kv_ListItem item, int index);

 private:
  kv_Ref<kv_ListSequence> m_items = kv_Make<kv_ListOf<>>();
};
