/*
 * Loads a model's actions with their animations, signals, movers and masses, and gives each
 * instance animations of its own to play. Most tables are keyed by action and direction merged
 * into one number. Loading runs from Deserialize() through add() for each action, and OnComplete()
 * then sets up the clocks, which need the animations' files. An instance makes its animations from
 * the core's when they are asked for, sharing the core of each. Clear() stops that until
 * InvalidateFrames() allows it again.
 */
#include "model/model.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"

using qd_ResourceHelper::GetAnimationType_FromMergedKey;
using qd_ResourceHelper::GetDir_FromMergedKey;
using qd_ResourceHelper::MakeMergedKey_Dir_AnimationType;

namespace {

// The pointer leads into the map and holds until that entry is erased; null when the key is
// missing.
template <class Map>
const typename Map::mapped_type* findIn(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

bool isReady(const kv_Resource_Inst& instance) {
  return instance.core() && instance.core()->IsTag(kv_VitalType::READY);
}

// The size of the list when it is not in it.
std::size_t placeOf(const kv_Resource_CoreModel::Signals& signals, const kv_Signal* signal) {
  // Compares addresses, not contents: a copy of a signal is not found.
  return std::size_t(std::ranges::find(signals, signal, [](const auto& own) { return own.get(); }) - signals.begin());
}

}  // namespace

// --- The core ---

void kv_Resource_CoreModel::dispose() {
  // The map is emptied before its animations are disposed, so that nothing called meanwhile finds
  // one that is half gone.
  for (const auto& [key, animation] : std::exchange(m_animations, {})) animation->dispose();
  m_actions.clear();
  m_signals.clear();
  m_movers.clear();
  m_masses.clear();
  m_times.clear();
  m_file = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreModel::Deserialize(const kv_Content& content) {
  if (m_file.read(content) < 0) return false;
  for (const kv_ModelTimeData& time : std::exchange(m_file.times, {}))
    CreateModelTimeData(time.modelStateType, time.stateKey) = time;
  // add() moves the mover and the mass out of each action, so the list is taken from the file and
  // dropped afterwards.
  for (kv_ModelFile::Action& action : std::exchange(m_file.actions, {}))
    if (!add(action)) return false;
  // Only now are the signals of all actions there. The sort is stable, so those of the same moment
  // keep their order, and GetMirroringSignal() can pair two directions by place.
  for (auto& [key, signals] : m_signals)
    std::ranges::stable_sort(signals, {}, [](const auto& s) { return s->OffsetMs; });
  OnDecorded(0);
  return true;
}

// Fails when an animation cannot be added, or when the action's key already has a mass container,
// even if this action brings none.
bool kv_Resource_CoreModel::add(kv_ModelFile::Action& action) {
  m_actions.push_back(action.key);
  for (const kv_ModelFile::Link& link : action.links) {
    kv_Resource_MeshANI* animation = AddAnimation(action.key, link.dir, link.animation);
    if (!animation) return false;
    // Mirror and clip are set on the core's animation, from where copyLook() brings them to those
    // of the instances.
    animation->SetInvertHor(link.isInverted);
    if (link.clip) animation->SetClipRect(true, *link.clip);
  }
  // The blocks wait for OnComplete(), as the length of an animation is known only once its file is
  // read. They are kept by action without direction, so all its directions get them.
  for (const kv_AniTimeBlockData& block : action.blocks)
    m_waitingBlocks[GetAnimationType_FromMergedKey(action.key)].push_back(block);
  for (const kv_Signal& signal : action.signals) AddSignal(action.key, signal.dir, signal);
  SetLinkableSignal(action.key);
  if (action.mover) AddPhysMoverData(action.key, std::move(*action.mover));
  if (HasMassContainer(action.key)) return false;
  if (action.mass) m_masses.emplace(action.key, std::move(*action.mass));
  return true;
}

void kv_Resource_CoreModel::OnComplete(int code) {
  kv_Resource_Core::OnComplete(code);
  // Must come before the clocks are set up: an animation that is not ready has no length to give
  // them. It is disposed before its entry goes.
  std::erase_if(m_animations, [](const auto& entry) {
    if (isReady(*entry.second)) return false;
    entry.second->dispose();
    return true;
  });
  for (const auto& [key, animation] : m_animations) {
    // The clock gets its length first and its blocks after that.
    animation->TimeController().Initialize(animation->GetTotalTick());
    if (const auto* blocks = findIn(m_waitingBlocks, GetAnimationType_FromMergedKey(key)))
      for (const auto& block : *blocks) animation->TimeController().AddTimeBlock(block);
  }
  m_waitingBlocks.clear();
}

bool kv_Resource_CoreModel::CheckDuplicationForAction(std::uint32_t actionKey) const {
  return std::ranges::find(m_actions, actionKey) != m_actions.end();
}

kv_Resource_MeshANI* kv_Resource_CoreModel::GetAnimation(std::uint32_t actionKey, std::uint32_t dir) const {
  // The merged key takes the direction first, while the methods here take the action first. Both
  // are plain numbers, so a swap would compile and find the wrong entry.
  const auto* animation = findIn(m_animations, MakeMergedKey_Dir_AnimationType(dir, actionKey));
  return animation ? animation->get() : nullptr;
}

const kv_Resource_CoreModel::Signals* kv_Resource_CoreModel::SignalsOf(std::uint32_t actionKey,
                                                                       std::uint32_t dir) const {
  return findIn(m_signals, MakeMergedKey_Dir_AnimationType(dir, actionKey));
}

bool kv_Resource_CoreModel::IsExist_Signal(std::uint32_t mergedKey, const kv_Signal* signal) const {
  const Signals* signals = findIn(m_signals, mergedKey);
  return signals && placeOf(*signals, signal) < signals->size();
}

// Pairs the signals of left-down and right-down by their place in the sorted lists: the third of
// one gives the third of the other, or null if that has only two. Other directions have no
// counterpart.
const kv_Signal* kv_Resource_CoreModel::GetMirroringSignal(std::uint32_t mergedKey, const kv_Signal* signal) const {
  const std::uint32_t dir = GetDir_FromMergedKey(mergedKey);
  if ((dir != kv_eDIR::LEFTDOWN && dir != kv_eDIR::RIGHTDOWN) || !IsExist_Signal(mergedKey, signal)) return nullptr;
  const Signals* others = SignalsOf(GetAnimationType_FromMergedKey(mergedKey),
                                    dir == kv_eDIR::LEFTDOWN ? kv_eDIR::RIGHTDOWN : kv_eDIR::LEFTDOWN);
  // IsExist_Signal() has shown that the key is there, so at() cannot throw.
  const std::size_t place = placeOf(m_signals.at(mergedKey), signal);
  return others && place < others->size() ? (*others)[place].get() : nullptr;
}

void kv_Resource_CoreModel::ForEach_Signals(const VisitSignal& visit) const {
  for (const auto& [key, signals] : m_signals)
    for (const auto& signal : signals)
      if (!visit(*signal)) return;
}

void kv_Resource_CoreModel::ForEach_Signal(std::uint32_t actionKey, std::uint32_t dir, const VisitSignal& visit) const {
  if (const Signals* signals = SignalsOf(actionKey, dir))
    for (const auto& signal : *signals)
      if (!visit(*signal)) return;
}

void kv_Resource_CoreModel::ForEachSignalBullet(std::uint32_t actionKey, const VisitSignal& visit) const {
  ForEach_Signal(actionKey, kv_eDIR::ALL, [&](const kv_Signal& signal) {
    // Other signals count as visited, so that they do not end the walk before the next damage
    // event.
    return !std::holds_alternative<kv_Signal_DamageEvent>(signal.body) || visit(signal);
  });
}

int kv_Resource_CoreModel::GetAttackSignalBulletVel(bool critical) const {
  const auto* signals = SignalsOf(kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, critical ? 10 : 0), kv_eDIR::ALL);
  if (!signals) return 0;
  // The first damage event with a signal of its own decides, the earliest since the list is
  // sorted. A velocity of 300 and a force of 100 give 350.
  for (const auto& signal : *signals)
    if (const auto* damage = std::get_if<kv_Signal_DamageEvent>(&signal->body); damage && damage->m_pSignal)
      return kv_ToInt(damage->m_pSignal->m_fVeloc + damage->m_pSignal->m_fForce * 0.5);
  return 0;
}

const MoverDataBase* kv_Resource_CoreModel::GetPhysMoverData(std::uint32_t actionKey) const {
  return findIn(m_movers, MakeMergedKey_Dir_AnimationType(kv_eDIR::ALL, actionKey));
}

// Looks for just this direction and does not fall back on ALL, the only one that
// GetPhysMoverData() reads.
bool kv_Resource_CoreModel::HasPhysMoverData(std::uint32_t actionKey, std::uint32_t dir) const {
  return m_movers.contains(MakeMergedKey_Dir_AnimationType(dir, actionKey));
}

const kv_MassAnitimeContainer* kv_Resource_CoreModel::GetMassDataContainer(std::uint32_t actionKey) const {
  return findIn(m_masses, actionKey);
}

const kv_ModelTimeData* kv_Resource_CoreModel::GetModelTimeData(int stateType, int stateKey) const {
  return findIn(m_times, {stateType, stateKey});
}

void kv_Resource_CoreModel::ForEachTimeData(const std::function<bool(const kv_ModelTimeData&)>& visit) const {
  for (const auto& [key, time] : m_times)
    if (!visit(time)) return;
}

// --- An instance ---

void kv_Resource_Model::dispose() {
  Clear();
  kv_Resource_Inst::dispose();
}

bool kv_Resource_Model::CreateInst(int code) {
  // Succeeds once. If the base fails, the flag stays unset and a later call may still succeed;
  // after a success each further call gives false.
  return kv_Resource_Inst::CreateInst(code) && !std::exchange(m_isCreated, true);
}

// The core's animation, if one can be made from it.
const kv_Resource_MeshANI* kv_Resource_Model::find(std::uint32_t key) const {
  // Readiness is tested before Core() is used, as an instance may have no core.
  const auto* linked = !m_isCleared && isReady(*this) ? findIn(Core()->LinkedAnimation(), key) : nullptr;
  return linked && isReady(**linked) ? linked->get() : nullptr;
}

// The linked animation must have a core, which callers make sure of by isReady(). An entry under
// the same key would be replaced without being disposed, so they call this only when there is
// none.
kv_Resource_MeshANI* kv_Resource_Model::make(std::uint32_t key, const kv_Resource_MeshANI& linked) {
  auto& animation = m_animations[key];
  animation = static_cast<kv_Resource_MeshANI*>(kv_ResourceFactory::Share(*linked.core()).get());
  return animation.get();
}

kv_Resource_MeshANI* kv_Resource_Model::Get(std::uint32_t actionKey, std::uint32_t dir) {
  const std::uint32_t key = MakeMergedKey_Dir_AnimationType(dir, actionKey);
  if (const auto* own = findIn(m_animations, key)) return own->get();
  const auto* linked = find(key);
  if (!linked) return nullptr;
  kv_Resource_MeshANI* animation = make(key, *linked);
  animation->copyLook(*linked);
  return animation;
}

// Also true for an animation that Get() could make, but makes none itself.
bool kv_Resource_Model::Has(std::uint32_t actionKey, std::uint32_t dir) const {
  const std::uint32_t key = MakeMergedKey_Dir_AnimationType(dir, actionKey);
  return m_animations.contains(key) || find(key);
}

// Makes what is missing first. The map returned is the instance's own, so Clear() empties it under
// the caller.
const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& kv_Resource_Model::FrameAnimations() {
  if (isReady(*this))
    for (const auto& [key, linked] : Core()->LinkedAnimation())
      Get(GetAnimationType_FromMergedKey(key), GetDir_FromMergedKey(key));
  return m_animations;
}

void kv_Resource_Model::Clear() {
  // Set first: from here on find() gives null, so nothing called by the dispose() calls below can
  // bring an animation back.
  m_isCleared = true;
  for (const auto& [key, animation] : std::exchange(m_animations, {})) animation->dispose();
  for (const auto& [key, value] : std::exchange(m_values, {}))
    if (const auto* object = std::any_cast<kv_Ref<kv_IBase>>(&value); object && *object) (*object)->dispose();
}

void kv_Resource_Model::InvalidateFrames() {
  Clear();
  // Has to follow Clear(), which sets the flag; otherwise Get() would make nothing any more. The
  // stored values are gone as well by now.
  m_isCleared = false;
  if (!isReady(*this)) return;
  for (const auto& [key, linked] : Core()->LinkedAnimation()) {
    if (!isReady(*linked)) continue;
    kv_Resource_MeshANI* animation = make(key, *linked);
    animation->setLocalMatrix(linked->LocalMatrix());
    animation->setLocalColor(linked->LocalColor());
    animation->SetClipRect(linked->IsClip(), linked->GetClipRect());
  }
}

std::any kv_Resource_Model::LoadValue(const std::string& key) const {
  const std::any* value = findIn(m_values, key);
  return value ? *value : std::any();
}

bool kv_Resource_Model::HasValue(const std::string& key) const {
  // A stored null reference counts as no value, although the std::any is not empty.
  const std::any value = LoadValue(key);
  const auto* object = std::any_cast<kv_Ref<kv_IBase>>(&value);
  return object ? bool(*object) : value.has_value();
}
