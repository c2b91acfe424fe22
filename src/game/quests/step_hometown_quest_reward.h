#pragma once

#include "game/places/darkened_scene.h"

// Darkens the town behind the screen of a quest's reward, which calls ForceLeave() when it is closed.
//   if (kv_EngineINST->FindFromClass<Step_Hometown_QuestReward>()) return;
//   const auto dark = kv_Make<Step_Hometown_QuestReward>();
//   dark->PlayDarkness(0.5);
//   kv_EngineINST->Enter(dark);
class Step_Hometown_QuestReward final : public DarkenedScene {
 public:
  void PlayDarkness(double darkness);
  void ForceLeave();  // fades back and leaves; the reward's screen closes at once

 private:
  void _TweenDone();

  bool m_isLeaving = false;
  kv_Ref<kv_Tween> _tweening;
};
