#include "game/results/mission_end_layer.h"

#include "engine/core_engine.h"
#include "game/places/step_core_running.h"

bool MissionEndLayer::isOnStack() { return kv_EngineINST->FindFromClass<MissionEndLayer>() != nullptr; }

bool MissionEndLayer::OnEntering() {
  if (!kv_CoreScene::OnEntering()) return false;
  // Whoever takes the player elsewhere, such as a lost connection, knows nothing of this layer.
  if (Step_CoreRunning* const place = Step_CoreRunning::running())
    place->add<&MissionEndLayer::leave>(kv_CoreScene::EVENT_Leave, this);
  return true;
}

void MissionEndLayer::leave() {
  const kv_Ref held(this);
  kv_EngineINST->Leave(this);
  dispose();
}
