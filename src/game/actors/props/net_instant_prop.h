#pragma once

#include "game/actors/props/instance_entity.h"
#include "world/entities/fsm_entity.h"
#include "world/movers/tracing_mover.h"


// Something that a fighter has dropped. It falls, lies idle for a while and is claimed by its attacker; once the server
// has granted it, it flies to its target, gives its points to the collector and goes. kv_InstantPropFactory makes it.
class Net_InstantProp final : public kv_FsmEntity, public IInstanceEntity {
 public:
  enum : int {
    CUSTOM_STATE_NONE,
    CUSTOM_STATE_IDLE,
    CUSTOM_STATE_DROP,
    CUSTOM_STATE_TRACKING,
    CUSTOM_STATE_ERASE,
    CUSTOM_STATE_COLLECTING
  };
  struct Throw {
    double angleElevation = 0;  // negative is up
    double gravityRate = 1, elastic = 0, friction = 0;
  };

  Net_InstantProp(std::uint32_t id, int itemGroup, std::uint32_t attackerId, int instantType);
  void dispose() override;
  bool IsAlive() const override { return false; }

  bool Load(std::string_view path) override;  // only once: it keeps its model from drop to drop
  void InitInstantProp(std::uint32_t attackerId, const kv_Vector3D& start, const kv_Vector3D& destination,
                       const Throw& launch);
  std::uint32_t AttackerUID() const { return m_attackerId; }

  // --- The server's answers ---

  void Recv_CollectingItem(int value, int statusType);  // an UpdateStatusType
  void Recv_EraseItem() { SetState(CUSTOM_STATE_ERASE); }
  void grant();  // gives its points now, if it still has any

  // --- As an IInstanceEntity ---

  bool DoCollide(kv_CoreEntity& collector) override;
  void forgetCollector() { m_collector = nullptr; }  // it will be claimed again
  int InstanceEntityType() const override { return m_instantType; }
  void SetTrackingTarget(kv_CoreEntity* target, const kv_Vector3D& offset) override;
  kv_Ref<kv_CoreEntity> GetTrackingTarget() const override { return m_trackingTarget.lock(); }
  void Reset() override;

  void SetState(int state);
  int GetInstantState() const { return m_state; }

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override { return nullptr; }
  bool BeginUpdate(double elapsed) override;
  void InUpdatePhysicalEffect(double elapsed, kv_Vector3D& displayed) override;
  void RegistCaching() override;
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }

 private:
  bool isBox() const { return m_instantType == kv_InstantEntityType::E_REWARDBOX; }
  void play(int stateType);
  bool isAnimationOver() const;
  void runReservedState();
  void scatter();

  void fall();
  void setOut();
  void fly(double elapsed);
  void fade(double elapsed);
  void awaitClaim(double elapsed);
  void askForRemoval();

  const int m_instantType;
  std::uint32_t m_attackerId;
  int m_state = CUSTOM_STATE_NONE, m_reservedState = CUSTOM_STATE_NONE;
  double m_lifeTime = 0;  // seconds towards the next claim

  kv_Vector3D m_start, m_destination;
  Throw m_throw;
  kv_Ref<kv_PhysMoverBase> m_arc;

  kv_Weak<kv_CoreEntity> m_collector, m_trackingTarget;
  kv_Vector3D m_trackingOffset;
  kv_TracingMover m_flight;
  int m_value = 0, m_statusType = -1;  // what it has been granted
};
