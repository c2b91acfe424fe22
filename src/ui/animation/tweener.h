#pragma once

#include "objects/object.h"
#include "ui/documents/ui_record.h"

// Moves one property of a control; documents file them under its states. It cannot be read yet.
class kv_UITweener final : public kv_IBase {
 public:
  void describe(kv_UIRecord& record) { record.fail(); }
};
