#include "game/actors/entities/mouse_pointer_helper.h"

#include <array>
#include <map>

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
    static constexpr std::array shapes{Arrow, Crosshair, Hand, Move, Busy, Text};
    static_assert(shapes.size() == kv_eMousePointerType::TEXT + 1);
    if (m_isLocked || std::size_t(pointerType) >= shapes.size()) return;
    m_shown = pointerType;
    platform::showCursor(shapes[std::size_t(pointerType)]);
  }

 private:
  int m_shown = kv_eMousePointerType::NORMAL;
  bool m_isLocked = false;
};

// An entity that has been asked, until the next removal of an actor.
class Owner final : public kv_IBase {
 public:
  explicit Owner(std::uint32_t key) : m_key(key) {
    kv_UserDB::AddEventListener<&Owner::onRemoved>(kv_EventType_ActorMonitor::REMOVE_ACTOR, this);
    kv_UserDB::AddEventListener<&Owner::onDied>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
  }
  void dispose() override {
    kv_UserDB::RemoveEventListener<&Owner::onRemoved>(kv_EventType_ActorMonitor::REMOVE_ACTOR, this);
    kv_UserDB::RemoveEventListener<&Owner::onDied>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
    kv_IBase::dispose();
  }

  bool holdsLock = false;

 private:
  void onRemoved();
  void onDied() {
    kv_UserDB::RemoveEventListener<&Owner::onDied>(kv_EventType_ActorMonitor::DIE_ACTOR, this);
    UnlockChange();
  }

  const std::uint32_t m_key;
};

struct State {
  kv_Ref<kv_IMousePointerController> controller;
  std::map<std::uint32_t, kv_Ref<Owner>> owners;  // by OwnerKey(): ids of entities come round again
};
State& state = *new State;

void Owner::onRemoved() {
  const kv_Ref<Owner> self = this;
  dispose();
  state.owners.erase(m_key);
  UnlockChange();
}

}  // namespace

void SetMouseController(kv_Ref<kv_IMousePointerController> controller) {
  kv_SafeDispose(std::exchange(state.controller, std::move(controller)).get());
}

void init() {
  if (!qd_CapabilitiesHelper::IsMobile()) SetMouseController(kv_Make<SystemPointer>());
  kv_TextInput::UnlockPointerChange = [] { UnlockChange(); };
}

void reset() {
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
  kv_Ref<Owner>& entry = state.owners[owner->OwnerKey()];
  if (!entry) entry = kv_Make<Owner>(owner->OwnerKey());

  if (canPick && !kv_UIMgr::INST->IsOveredLeaf()) {
    Change(pointerType);
    LockChange();
    entry->holdsLock = true;
  } else if (std::exchange(entry->holdsLock, false)) {
    UnlockChange();
  }
}

void forgetOwners() {
  for (const auto& [key, owner] : std::exchange(state.owners, {})) owner->dispose();
  UnlockChange();
}

}  // namespace qd_MousePointerHelper
