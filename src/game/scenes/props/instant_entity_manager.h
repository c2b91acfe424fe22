#pragma once

#include <cstdint>

#include "objects/ref.h"

class kv_CoreEntity;
class kv_EntityFactory;
class kv_IMap;
class kv_InstantPropFactory;
class kv_IRenderer;

// The dropped items of a running scene, from their drop to their collector. So far it keeps none.
class InstantEntityManager final : public kv_IBase {
 public:
  explicit InstantEntityManager(kv_InstantPropFactory&) {}

  void RegistHost(kv_CoreEntity& /*host*/) {}
  void RecvHPTracking(std::uint32_t /*collector*/, int /*actionKey*/, int /*value*/, int /*statusType*/) {}
  void RecvLPTracking(std::uint32_t /*collector*/, int /*group*/, int /*pointsOfOne*/, int /*count*/, int /*status*/) {}
  void Update(double /*elapsed*/, kv_IMap* /*world*/, kv_EntityFactory&) {}
  void Render(kv_IRenderer&, kv_IMap* /*world*/) {}
  void Clear() {}
};
