/*
 * Shows the slideshow on two layers: the front one is seen while the back one takes the next
 * picture, and a fade lets them trade places. Run() asks the story whether a step is due,
 * request() loads its picture, onPicture() places it and starts the fade, and stepFade() moves it
 * on each frame. m_isAwaiting and m_fade hold Run() back, so a new step overtakes neither a load
 * nor a fade.
 */
#include "app/launcher/story_script.h"

#include "app/launcher/launcher_helper.h"
#include "base/maths/math_helper.h"
#include "base/stage_helper.h"
#include "base/time/time_helper.h"
#include "base/time/transitions.h"
#include "data/constants/const_vars.h"
#include "files/file_helper.h"
#include "files/local_storage.h"

using qd_LauncherHelper::ConvKeyToNativePath;

kv_StoryScript::kv_StoryScript(const kv_Rectangle& viewport) : m_viewport(viewport) {
  SetVitalTag(kv_VitalType::READY);
  addChild(m_back);
  addChild(m_front);
  add<&kv_StoryScript::onAddedToStage>(ADDED_TO_STAGE, this);

  m_story.load(ConvKeyToNativePath("install/downloading_scene.xml"));
  // Both files add to one list, so scene 0, shown on a first launch, comes from the first file if
  // that has any.
  m_story.load(ConvKeyToNativePath(kv_ConstVars::STORYSCRIPT_LOAD_ON_MEDIA));
  const bool isFirstLaunch = !kv_LocalStorage::INST().Has(kv_StorageType::E_STORAGE_TYPE_IS_NOT_FIRST_LAUNCHER, 0);
  m_story.start(isFirstLaunch ? 0 : _storyMgr::RANDOM_SCENE);
  request(false);
}

void kv_StoryScript::dispose() {
  m_fade.reset();
  m_front->bitmap = m_back->bitmap = nullptr;
  DisplayContainer::dispose();
}

void kv_StoryScript::Run() {
  // Next() is asked last because it moves the story on. Asked earlier, it could use up a step
  // whose picture is then not requested.
  if (VitalTag() == kv_VitalType::READY && !m_fade && !m_isAwaiting && m_story.Next()) request(true);
}

// A picture that arrives later is ignored, while a fade under way still runs to its end.
void kv_StoryScript::ForceStop() {
  if (!IsGone()) SetVitalTag(kv_VitalType::DEAD);
}

void kv_StoryScript::request(bool withFade) {
  const _storyPiece* step = m_story.current();
  if (!step || step->m_resource.empty()) return;
  m_isAwaiting = true;
  qd_FileHelper::Load_Image_Native(ConvKeyToNativePath(step->m_resource),
                                   {this, [=, this](const auto& picture) { onPicture(picture, withFade); }});
}

void kv_StoryScript::onPicture(const kv_Ref<platform::Bitmap>& picture, bool withFade) {
  // Cleared before the tests, so a picture that failed to load leaves the old one up and the next
  // step still gets its turn.
  m_isAwaiting = false;
  if (!picture || VitalTag() != kv_VitalType::READY) return;
  if (withFade && m_fade) endFade();
  platform::BitmapView& layer = withFade ? *m_back : *m_front;
  layer.bitmap = picture;
  qd_EtcHelper::ApplyScaleFit("noBorder", picture->width(), picture->height(), m_viewport.width, m_viewport.height,
                              &layer);
  if (!withFade) return;
  // The new picture takes as long to appear as the old one to vanish, or up to 2 seconds more, for
  // example 5 and 7. The longer time decides when the fade ends.
  const int outSeconds = qd_MathHelper::RandomRangeInt(4, 6);
  m_fade = Fade{qd_TimeHelper::GetRealTickCount(), outSeconds, outSeconds + qd_MathHelper::RandomRangeInt(0, 2)};
  stepFade();
}

// --- The fade. The engine's tweens do not run yet. ---

void kv_StoryScript::onAddedToStage() { stage()->add<&kv_StoryScript::stepFade>(platform::Stage::ENTER_FRAME, this); }

void kv_StoryScript::stepFade() {
  if (!m_fade) return;
  // Uses the real clock that startMs was taken from, not the game clock that times the steps.
  const double seconds = double(qd_TimeHelper::GetRealTickCount() - m_fade->startMs) / 1000;
  m_front->alpha = Lerp::easeInOutQuint(seconds, 1, -1, m_fade->outSeconds);
  m_back->alpha = Lerp::easeInOutQuint(seconds, 0, 1, m_fade->inSeconds);
  if (seconds >= m_fade->inSeconds) endFade();
}

// The layers trade places.
void kv_StoryScript::endFade() {
  m_fade.reset();
  std::swap(m_back, m_front);
  // Adding it again puts the new front layer on top. Its alpha is then set to exactly 1, whatever
  // the last frame left.
  addChild(m_front);
  m_front->alpha = 1;
  m_back->bitmap = nullptr;
}
