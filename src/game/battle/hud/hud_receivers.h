#pragma once

class kv_ActorEntity;

// What the actors tell the screens of the battle HUD, which derive from these. The battle goes on without them.

class TargetGaugeReceiver {  // MissionTargetingGuage
 public:
  // Both ignore null.
  virtual void AttachTarget(kv_ActorEntity* target) = 0;
  virtual void RemoveTarget(kv_ActorEntity* target) = 0;

 protected:
  ~TargetGaugeReceiver() = default;
};

class FeverGaugeReceiver {  // MissionLPBar
 public:
  virtual void SetEnable(bool enable) = 0;

 protected:
  ~FeverGaugeReceiver() = default;
};
