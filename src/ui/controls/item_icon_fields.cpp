/*
 * Passes the fields of an item icon between its owner's variables, held by reference, and a
 * document. Old binary documents are read by order alone, with the category as a name; the others
 * use 16-bit numbers, and a category name only in XML, where an unknown one becomes None.
 */
#include "ui/controls/item_icon_fields.h"

#include "data/enums/screen_types.h"
#include "ui/controls/icon.h"
#include "ui/core/control.h"
#include "ui/documents/ui_record.h"

void kv_ItemIconFields::describe(kv_UIRecord& record) const {
  if (record.reads() && !record.isXml() && record.version < kv_CoreControl::VER_2_0_1) {
    for (int* number : {&element, &grade, &stack, &stackType}) record.field("", *number);
    if (std::string name; record.field("", name)) category = kv_IconCategoryNamed(name);
    record.field("", index);
    // Read only to move past it.
    std::string unused;
    record.field("", unused);
    return;
  }
  record.field16("element", element);
  record.field16("grade", grade);
  record.field16("stack", stack);
  record.field16("stack_type", stackType);
  if (!record.isXml()) record.field16("", category);
  else if (std::string name(kv_IconCategoryName(category)); record.field("category", name))
    category = IconType::names().value(name, IconType::None);  // here the case counts
  record.field16("index", index);
}
