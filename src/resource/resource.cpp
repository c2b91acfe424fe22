/*
 * Ties a core to its instances. An instance enters the core's list in its constructor and leaves
 * it when disposed or destroyed, and the last one to leave reports the core as unused. A new tag
 * of the core is passed on to its instances.
 */
#include "resource/resource.h"

#include <algorithm>

#include "resource/resource_loading.h"

void kv_Resource_Core::dispose() {
  m_args.parameter = nullptr;
  SetTag(kv_VitalType::DISPOSED);
  kv_IBase::dispose();
}

void kv_Resource_Core::SetTag(int tag) {
  m_tag = tag;
  for (kv_Resource_Inst* instance : m_instances) instance->SetVitalTag(tag);
}

void kv_Resource_Core::LinkedForEach(const std::function<bool(kv_Resource_Inst&)>& visit) const {
  // A copy, since a visit may dispose instances and so change the list.
  const auto all = m_instances;
  std::ranges::all_of(all, [&](kv_Resource_Inst* instance) { return visit(*instance); });
}

bool kv_Resource_Core::LinkedDontDestoryForce() const {
  return std::ranges::any_of(m_instances, &kv_Resource_Inst::dontDestoryForce);
}

void kv_Resource_Core::OnDecorded(int code) { kv_ResourceLoading::reported(*this, code); }

kv_Resource_Inst::kv_Resource_Inst(Args args) : m_args(std::move(args)) {
  auto& instances = m_args.core->m_instances;
  m_place = instances.size();
  instances.push_back(this);
  SetVitalTag(m_args.core->GetTag());
}

void kv_Resource_Inst::dispose() {
  giveBack();
  m_args.parameter = nullptr;
  kv_IBase::dispose();
}

kv_Resource_Inst::~kv_Resource_Inst() { giveBack(); }

void kv_Resource_Inst::giveBack() {
  // Taking the reference out makes a second call do nothing, and holds the core until this one is
  // through.
  const auto core = std::exchange(m_args.core, nullptr);
  if (!core) return;
  auto& instances = core->m_instances;
  // The last instance fills the gap, so nothing else moves, but the order is not kept.
  instances[m_place] = instances.back();
  instances[m_place]->m_place = m_place;
  instances.pop_back();
  if (instances.empty()) kv_ResourceLoading::unused(*core);
}
