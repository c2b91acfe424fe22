/*
 * Gathers in one record what an action needs at its start: where it aims, how its damage is shared
 * out, and the data of its mover. Places come first because they need only the actors; the rest is
 * read from the model.
 */
#include "world/actions/state_ani_set_info.h"

#include <algorithm>

#include "model/model.h"
#include "world/actors/actor_entity.h"

namespace {

// A trigger brings a whole hit of its own at each contact.
kv_ActKeyTimeline weightsOf(const kv_Resource_CoreModel& model, std::uint32_t animationType) {
  kv_ActKeyTimeline weights;
  int index = 0;
  model.ForEachSignalBullet(animationType, [&](const kv_Signal& signal) {
    if (!signal.Trigger) weights.addShare(index);
    // Triggers get no share but are still counted, so that an index stays the signal's position in
    // the list: plain, trigger, plain gives shares at 0 and 2.
    ++index;
    return true;
  });
  return weights;
}

kv_Vector3D whereTheyTouch(const kv_ActorEntity& actor, const kv_ActorEntity& target) {
  const kv_Vector3D way = target.OrgPos() - actor.OrgPos();
  // With centres 10 apart and radii of 2 and 3, the actor moves 5. Bodies that already overlap
  // give a negative gap, which becomes 0, so the actor never steps backwards.
  const double gap = way.length() - actor.CollisionRadius() - target.CollisionRadius();
  return actor.OrgPos() + way.normalized() * std::max(gap, 0.0);
}

}  // namespace

kv_StateAniSetInfo kv_MakeAniSetInfo(const kv_ActorEntity& actor, std::uint32_t animationType,
                                     std::optional<kv_Vector3D> place) {
  kv_StateAniSetInfo info;
  info.ActorStartPos = info.ActorLocalPos = actor.OrgPos();
  info.ActorFinalPos = info.AffectGuidePos = place.value_or(actor.OrgPos());
  if (const kv_ActorEntity* target = place ? nullptr : actor.GetLockOnTargetObject()) {
    info.AffectGuidePos = target->CurPos();
    info.DynamicTargetPos = true;
    info.ActorFinalPos = whereTheyTouch(actor, *target);
  }
  // Without a model the time data, weights and mover stay unset.
  if (!actor.IsModelReady()) return info;

  const kv_Resource_CoreModel& model = *actor.Model()->Core();
  const auto length = kv_ModelTimeData::of(animationType, actor.GetAnimationTotalTick(animationType));
  // The computed length supplies the keys for this lookup and stands in when the model has no
  // record.
  const kv_ModelTimeData* recorded = model.GetModelTimeData(length.modelStateType, length.stateKey);
  info.ModelTimeData = recorded ? *recorded : length;
  info.ActKeyTimeline = weightsOf(model, animationType);
  info.MoverData = model.GetPhysMoverData(animationType);
  return info;
}
