#pragma once

#include "objects/call.h"

// The layer that plays story scenes and the NPCs' talks. There is none yet.
class PortraitMgr {
 public:
  static inline PortraitMgr* INST = nullptr;

  void PlayInteraction(int /*interactionCid*/, kv_Call<bool> /*onLeave*/, bool /*afterLoadingBar*/) {}
  bool IsPlayInteraction() const { return false; }
  bool interactionEndClickSkip = false;  // the tap that ended a talk is no tap on the town

  bool isLeaving() const { return false; }

  // What a page asks for; times in ms.
  void PlayInteraction_BGM(int /*cid*/, double /*fadeInTime*/) {}
  void StopInteraction_BGM(double /*fadeOutTime*/, bool /*isPlayBefore*/ = true) {}
  void PlayInteraction_Sound(int /*cid*/, bool /*isStandBy*/ = false) {}
};
