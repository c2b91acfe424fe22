#pragma once

#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"

// The registry's own: what it knows of an entity, and how it walks its lists.

struct kv_EntityFactory::Proxy : kv_Blocks::Pooled {
  // Where the overlap target stands, seen from this building.
  enum class OverlapType : std::uint8_t { None, Front, Back };

  Proxy(kv_Ref<kv_CoreEntity> entity, std::uint64_t number, bool isForced)
      : entity(std::move(entity)), number(number), isForced(isForced) {}

  std::uint32_t ID() const { return entity->ID(); }
  const kv_Rectangle& Bounds() const { return entity->Bounds(); }
  bool isThere() const { return entity && entity->VitalTag() != kv_VitalType::DELETE; }
  bool isShown() const { return isThere() && isInView && !isCulled; }

  kv_Ref<kv_CoreEntity> entity;  // none once it has left
  const std::uint64_t number;    // of its registration
  const bool isForced;
  bool isNew = true, isLeaving = false;
  bool isInView = false, isCulled = false;
  OverlapType overlap = OverlapType::None;
  double sortKey = 0;
};

// While there is one, the registry lives and its proxies keep their places. It calls visit(entity, proxy), until that
// answers false, for those who were in the list when it began and are still there at their turn, and holds the entity
// meanwhile.
class kv_EntityFactory::Walk {
 public:
  explicit Walk(kv_EntityFactory& registry) : m_registry(&registry) { ++registry.m_walks; }
  ~Walk() { --m_registry.get()->m_walks; }
  Walk(const Walk&) = delete;
  Walk& operator=(const Walk&) = delete;

  bool forwards(const auto& list, auto visit) const {
    for (std::size_t i = 0, count = list.size(); i < count; ++i)
      if (!step(*list[i], visit)) return false;
    return true;
  }
  bool backwards(const auto& list, auto visit) const {
    for (std::size_t i = list.size(); i-- > 0;)
      if (!step(*list[i], visit)) return false;
    return true;
  }

 private:
  static bool step(Proxy& proxy, auto& visit) {
    if (!proxy.isThere()) return true;
    const kv_Ref<kv_CoreEntity> entity = proxy.entity;
    if constexpr (std::is_void_v<decltype(visit(*entity, proxy))>) return visit(*entity, proxy), true;
    else return visit(*entity, proxy);
  }

  const kv_Ref<kv_EntityFactory> m_registry;
};
