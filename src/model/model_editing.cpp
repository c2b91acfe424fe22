/*
 * Edits the tables of a core model in place and gathers them into one kv_ModelFile again. toFile()
 * takes whatever the tables hold when it is called and walks the list of actions, so an animation,
 * signal, mover or mass whose action is not listed stays in its table without reaching the result.
 * Signals are held by pointer, and an effect may point into a signal of another list. That is why
 * the methods that take a signal out of its list share takeSignal(), and why removing one also
 * clears the pointers to it.
 */
#include <algorithm>
#include <set>

#include "model/model.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"

using qd_ResourceHelper::GetAnimationType_FromMergedKey;
using qd_ResourceHelper::GetDir_FromMergedKey;
using qd_ResourceHelper::MakeMergedKey_Dir_AnimationType;

namespace {

constexpr double LONGEST_SNAP_SIDE = 128;

// Null for a signal of another type. The pointer leads into the signal itself, so it holds as long
// as that signal lives and keeps its body.
kv_Signal_PlayEffect* effectOf(kv_Signal& signal) { return std::get_if<kv_Signal_PlayEffect>(&signal.body); }

// Both sides go through the same function, so that keys which differ in direction alone count as
// one action.
bool belongsTo(std::uint32_t mergedKey, std::uint32_t actionKey) {
  return GetAnimationType_FromMergedKey(mergedKey) == GetAnimationType_FromMergedKey(actionKey);
}

}  // namespace

kv_ModelFile kv_Resource_CoreModel::toFile() const {
  kv_ModelFile file = m_file;
  for (const auto& [key, time] : m_times) file.times.push_back(time);
  // An action that is listed twice is written once, at its first place.
  std::set<std::uint32_t> written;
  for (const std::uint32_t actionKey : m_actions)
    if (written.insert(actionKey).second) file.actions.push_back(toAction(actionKey));
  return file;
}

kv_ModelFile::Action kv_Resource_CoreModel::toAction(std::uint32_t actionKey) const {
  kv_ModelFile::Action action{actionKey};
  for (const auto& [key, animation] : m_animations) {
    // Without a core there is no URL to name in the link, so such an animation is left out.
    if (!belongsTo(key, actionKey) || !animation->core()) continue;
    const kv_AniTimeController& clock = animation->TimeController();
    // The blocks are stored once for the action, so they come from the clock of the first
    // animation that gets a link. The test has to stand before the push below, after which the
    // list is no longer empty.
    if (action.links.empty())
      for (int i = 0; i < clock.GetTimeBlockCount(); ++i) action.blocks.push_back(*clock.GetTimeBlockData(i));
    action.links.push_back({GetDir_FromMergedKey(key), animation->core()->GetURL(), animation->InvertHor()});
    if (animation->IsClip()) action.links.back().clip = animation->GetClipRect();
  }
  // The walk goes by merged key, so the signals come out one direction after the other, each list
  // in its own order.
  for (const auto& [key, signals] : m_signals)
    if (belongsTo(key, actionKey))
      for (const auto& signal : signals) action.signals.push_back(*signal);
  if (const auto* mover = GetPhysMoverData(actionKey)) action.mover = *mover;
  if (const auto* mass = GetMassDataContainer(actionKey)) action.mass = *mass;
  return action;
}

void kv_Resource_CoreModel::setSnapBox(const kv_Rectangle& box) {
  // A side of 200 becomes 128 and one of -5 becomes 0, while the corner is taken as it is.
  m_file.snapBox = {box.x, box.y, std::clamp(box.width, 0.0, LONGEST_SNAP_SIDE),
                    std::clamp(box.height, 0.0, LONGEST_SNAP_SIDE)};
}

// --- Actions and their animations ---

bool kv_Resource_CoreModel::AddAction(std::uint32_t actionKey) {
  // Refusing a listed key keeps the tools from adding an action twice.
  if (CheckDuplicationForAction(actionKey)) return false;
  m_actions.push_back(actionKey);
  return true;
}

bool kv_Resource_CoreModel::DelAction(std::uint32_t actionKey) {
  const auto listed = std::ranges::find(m_actions, actionKey);
  if (listed == m_actions.end()) return false;
  m_actions.erase(listed);
  DelAnimationAll(actionKey);
  return true;
}

void kv_Resource_CoreModel::DelActionAll() {
  // The list is emptied before the first animation goes. The loop runs over the old list, which
  // std::exchange hands out and which lives until the loop ends.
  for (const std::uint32_t actionKey : std::exchange(m_actions, {})) DelAnimationAll(actionKey);
}

kv_Resource_MeshANI* kv_Resource_CoreModel::AddAnimation(std::uint32_t actionKey, std::uint32_t dir,
                                                         std::string_view path) {
  // This does not list the action: without AddAction() the animation can be played but toFile()
  // passes over it.
  if (GetAnimation(actionKey, dir)) return nullptr;
  const auto animation = kv_ResourceFactory::Create<kv_Resource_MeshANI>(
      path, kv_ResourceType::MESHANI, {.dontDestoryForce = LinkedDontDestoryForce()});
  if (animation) m_animations.emplace(MakeMergedKey_Dir_AnimationType(dir, actionKey), animation);
  return animation.get();
}

bool kv_Resource_CoreModel::DelAnimation(std::uint32_t actionKey, std::uint32_t dir) {
  // The entry leaves the map before its animation is disposed, so the table does not hold a
  // disposed one. The extracted node keeps the reference until the return.
  const auto entry = m_animations.extract(MakeMergedKey_Dir_AnimationType(dir, actionKey));
  if (entry) entry.mapped()->dispose();
  return bool(entry);
}

void kv_Resource_CoreModel::DelAnimationAll(std::uint32_t actionKey) {
  // A facing without an animation is passed over, so this may be called for an action that has one
  // or none.
  DelAnimation(actionKey, kv_eDIR::LEFTDOWN);
  DelAnimation(actionKey, kv_eDIR::RIGHTDOWN);
}

void kv_Resource_CoreModel::SetInvert(std::uint32_t actionKey, std::uint32_t dir, bool invert) {
  if (auto* animation = GetAnimation(actionKey, dir)) animation->SetInvertHor(invert);
}

void kv_Resource_CoreModel::SetClipRect(std::uint32_t actionKey, std::uint32_t dir, bool enable,
                                        const kv_Rectangle& clip) {
  if (auto* animation = GetAnimation(actionKey, dir)) animation->SetClipRect(enable, clip);
}

// --- Signals ---

kv_Signal* kv_Resource_CoreModel::AddSignal(std::uint32_t actionKey, std::uint32_t dir, kv_Signal signal) {
  // The signal is a copy of the caller's, and it must be made ready before it moves to the heap
  // below: direction, an ID of its own and no partner.
  signal.dir = dir;
  signal.ID = kv_Signal::nextID();
  if (auto* effect = effectOf(signal)) effect->mirrored = nullptr;  // it may be a copy from another model
  Signals& signals = m_signals[MakeMergedKey_Dir_AnimationType(dir, actionKey)];
  // The list owns the signal, and what is returned stays valid while the list grows, because only
  // the owning pointers move.
  return signals.emplace_back(std::make_unique<kv_Signal>(signal)).get();
}

// A list that becomes empty goes as well.
std::unique_ptr<kv_Signal> kv_Resource_CoreModel::takeSignal(std::uint32_t mergedKey, const kv_Signal* signal) {
  // This check also keeps the [] below from making an empty list, and makes sure that the search
  // finds something.
  if (!IsExist_Signal(mergedKey, signal)) return nullptr;
  Signals& signals = m_signals[mergedKey];
  const auto found = std::ranges::find(signals, signal, [](const auto& own) { return own.get(); });
  auto taken = std::move(*found);
  signals.erase(found);
  // This comes last, since it destroys the list that the reference stands for.
  if (signals.empty()) m_signals.erase(mergedKey);
  return taken;
}

void kv_Resource_CoreModel::RemoveSignal(std::uint32_t mergedKey, const kv_Signal* signal) {
  // The removed signal lives until the end of the method, so its address can still be compared. If
  // it is no effect, the comparison is with null and changes only pointers that are null already.
  const auto removed = takeSignal(mergedKey, signal);
  if (!removed) return;
  for (const auto& [key, signals] : m_signals)
    for (const auto& other : signals)
      if (auto* effect = effectOf(*other); effect && effect->mirrored == effectOf(*removed)) effect->mirrored = nullptr;
}

bool kv_Resource_CoreModel::ChangeSignalDirection(std::uint32_t actionKey, std::uint32_t dir, const kv_Signal* signal) {
  // The caller names only the new place, so all lists are searched. The signal may come from
  // another action as well as from another direction.
  const auto list = std::ranges::find_if(m_signals, [&](const auto& own) { return IsExist_Signal(own.first, signal); });
  if (list == m_signals.end()) return false;
  // The list may be gone after this call, so its iterator is not used again. The signal keeps its
  // address, and with it the effects that point to it; it becomes the last of its new list.
  auto moved = takeSignal(list->first, signal);
  moved->dir = dir;
  m_signals[MakeMergedKey_Dir_AnimationType(dir, actionKey)].push_back(std::move(moved));
  return true;
}

void kv_Resource_CoreModel::SetLinkableSignal(std::uint32_t actionKey) {
  const Signals* left = SignalsOf(actionKey, kv_eDIR::LEFTDOWN);
  const Signals* right = SignalsOf(actionKey, kv_eDIR::RIGHTDOWN);
  // With one of the lists missing, the partners stay as they were.
  if (!left || !right) return;
  // The place counts signals of every type, not effects alone. With two signals to the left and
  // three to the right, the third gets null, and so does one whose counterpart is no effect. Later
  // changes to the lists do not pair them anew.
  for (std::size_t i = 0; i < right->size(); ++i)
    if (auto* effect = effectOf(*(*right)[i]); effect && effect->mirroring)
      effect->mirrored = i < left->size() ? effectOf(*(*left)[i]) : nullptr;
}

// --- Movers, masses and times ---

void kv_Resource_CoreModel::AddPhysMoverData(std::uint32_t actionKey, MoverDataBase mover) {
  m_movers.insert_or_assign(MakeMergedKey_Dir_AnimationType(kv_eDIR::ALL, actionKey), std::move(mover));
}

void kv_Resource_CoreModel::RemovePhysMoverData(std::uint32_t actionKey) {
  m_movers.erase(MakeMergedKey_Dir_AnimationType(kv_eDIR::ALL, actionKey));
}

kv_MassAnitimeContainer* kv_Resource_CoreModel::CreateMassContainer(std::uint32_t actionKey, bool isTargetAsPos) {
  // An existing container is left as it was. A new one keeps its address in the map until it is
  // removed.
  const auto [entry, isNew] = m_masses.emplace(actionKey, kv_MassAnitimeContainer{isTargetAsPos});
  return isNew ? &entry->second : nullptr;
}

kv_MassData kv_Resource_CoreModel::CreateMassData(std::uint32_t actionKey, double startTime, double duration,
                                                  double distRate, double distAbs, bool linked) {
  // The speeds are distance over time: 100 over a duration of 400 gives 0.25. A duration of 0
  // gives speed 0 instead of a division by zero. The record is returned even if there is no
  // container to take it.
  const kv_MassData record{.IsLinkedData = linked,
                           .StartTime = startTime,
                           .Duration = duration,
                           .DistanceRate = distRate,
                           .DistanceAbs = distAbs,
                           .LengthVelRate_XY = duration == 0 ? 0 : distRate / duration,
                           .LengthVelAbs_XY = duration == 0 ? 0 : distAbs / duration};
  AddMassData(actionKey, record);
  return record;
}

void kv_Resource_CoreModel::AddMassData(std::uint32_t actionKey, const kv_MassData& record) {
  // Without the check, [] would make a container that nobody asked for.
  if (HasMassContainer(actionKey)) m_masses[actionKey].AddMass(record);
}

bool kv_Resource_CoreModel::RemoveMassDataAt(std::uint32_t actionKey, int index) {
  // The result tells whether there is a container, not whether the index met a record.
  if (!HasMassContainer(actionKey)) return false;
  m_masses[actionKey].RemoveMassAt(index);
  return true;
}

kv_ModelTimeData& kv_Resource_CoreModel::CreateModelTimeData(int stateType, int stateKey) {
  // An existing record keeps its values. The reference stays valid while other records are added,
  // as the map does not move its entries.
  return m_times.try_emplace({stateType, stateKey}, kv_ModelTimeData{stateType, stateKey}).first->second;
}
