#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "objects/call.h"
#include "world/movers/phys_collider.h"
#include "world/movers/phys_tween.h"

class kv_AniTimeController;
struct MoverDataBase;

struct kv_EventType_PhysCollider {
  // The ids of host and target, and the action key.
  static inline const kv_EventType<std::uint32_t, std::uint32_t, int> PHYS_COLLIDER_BEGIN{"collidebegin"};
};

// Carries an entity along a scripted way, turns and scales it meanwhile, and tells when it touches a target. It only
// adds to the displayed position: whoever is told of the completion makes that the logical one.
//
// It acts only while its time block of the animation plays. If the block ends first, the entity snaps back and the
// completion never comes, so such a block must wait for PlayNext(). One whose way takes no finite, positive time
// completes in its first update, at its destination.
class kv_PhysMoverBase : public kv_EventDispatcher, public kv_Blocks::Pooled {
 public:
  static bool IsValidType(int modelPhysicsType);
  void dispose() override;

  // A kind does nothing with the record of another. Colliders and callbacks stay.
  virtual void Initialize(kv_AniTimeController* clock, const MoverDataBase& data, const kv_Vector3D& start,
                          const kv_Vector3D& destination);
  // Starts anew from where it has brought the entity.
  virtual void Reset(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity);
  virtual void Clear();

  // False for a pair that it watches already, and unless both are actors of the running scene.
  bool AddCollider(std::uint32_t hostId, std::uint32_t targetId, int actionKey);
  bool hasColliders() const { return !m_colliders.empty(); }
  bool AddPhysTweener(const MoverSubTweenData& data);  // false without such a kind or curve
  // They run once, in this order, and may end the mover. One that throws is reported, and the rest are dropped.
  void AddCompleteEvt(kv_Call<> completed) { m_vecEvtComplete.push_back(std::move(completed)); }

  double TotalTime() const { return m_totalTime; }  // seconds
  bool IsCompleted() const { return m_bCompleted; }

  void OnStartMover(const kv_Rectangle& viewBox);
  // Adds all its way so far to the displayed position. False when it did not act, or has come to the end of its time.
  bool Update(kv_AniTimeController* clock, double elapsed, const kv_Rectangle& viewBox, kv_Vector3D& displayed);
  bool advance(double elapsed, const kv_Rectangle& viewBox, kv_Vector3D& displayed);  // whatever the animation does
  void ApplyToTween(kv_Matrix3D& matrix);  // appends the turns and scales; after the completion only once more

 protected:
  virtual kv_Vector3D InTimeUpdate(double seconds) = 0;  // the way of this step; all of it when the total time is 0
  virtual void TryToComplete() { OnCompleteMover(); }    // the total time is over
  void OnCompleteMover();

  static bool isFlightTime(double seconds) { return seconds > 0 && std::isfinite(seconds); }
  kv_Vector3D way() const { return m_vDestMetricPos - m_vStartMetricPos; }

  kv_Vector3D m_vStartMetricPos, m_vDestMetricPos;
  double m_totalTime = 0;

 private:
  template <class T>
  using List = std::vector<T, kv_Blocks::Allocator<T>>;

  void restart(const kv_Vector3D& start, const kv_Vector3D& destination);
  void InRatioUpdate(double ratio, const kv_Rectangle& viewBox);
  void PostUpdate();
  void watch(kv_PhysCollider& collider);

  int m_nAniBlockIndex = -1;
  double m_elapsedTime = 0;
  bool m_bCompleted = false;
  kv_Matrix3D m_matCalc;
  kv_Vector3D m_vAccPos;
  List<std::unique_ptr<kv_PhysTweenBase>> m_physTweeners;
  List<kv_PhysCollider> m_colliders;
  List<kv_Call<>> m_vecEvtComplete;
};
