#include "game/quests/step_hometown_quest_reward.h"

#include "base/time/tween.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "ui/ui_mgr.h"

namespace {
constexpr double FADE_SECONDS = 0.6;
}

void Step_Hometown_QuestReward::PlayDarkness(double darkness) {
  setDarkness(darkness);
  _tweening = fade(1, 0, FADE_SECONDS);
  _tweening->onComplete = {this, [this] { _TweenDone(); }};
}

void Step_Hometown_QuestReward::ForceLeave() {
  m_isLeaving = true;
  _tweening = fade(0, 1, FADE_SECONDS);
  _tweening->onComplete = {this, [this] { _TweenDone(); }};
  kv_UIMgr::INST->ckey_deActive(UIFileCID::QuestReward);
}

// One that is told to leave while it still fades in goes at the end of that first fade.
void Step_Hometown_QuestReward::_TweenDone() {
  const kv_Ref held(this);
  if (const auto tween = std::exchange(_tweening, nullptr)) kv_Juggler::INST->remove(tween.get());
  if (std::exchange(m_isLeaving, false)) leave();
}
