/*
 * Gives controls their ids, finds the living ones by id, and makes controls from the class
 * registered for a type. An id and type travel through the shared state: announce stores them, the
 * base constructor takes them out, and enter lists the finished control. Null objects and the
 * stack of id providers sit in the same state, which reset replaces as a whole; the class table
 * stands apart and survives.
 */
#include "ui/core/control_factory.h"

#include <stdexcept>
#include <unordered_map>

#include "base/maths/numbers.h"
#include "ui/control_classes.h"
#include "ui/screens/custom_id_provider.h"

namespace {

constexpr std::uint32_t LAST_ID = 0xFFFFFF;
constexpr std::uint32_t LAYER_GROUPS = 4;  // a screen has its group above those bits

struct State {
  std::uint32_t lastId = 1;
  bool hasWrapped = false;
  // Not owned: an entry has to go before its control does, or FindControlInst returns a dangling
  // pointer.
  std::unordered_map<std::uint32_t, kv_CoreControl*> controls;
  std::vector<kv_Weak<kv_CustomIdProvider>> providers;
  std::unordered_map<kv_ControlClass, kv_Ref<kv_CoreControl>> nullObjects;
  std::optional<std::pair<std::uint32_t, int>> announced;
};
State* state = new State;

std::map<int, kv_ControlClass>& classes() {
  static auto& byType = *new auto(kv_StandardControlClasses());
  return byType;
}

kv_ControlClass classOf(int type) {
  const auto found = classes().find(type);
  return found == classes().end() ? nullptr : found->second;
}

// An id counts as used if any group has it: for 5 that is 0x5, 0x1000005, 0x2000005 or 0x3000005.
bool isInUse(std::uint32_t id) {
  for (std::uint32_t group = 0; group < LAYER_GROUPS; ++group)
    if (state->controls.contains(group << 24 | id)) return true;
  return false;
}

}  // namespace

kv_Ref<kv_CoreControl> kv_ControlFactory::CreateEmpty(int eControlType, kv_ControlClass customClass, double px,
                                                      double py, double dw, double dh, std::uint32_t dwVersion) {
  const std::uint32_t id = AutoGenNextId(eControlType);
  const kv_ControlClass make = customClass ? customClass : classOf(eControlType);
  if (!make) return nullptr;
  kv_Ref<kv_CoreControl> control = make(id, eControlType);
  control->SetupDocumentVerForEmpty(dwVersion);
  // NAN means not given, and a pair counts only when both halves are there: px alone moves
  // nothing.
  if (!std::isnan(px) && !std::isnan(py)) control->MoveTo(kv_ToInt(px), kv_ToInt(py));
  if (!std::isnan(dw) && !std::isnan(dh)) control->setWidth(kv_ToInt(dw)), control->setHeight(kv_ToInt(dh));
  return control;
}

void kv_ControlFactory::announce(Identity identity) { state->announced = {identity.id, identity.type}; }

kv_ControlFactory::Identity kv_ControlFactory::takeAnnounced() {
  // Emptied as it is read, so one announcement serves one control, and a constructor's body may
  // make further controls.
  const auto announced = std::exchange(state->announced, std::nullopt);
  if (!announced) throw std::logic_error("controls are made by kv_ControlFactory");
  return {announced->first, announced->second};
}

void kv_ControlFactory::enter(kv_CoreControl& control, bool hearsMoves) {
  control.m_hearsMoves = hearsMoves;
  RegistControlInst(control);
}

void kv_ControlFactory::Register(int type, kv_ControlClass controlClass) { classes()[type] = controlClass; }

kv_CoreControl* kv_ControlFactory::IDENTITY(int type) {
  const kv_ControlClass controlClass = classOf(type);
  return controlClass ? &nullObject(controlClass, type) : nullptr;
}

// A screen may dispose of what it took for a control of its own.
kv_CoreControl& kv_ControlFactory::nullObject(kv_ControlClass controlClass, int type) {
  // Keyed by class, so a type that is given another class gets another null object. The reference
  // holds even if making this one adds others, as an unordered_map does not move its elements.
  kv_Ref<kv_CoreControl>& object = state->nullObjects[controlClass];
  if (!object || object->IsGone()) {
    // Id 0 keeps it out of the id map.
    object = controlClass(0, type);
    object->becomeNullObject();
  }
  return *object;
}

std::uint32_t kv_ControlFactory::AutoGenNextId(int) {
  do {
    // After 0xFFFFFF the count restarts, skipping 0, and from then on each candidate is looked up
    // before it is handed out.
    if (state->lastId >= LAST_ID) state->lastId = 0, state->hasWrapped = true;
    ++state->lastId;
  } while (state->hasWrapped && isInUse(state->lastId));
  return state->lastId;
}

void kv_ControlFactory::RegistControlInst(kv_CoreControl& control) {
  if (control.GetID() != 0) state->controls.emplace(control.GetID(), &control);
}

kv_CoreControl* kv_ControlFactory::FindControlInst(std::uint32_t id) {
  const auto found = state->controls.find(id);
  return found == state->controls.end() ? nullptr : found->second;
}

void kv_ControlFactory::RemoveControlInst(std::uint32_t id) { state->controls.erase(id); }

void kv_ControlFactory::forget(const kv_CoreControl& control) {
  // A control that came second with a taken id is not in the map and must not remove the first
  // one's entry.
  if (FindControlInst(control.GetID()) == &control) RemoveControlInst(control.GetID());
}

void kv_ControlFactory::BeginDataFormProvider(kv_CustomIdProvider& provider) { state->providers.push_back(&provider); }

void kv_ControlFactory::EndDataFormProvider() { state->providers.pop_back(); }

bool kv_ControlFactory::RegisterCustomID(kv_CoreControl* control) {
  const auto provider = state->providers.empty() ? nullptr : state->providers.back().lock();
  return provider && provider->RegisterControlId(control);
}

void kv_ControlFactory::reset(std::uint32_t lastId) {
  // The new state is in place before the old null objects are disposed, so whatever they call in
  // the factory reaches the new one.
  const std::unique_ptr<State> old(std::exchange(state, new State{.lastId = lastId}));
  for (const auto& [controlClass, object] : old->nullObjects) object->dispose();
}
