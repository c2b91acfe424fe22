#pragma once

#include <map>

#include "base/lists/queues.h"
#include "game/actors/props/net_instant_prop.h"

// A running scene's dropped items. It throws each out of the one that drops it, and keeps those that are done for the
// next drop of their group.
class kv_InstantPropFactory final : public kv_IBase, public kv_IResourceCacher {
 public:
  static constexpr double NEAREST = 75, FARTHEST = 225;  // how far drops fly

  void dispose() override;
  void Clear();  // the pools

  // From which direction the blow came: what is thrown flies the other way, within a fan of that angle. Radians.
  void InitFactory(const kv_Vector3D& damageFrom, double angleElevation, double angleSpread, double gravityRate = 1,
                   double elastic = 0.3, double friction = 0.7);
  // Between the two lengths away from the source. Without the source it is not thrown and has no model.
  kv_Ref<Net_InstantProp> Allocate(int itemGroup, int instantType, double startLength, double endLength,
                                   std::uint32_t sourceId, std::uint32_t attackerId);
  void Restore(const kv_Ref<Net_InstantProp>& prop);

  void RegistCaching() override {}
  void RegistCaching(kv_CoreEntity& player);  // one of each kind of limit points

  double angleElevation() const { return m_throw.angleElevation; }
  double angleSpreadRange() const { return m_spread; }
  double gravityRatio() const { return m_throw.gravityRate; }
  double elasticRatio() const { return m_throw.elastic; }
  double frictionRatio() const { return m_throw.friction; }

 private:
  using Pool = kv_CircularQueue<kv_Ref<Net_InstantProp>>;

  void launch(Net_InstantProp& prop, double startLength, double endLength, const kv_CoreEntity& source,
              std::uint32_t attackerId) const;
  kv_Vector3D chooseWay(double startLength, double endLength) const;

  Net_InstantProp::Throw m_throw{
      .angleElevation = -1.0471975511965976, .gravityRate = 1.2, .elastic = 0.3, .friction = 0.7};
  double m_spread = 1.5707963267948966;     // of the fan
  double m_direction = 0, m_incidence = 0;  // of the blow: of the fan's middle, and against the ground
  std::map<int, Pool> m_pools;              // by item group
};
