#pragma once

#include "objects/ref.h"

class kv_CoreEntity;

struct kv_eMousePointerType {
  enum : int { NORMAL, BATTLE, CHAT, DECO, FISH, TEXT };
};

class kv_IMousePointerController : public kv_IBase {
 public:
  virtual bool IsRegistered(int pointerType) const = 0;  // it is the one shown
  virtual void Change(int pointerType) = 0;              // nothing while locked
  virtual void SetChangeLock(bool locked) = 0;
};

// The shape of the pointer, which says what a click would do. Entities choose and lock it as they are picked, and the
// running scene asks for the normal one at the end of each frame. Without a controller, as on phones, nothing happens.
namespace qd_MousePointerHelper {

void init();                                                             // on PCs, with the cursors of the system
void reset();                                                            // as before that
void SetMouseController(kv_Ref<kv_IMousePointerController> controller);  // disposes of the one before

void Change(int pointerType);
void LockChange();
void UnlockChange();

// From an entity's CanPicking(), with its answer. The lock also ends when any actor next dies or is removed.
void ChangeWithEntityPicking(kv_CoreEntity* owner, int pointerType, bool canPick);
void forgetOwners();  // and unlocks

}  // namespace qd_MousePointerHelper
