#pragma once

class kv_UIRecord;

// What a document holds of an item icon: for the class that shows one, and for the tool that writes documents without
// it.
struct kv_ItemIconFields {
  int &element, &grade, &stack, &stackType, &category, &index;  // the category is an IconType
  void describe(kv_UIRecord& record) const;
};
