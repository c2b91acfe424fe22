#pragma once

#include "objects/object.h"
#include "ui/documents/ui_record.h"

class kv_CoreControl;

struct kv_eUISoundTrigger {
  enum : int { ACTIVE, DEACTIVE, VISIBLE, INVISIBLE, ON_ANI_OVER, CLICK };
};

// The sounds of one control. It has none yet.
class kv_UISoundPlayer final : public kv_IBase {
 public:
  explicit kv_UISoundPlayer(kv_CoreControl* /*owner*/) {}

  void PlayTriggered(int /*trigger*/) {}
  void StopAllRepeat() {}
  bool HasBgm(int /*trigger*/) const { return false; }

  // The attribute "sound" of the control's element; in the bytes, what follows the flag.
  void describe(kv_UIRecord& record) { record.fail(); }
};
