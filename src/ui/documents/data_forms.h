#pragma once

#include "objects/object.h"
#include "ui/documents/ui_record.h"

// Ties places in a list of values or handlers to properties of a layer's controls. It has no forms yet.
class kv_DataFormContainer final : public kv_IBase {
 public:
  explicit kv_DataFormContainer(kv_CustomIdProvider& /*owner*/) {}

  // In XML the record is the document's body.
  void describe(kv_UIRecord& record) {
    for (const char* element : {"DataForm", "EventForm"})
      record.each(element, kv_UIRecord::INT32, 0, [](kv_UIRecord& entry, std::size_t) { entry.fail(); });
  }
};
