/*
 * Changes the items of a list and tells the listeners within the same call, once the sequence has
 * changed. A new set of items goes through SetReference() and sends RESET, while single changes
 * send their index. m_items is never null: an empty sequence stands for none.
 */
#include "ui/lists/list_collection.h"

using Event = kv_ListCollectionEvent;

void kv_ListCollection::dispose() {
  m_items = kv_Make<kv_ListOf<>>();
  kv_EventDispatcher::dispose();
}

void kv_ListCollection::Set(const kv_ListSequence& items) {
  const auto copy = kv_Make<kv_ListOf<>>();
  copy->items.reserve(std::size_t(items.length()));
  for (int i = 0; i < items.length(); ++i) copy->items.emplace_back(items.item(i));
  SetReference(copy);
}

// A listener may dispose of the list, and with it of the collection: each change holds it.

void kv_ListCollection::SetReference(kv_Ref<kv_ListSequence> items) {
  if (IsGone()) return;
  const kv_Ref held(this);
  if (!items) items = kv_Make<kv_ListOf<>>();
  m_items = std::move(items);
  dispatchEventNow(Event::RESET);
}

bool kv_ListCollection::addItemAt(const kv_ListItem& item, int index) {
  // An index equal to the length appends. The insertion is the last condition, so a refusal leaves
  // everything as it was.
  if (IsGone() || index < 0 || index > length() || !m_items->insert(index, item.get())) return false;
  kv_Ref(this)->dispatchEventNow(Event::ADD_ITEM, index);
  return true;
}

bool kv_ListCollection::removeItemAt(int index) {
  if (index < 0 || index >= length()) return false;
  m_items->erase(index);
  kv_Ref(this)->dispatchEventNow(Event::REMOVE_ITEM, index);
  return true;
}

bool kv_ListCollection::setItemAt(kv_ListItem item, int index) {
  // Inserts before it erases, so that a refused item costs nothing: X at 1 in A, B, C gives A, X,
  // B, C, and erasing 2 leaves A, X, C.
  if (index < 0 || index >= length() || !m_items->insert(index, item.get())) return false;
  m_items->erase(index + 1);
  kv_Ref(this)->dispatchEventNow(Event::REPLACE_ITEM, index);
  return true;
}
