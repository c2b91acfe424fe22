/*
 * Tells whether a path or an instance can be used, and pools released instances of one resource.
 * Get() takes from the pool before it asks the factory, and Release() puts back. m_made counts
 * what the factory gave, less what came out of the pool without a core, so Actived() can compare
 * it with the pool.
 */
#include "resource/resource_helper.h"

#include "base/time/time_helper.h"
#include "files/pack_factory.h"
#include "resource/resource_factory.h"

bool qd_ResourceHelper::IsValidResource(std::string_view path) { return kv_PackFactory::IsValidResource(path); }

bool qd_ResourceHelper::IsValid(const kv_Resource_Inst* instance) {
  const kv_Resource_Core* core = instance ? instance->core() : nullptr;
  return core && !core->IsTag(kv_VitalType::DISPOSED) && !core->IsTag(kv_VitalType::ERROR);
}

kv_ResourceCache::kv_ResourceCache(std::string key, std::uint32_t type) : m_key(std::move(key)), m_type(type) {
  DoAccess();
}

void kv_ResourceCache::dispose() {
  m_pool.Clear(true);
  m_key.clear();
  m_accessTick = 0;
  kv_IBase::dispose();
}

void kv_ResourceCache::DoAccess() { m_accessTick = qd_TimeHelper::GetTickCount(); }

kv_Ref<kv_Resource_Inst> kv_ResourceCache::Get() {
  auto instance = m_pool.Dequeue();
  // With 3 made and 2 pooled, both without a core, m_made falls to 1 and the new instance makes it
  // 2.
  for (; instance && !instance->core(); instance = m_pool.Dequeue()) --m_made;  // a change of scene took it away
  if (!instance) {
    instance = kv_ResourceFactory::Create(m_key, m_type);
    if (!instance) return nullptr;
    ++m_made;
  }
  DoAccess();
  return instance;
}

void kv_ResourceCache::Release(kv_Ref<kv_Resource_Inst> instance) {
  if (instance) m_pool.Enqueue(std::move(instance));
}
