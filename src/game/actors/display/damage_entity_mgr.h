#pragma once

#include <span>

#include "base/lists/queues.h"
#include "game/actors/display/damage_mask.h"
#include "objects/ref.h"
#include "resource/resource_cacher.h"

class DamageEntity;
class kv_ActorEntity;
class kv_ColorMatrix;
class kv_Resource_Material;

// The numbers that rise from those who are hit. A mask chooses the cells, the colour and the effect, each by an order
// of its own. What cannot be shown is left out, so callers never check.
//   kv_DamageEntityMgr::INST->PlayDamage(wolf, damageMask(kv_EDamageMask::BM_CRITICAL), 120);
class kv_DamageEntityMgr final : public kv_IBase, public kv_IResourceCacher {
 public:
  static inline kv_DamageEntityMgr* INST = nullptr;
  static constexpr int POOL_SIZE = 128;

  kv_DamageEntityMgr();
  void dispose() override;

  void PlayDamage(kv_ActorEntity& target, std::uint32_t mask, int value);  // the value shows without its sign
  void RegistCaching() override;
  void Clear();  // only those that wait in the pool
  int pooled() const { return m_pool.Count(); }
  const kv_Resource_Material* material() const { return m_pMaterial.get(); }  // null when its file is missing

  static constexpr bool InvokeMask(std::uint32_t mask, int bit) { return mask & damageMask(bit); }
  static constexpr std::uint32_t MergeMask(std::uint32_t mask, int bit) { return mask | damageMask(bit); }
  // How many cells it has filled, from the left. None for a value below 0.
  static int MakeNumber(std::uint32_t mask, std::int64_t value, int mostDigits, std::span<int> cells);
  static kv_ColorMatrix MakeColor(std::uint32_t mask);
  static int MakeEffect(std::uint32_t mask);
  struct Size {
    int width = 0, height = 0;
  };
  // Fills in the width of each cell, 0 for one that the material lacks.
  static Size MakeNumberSize(const kv_Resource_Material& material, std::span<const int> cells, std::span<int> widths);

 private:
  ~kv_DamageEntityMgr() override;
  void takeBack(DamageEntity* ended);

  kv_Ref<kv_Resource_Material> m_pMaterial;
  kv_CircularQueue<kv_Ref<DamageEntity>> m_pool{POOL_SIZE};
};
