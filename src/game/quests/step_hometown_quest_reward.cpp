#include "game/quests/step_hometown_quest_reward.h"

#include "base/time/tween.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "ui/ui_mgr.h"

namespace {
constexpr double FADE_SECONDS = 0.6;
}

void Step_Hometown_QuestReward::PlayDarkness(double darkness) {
  m_stateTag = FADE_IN;
  setDarkness(darkness);
  _tweening = fade(1, 0, FADE_SECONDS);
  _tweening->onComplete = {this, [this] { _TweenDone(); }};
}

void Step_Hometown_QuestReward::ForceLeave() {
  m_stateTag = FADE_OUT;
  _tweening = fade(0, 1, FADE_SECONDS);
  _tweening->onComplete = {this, [this] { _TweenDone(); }};
  kv_UIMgr::INST->ckey_deActive(UIFileCID::QuestReward);
}

// One that is told to leave while it still fades in goes at the end of that first fade.
void Step_Hometown_QuestReward::_TweenDone() {
  const kv_Ref held(this);
  if (const auto tween = std::exchange(_tweening, nullptr)) kv_Juggler::INST->remove(tween.get());
  if (m_stateTag == FADE_IN) m_stateTag = HOLD;
  else if (std::exchange(m_stateTag, IDLE) == FADE_OUT) leave();
}
