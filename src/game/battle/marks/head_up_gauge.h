#pragma once

class Net_CoreEntity;
class kv_IRenderableArgs;
class kv_IRenderer;

struct ReviveState {
  enum : int { FAILED = 6, REVIVED, BEING_REVIVED };
};

// What stands over an actor's head: its hit points, its player number, the revive mark. So far nothing is drawn.
class HeadUpGauge_DataRenderer {
 public:
  void dispose() {}  // it is still called afterwards

  void AttachTarget(Net_CoreEntity&) {}
  void RemoveTarget(Net_CoreEntity&) {}
  void Render(kv_IRenderer&, const kv_IRenderableArgs*, Net_CoreEntity&) {}  // before the actor has pushed its place
  void HeadupNumbering(Net_CoreEntity&) {}

  void DieHpgauge() {}
  void ReviveSkiilView(Net_CoreEntity&, int /*skillCid*/) {}
  void ResurrectSkill(int /*reviveState*/) {}
  void UnViewReviveSkill() {}
  void onDisposeRevive() {}
  void onRevive() {}
};
