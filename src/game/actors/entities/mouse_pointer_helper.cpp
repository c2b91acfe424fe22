/*
 * Decides which pointer shape is shown and for how long. Change() passes a shape to the installed
 * controller, and an entity that is picked locks its shape until a holder is no longer picked or
 * forgetOwners() runs. Controller and lock sit in one shared state, which init() fills on PCs and
 * reset() empties.
 */
#include "game/actors/entities/mouse_pointer_helper.h"

#include <array>
#include <vector>

#include "base/capabilities_helper.h"
#include "platform/window.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"
#include "world/entities/core_entity.h"

namespace qd_MousePointerHelper {

namespace {

class SystemPointer final : public kv_IMousePointerController {
 public:
  bool IsRegistered(int pointerType) const override { return pointerType == m_shown; }
  void SetChangeLock(bool locked) override { m_isLocked = locked; }
  void Change(int pointerType) override {
    using enum platform::Cursor;
    // Indexed by kv_eMousePointerType, so the order must follow that enum: CHAT is 2 and shows
    // Hand. The assertion below checks the length, not the order.
    static constexpr std::array shapes{Arrow, Crosshair, Hand, Move, Busy, Text};
    static_assert(shapes.size() == kv_eMousePointerType::TEXT + 1);
    // A negative type becomes a huge std::size_t, so one comparison guards both ends: -1 and 6 are
    // ignored, while 5 gives Text.
    if (m_isLocked || std::size_t(pointerType) >= shapes.size()) return;
    m_shown = pointerType;
    platform::showCursor(shapes[std::size_t(pointerType)]);
  }

 private:
  int m_shown = kv_eMousePointerType::NORMAL;
  bool m_isLocked = false;
};

// Those who hold the lock. It also ends when any actor dies or goes.
class Lock final : public kv_IBase {
 public:
  // Made at the first pick after the last forgetOwners(), and listens from then on.
  Lock() {
    kv_UserDB::AddEventListener<&Lock::end>(kv_EventType_ActorMonitor::REMOVE_ACTOR, this);
    kv_UserDB::AddEventListener<&Lock::end>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
  }

  std::vector<std::uint32_t> holders;  // by OwnerKey(): ids of entities come round again

 private:
  void end() { forgetOwners(); }
};

struct State {
  kv_Ref<kv_IMousePointerController> controller;
  kv_Ref<Lock> lock;
};
// Never deleted, so it can still be used while other statics are destroyed at exit.
State& state = *new State;

}  // namespace

void SetMouseController(kv_Ref<kv_IMousePointerController> controller) {
  // The new controller is in place before the old one is disposed of.
  kv_SafeDispose(std::exchange(state.controller, std::move(controller)).get());
}

void init() {
  if (!qd_CapabilitiesHelper::IsMobile()) SetMouseController(kv_Make<SystemPointer>());
  kv_TextInput::UnlockPointerChange = [] { UnlockChange(); };
}

void reset() {
  // The order matters: a locked SystemPointer ignores Change(), so the lock ends first, and the
  // controller goes last because it has to show the normal shape.
  forgetOwners();
  Change(kv_eMousePointerType::NORMAL);
  SetMouseController(nullptr);
}

void Change(int pointerType) {
  if (state.controller && !state.controller->IsRegistered(pointerType)) state.controller->Change(pointerType);
}

void LockChange() {
  if (state.controller) state.controller->SetChangeLock(true);
}

void UnlockChange() {
  if (state.controller) state.controller->SetChangeLock(false);
}

void ChangeWithEntityPicking(kv_CoreEntity* owner, int pointerType, bool canPick) {
  if (!owner || owner->IsGone() || !state.controller || !kv_UIMgr::INST) return;
  if (canPick && !kv_UIMgr::INST->IsOveredLeaf()) {
    // Before the lock, since a locked SystemPointer would ignore it. For the same reason a shape
    // that is already locked stays.
    Change(pointerType);
    LockChange();
    if (!state.lock) state.lock = kv_Make<Lock>();
    // Erased before it is added, so an owner picked in frame after frame is listed once.
    std::erase(state.lock->holders, owner->OwnerKey());
    state.lock->holders.push_back(owner->OwnerKey());
  } else if (state.lock && std::erase(state.lock->holders, owner->OwnerKey()) != 0) {
    UnlockChange();
  }
}

void forgetOwners() {
  state.lock = nullptr;
  UnlockChange();
}

}  // namespace qd_MousePointerHelper
