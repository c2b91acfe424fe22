#pragma once

#include <optional>

#include "model/action_records.h"
#include "objects/call.h"
#include "world/actions/act_key_timeline.h"

class kv_ActorEntity;

// What a state says about the action that it begins. It is needed only during the call.
//   const kv_StateAniSetInfo info = kv_MakeAniSetInfo(actor, GetAnimationType());
//   actor.SetActionKey(GetActionKey());
//   actor.SetCurStateType(GetStateType(), GetAnimationType(), &info);
//   actor.Reset_Animation(GetAnimationType(), 1, false);
// An action that strikes or has a mover must come with one: else its first blow shows all the damage, or it leaps
// on the spot.
struct kv_StateAniSetInfo {
  std::optional<kv_ModelTimeData> ModelTimeData;  // without it the weights don't count
  std::optional<kv_ActKeyTimeline> ActKeyTimeline;

  kv_Vector3D AffectGuidePos;     // where signals and the lunge aim
  bool DynamicTargetPos = false;  // signals aim at where the lock-on target is when they fire

  const MoverDataBase* MoverData = nullptr;
  kv_Vector3D ActorStartPos;                 // for the state's own use
  kv_Vector3D ActorLocalPos, ActorFinalPos;  // the mover's way
  kv_Call<> FuncMoverComplete;
};

// For an animation of the actor's model. It aims at the place, where its mover ends too. Without one it follows the
// lock-on target, and its mover ends where the two bodies touch; without that, the actor stays where it is.
kv_StateAniSetInfo kv_MakeAniSetInfo(const kv_ActorEntity& actor, std::uint32_t animationType,
                                     std::optional<kv_Vector3D> place = std::nullopt);
