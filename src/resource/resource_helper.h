#pragma once

#include <cstdint>
#include <string>

#include "base/lists/queues.h"
#include "resource/resource.h"

namespace qd_ResourceHelper {

// Models know their animations by a direction (kv_eDIR) above the low 24 bits of the animation's type.
constexpr std::uint32_t MakeMergedKey_Dir_AnimationType(std::uint32_t direction, std::uint32_t animationType) {
  return direction << 24 | (animationType & 0xFFFFFF);
}
constexpr std::uint32_t GetAnimationType_FromMergedKey(std::uint32_t key) { return key & 0xFFFFFF; }
constexpr std::uint32_t GetDir_FromMergedKey(std::uint32_t key) { return key >> 24; }

bool IsValidResource(std::string_view path);  // not empty and not "None"
// Whether it may still be used: also while it loads.
bool IsValid(const kv_Resource_Inst* instance);

}  // namespace qd_ResourceHelper

// Instances of one resource that were let go of, for those who need one next. The first to come back is the first to go
// out again.
class kv_ResourceCache final : public kv_IBase {
 public:
  kv_ResourceCache(std::string key, std::uint32_t type);
  void dispose() override;  // those that are out belong to their holders

  kv_Ref<kv_Resource_Inst> Get();  // null when there is no such resource
  void Release(kv_Ref<kv_Resource_Inst> instance);

  bool Actived() const { return m_made != m_pool.Count(); }  // whether some are out
  std::int64_t AccessTick() const { return m_accessTick; }   // game time of the last one given
  void DoAccess();
  const std::string& Key() const { return m_key; }

 private:
  std::string m_key;
  const std::uint32_t m_type;
  kv_CircularQueue<kv_Ref<kv_Resource_Inst>> m_pool{32, false};
  int m_made = 0;
  std::int64_t m_accessTick = 0;
};
