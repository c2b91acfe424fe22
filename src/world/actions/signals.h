#pragma once

#include "base/maths/geometry.h"

class kv_ActorEntity;
class kv_FsmEntity;
struct kv_Signal;

// What a signal aims at, and which share of which action its hit carries.
struct SignalParam {
  kv_ActorEntity* targetActor = nullptr;
  kv_Vector3D targetPos;
  int actionKey = 0;
  double ratio = 1;
  bool isContact = false;  // the host's mover has touched the target
};

// What the signals of an animation do. A host that stands in no scene, as the figures in screens do, plays only effects
// and plain sounds.
//   sound, voice  plays at the host's place
//   effect        plays on the host, in place of the one that this signal started before
//   shaking       shakes the scene around the host
//   camera        zooms, for the scene's player only
//   damage        reports its share of the action, or gives it to its missile; a trigger at each contact, if the host
//                 awaits any
namespace qd_SignalHelper {

// It may run callbacks that dispose of the host, and of the signal with its model.
void DoSignal(const kv_Signal& signal, kv_FsmEntity& host, const SignalParam& param);
void RegistCaching(const kv_Signal& signal);  // loads what it will play

}  // namespace qd_SignalHelper
