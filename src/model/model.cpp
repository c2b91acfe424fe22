#include "model/model.h"

#include <algorithm>

#include "base/numbers.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"

using qd_ResourceHelper::GetAnimationType_FromMergedKey;
using qd_ResourceHelper::MakeMergedKey_Dir_AnimationType;

namespace {

// The mirrored effects of one direction belong to those of the other at the same place of its list.
void linkMirrored(const kv_Resource_CoreModel::Signals& right, const kv_Resource_CoreModel::Signals& left) {
  for (std::size_t i = 0; i < right.size(); ++i) {
    auto* effect = std::get_if<kv_Signal_PlayEffect>(&right[i]->body);
    if (effect && effect->mirroring)
      effect->mirrored = i < left.size() ? std::get_if<kv_Signal_PlayEffect>(&left[i]->body) : nullptr;
  }
}

}  // namespace

void kv_Resource_CoreModel::dispose() {
  for (const auto& [key, animation] : std::exchange(m_animations, {})) animation->dispose();
  m_signals.clear();
  m_file = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreModel::Deserialize(const kv_Content& content) {
  if (m_file.read(content) < 0) return false;
  std::vector<std::uint32_t> withMass;
  for (kv_ModelFile::Action& action : m_file.actions) {
    if (!addAnimations(action)) return false;
    addSignals(action);
    if (std::ranges::count(withMass, action.key) > 0) return false;
    if (action.mass) withMass.push_back(action.key);
  }
  for (auto& [key, signals] : m_signals)
    std::ranges::stable_sort(signals, {}, [](const auto& s) { return s->OffsetMs; });
  OnDecorded(0);
  return true;
}

bool kv_Resource_CoreModel::addAnimations(const kv_ModelFile::Action& action) {
  for (const kv_ModelFile::Link& link : action.links) {
    const std::uint32_t key = MakeMergedKey_Dir_AnimationType(link.dir, action.key);
    const auto animation = kv_ResourceFactory::Create<kv_Resource_MeshANI>(
        link.animation, kv_ResourceType::MESHANI, {.dontDestoryForce = LinkedDontDestoryForce()});
    if (!animation || !m_animations.emplace(key, animation).second) return false;
    animation->SetInvertHor(link.isInverted);
    if (link.clip) animation->SetClipRect(true, *link.clip);
  }
  return true;
}

void kv_Resource_CoreModel::addSignals(const kv_ModelFile::Action& action) {
  const auto of = [&](std::uint32_t dir) { return MakeMergedKey_Dir_AnimationType(dir, action.key); };
  for (const kv_Signal& signal : action.signals)
    m_signals[of(signal.dir)].push_back(std::make_unique<kv_Signal>(signal));
  const auto left = m_signals.find(of(kv_eDIR::LEFTDOWN)), right = m_signals.find(of(kv_eDIR::RIGHTDOWN));
  if (left != m_signals.end() && right != m_signals.end()) linkMirrored(right->second, left->second);
}

void kv_Resource_CoreModel::OnComplete(int code) {
  kv_Resource_Core::OnComplete(code);
  std::erase_if(m_animations, [](const auto& entry) {
    const auto& animation = entry.second;
    if (animation->core() && animation->core()->IsTag(kv_VitalType::READY)) return false;
    animation->dispose();
    return true;
  });
  for (const auto& [key, animation] : m_animations) {
    animation->TimeController().Initialize(animation->GetTotalTick());
    for (const kv_ModelFile::Action& action : m_file.actions)
      if (GetAnimationType_FromMergedKey(action.key) == GetAnimationType_FromMergedKey(key))
        for (const auto& block : action.blocks) animation->TimeController().AddTimeBlock(block);
  }
}

std::vector<std::uint32_t> kv_Resource_CoreModel::ActionTypeList() const {
  std::vector<std::uint32_t> keys;
  for (const kv_ModelFile::Action& action : m_file.actions) keys.push_back(action.key);
  return keys;
}

const kv_Resource_CoreModel::Signals* kv_Resource_CoreModel::SignalsOf(std::uint32_t actionKey,
                                                                       std::uint32_t dir) const {
  const auto found = m_signals.find(MakeMergedKey_Dir_AnimationType(dir, actionKey));
  return found == m_signals.end() ? nullptr : &found->second;
}

void kv_Resource_CoreModel::ForEach_Signals(const std::function<bool(const kv_Signal&)>& visit) const {
  for (const auto& [key, signals] : m_signals)
    for (const auto& signal : signals)
      if (!visit(*signal)) return;
}

int kv_Resource_CoreModel::GetAttackSignalBulletVel(bool critical) const {
  const auto* signals = SignalsOf(kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, critical ? 10 : 0), kv_eDIR::ALL);
  if (!signals) return 0;
  for (const auto& signal : *signals)
    if (const auto* damage = std::get_if<kv_Signal_DamageEvent>(&signal->body); damage && damage->m_pSignal)
      return kv_ToInt(damage->m_pSignal->m_fVeloc + damage->m_pSignal->m_fForce * 0.5);
  return 0;
}

const MoverDataBase* kv_Resource_CoreModel::GetPhysMoverData(std::uint32_t actionKey) const {
  const MoverDataBase* last = nullptr;  // a later one replaces an earlier
  for (const kv_ModelFile::Action& action : m_file.actions)
    if (action.mover && action.key == actionKey) last = &*action.mover;
  return last;
}

const kv_MassAnitimeContainer* kv_Resource_CoreModel::GetMassDataContainer(std::uint32_t actionKey) const {
  for (const kv_ModelFile::Action& action : m_file.actions)
    if (action.mass && action.key == actionKey) return &*action.mass;
  return nullptr;
}

const kv_ModelTimeData* kv_Resource_CoreModel::GetModelTimeData(int stateType, int stateKey) const {
  const kv_ModelTimeData* last = nullptr;
  for (const kv_ModelTimeData& time : m_file.times)
    if (time.modelStateType == stateType && time.stateKey == stateKey) last = &time;
  return last;
}

void kv_Resource_CoreModel::ForEachTimeData(const std::function<bool(const kv_ModelTimeData&)>& visit) const {
  std::ranges::all_of(m_file.times, [&](const kv_ModelTimeData& time) {
    return &time != GetModelTimeData(time.modelStateType, time.stateKey) || visit(time);
  });
}

void kv_Resource_Model::dispose() {
  for (const auto& [key, animation] : std::exchange(m_animations, {})) animation->dispose();
  kv_Resource_Inst::dispose();
}

const kv_Resource_MeshANI* kv_Resource_Model::find(std::uint32_t key) const {
  const auto* model = Core();
  if (!model || !model->IsTag(kv_VitalType::READY)) return nullptr;
  const auto linked = model->LinkedAnimation().find(key);
  return linked == model->LinkedAnimation().end() ? nullptr : linked->second.get();
}

kv_Resource_MeshANI* kv_Resource_Model::make(std::uint32_t key, const kv_Resource_MeshANI& linked) {
  auto& animation = m_animations[key];
  if (!animation) {
    animation = static_cast<kv_Resource_MeshANI*>(kv_ResourceFactory::Share(*linked.core()).get());
    animation->copyLook(linked);
  }
  return animation.get();
}

kv_Resource_MeshANI* kv_Resource_Model::Get(std::uint32_t actionKey, std::uint32_t dir) {
  const std::uint32_t key = MakeMergedKey_Dir_AnimationType(dir, actionKey);
  if (const auto own = m_animations.find(key); own != m_animations.end()) return own->second.get();
  const auto* linked = find(key);
  return linked ? make(key, *linked) : nullptr;
}

bool kv_Resource_Model::Has(std::uint32_t actionKey, std::uint32_t dir) const {
  return find(MakeMergedKey_Dir_AnimationType(dir, actionKey));
}

const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& kv_Resource_Model::FrameAnimations() {
  if (Core() && Core()->IsTag(kv_VitalType::READY))
    for (const auto& [key, linked] : Core()->LinkedAnimation()) make(key, *linked);
  return m_animations;
}
