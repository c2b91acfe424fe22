#pragma once

#include <array>

#include "world/entities/core_entity.h"

class DamageEntity;
class kv_ActorEntity;
class kv_Resource_Material;

struct kv_EventType_Damage {
  static inline const kv_EventType<DamageEntity*> END_UI_DAMAGE{"enduidmg"};
};

// One number of kv_DamageEntityMgr: a row of cells that stands on an anchor near its target. Its style effect moves and
// colours it, and it lives as long as that. Every Start leads to one END_UI_DAMAGE, also when nothing can be shown.
class DamageEntity final : public kv_CoreEntity {
 public:
  DamageEntity();
  void dispose() override;
  bool IsAlive() const override { return false; }

  void Start(std::uint32_t mask, int value, kv_Resource_Material& material, kv_ActorEntity& target);
  void Clear();

  struct Shown {
    std::uint32_t targetId = 0, mask = 0;
    int value = 0;
    std::int64_t sinceTick = 0;  // by which two alike differ
    bool operator==(const Shown&) const = default;
  };
  const Shown& shown() const { return m_shown; }  // by its last Start

 private:
  static constexpr std::size_t MOST_CELLS = 11;  // a prefix and ten digits

  ~DamageEntity() override;
  void End();
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  kv_Ref<kv_Resource_Material> m_pMaterial;
  Shown m_shown;
  std::size_t m_numLength = 0;
  std::array<int, MOST_CELLS> m_vecNumber{}, m_vecNumSize{};
  kv_Point m_startPt, m_offsetPt;
  unsigned m_ends = 0;
};
