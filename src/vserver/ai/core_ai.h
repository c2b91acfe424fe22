#pragma once

#include <climits>

#include "objects/result.h"
#include "vserver/actors/combo.h"
#include "vserver/ai/aggro.h"
#include "vserver/ai/reflexes.h"

class vs_ActorEntity;

// An actor's brain: its reflexes, and the triggers of its two AI groups.
class vs_CoreAI : public kv_IBase {
 public:
  vs_CoreAI(vs_ActorEntity* /*owner*/, int /*parentGroup*/, int /*selfGroup*/) {}

  virtual int Think() { return kv_ReturnCodeType::S_OK_CONTINUE; }
  int OnReflex(kv_Ref<vs_IReflex>, bool /*immediately*/ = true) { return 0; }
  void OnClearReflex() {}

  vs_Combo& DamageCombo() { return m_combo; }
  vs_Aggro& Aggro() { return m_aggro; }

 private:
  vs_Combo m_combo{INT_MAX};
  vs_Aggro m_aggro;
};

class vs_UserAI final : public vs_CoreAI {
 public:
  explicit vs_UserAI(vs_ActorEntity& owner) : vs_CoreAI(&owner, 0, 0) {}
};
