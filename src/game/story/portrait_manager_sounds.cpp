/*
 * Plays the music and sounds of the story and gives way to the world's again. takeMusic() enters
 * this manager among the music scenes, and m_pageBgmCid keeps what a page asked for, so that it
 * can be resumed. Each sound that starts has its active id in m_PlayingSeSoundTable until it ends.
 * A stand-by sound is also held in m_StandByActiveId, and its end releases the page and brings the
 * music back to its volume.
 */
#include "data/data_factory.h"
#include "engine/core_engine.h"
#include "game/places/step_core_running.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "sound/bgm_player.h"
#include "sound/effect_players.h"
#include "world/maps/world.h"
#include "world/maps/world_bg_sound.h"

namespace {

constexpr int AMBIENCE_FADE = 500, MUSIC_RETURN = 1000;

const kv_SoundListInfoType* soundOf(int cid) { return kv_DataFactory::SoundList().Get(std::uint32_t(cid)); }

double musicVolume() {
  // Without a sound manager the volume is 0, which PlayInteraction_BGM() treats like music that is
  // turned off.
  return kv_SoundManager::INST ? kv_SoundManager::INST->GetCategoryVolume(kv_SoundManager::BGM) : 0;
}

kv_WorldBGSound* worldSound() {
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  return scene && scene->loadedWorld() ? scene->loadedWorld()->BgSound() : nullptr;
}

}  // namespace

// --- The world's music ---

void PortraitMgr::StopWorldBgm() {
  takeMusic();
  if (!kv_RunningScene()) kv_PlayerBgm::INST().FadeOut();
  m_LastSceneBgmCid = kv_PlayerBgm::INST().GetPlayingCid();
}

void PortraitMgr::takeMusic() {
  // Enters once, however many pages ask for music, until OnLeaving() clears the flag.
  if (!std::exchange(m_isBgmScene, true)) kv_BGMSceneMgr::INST().Enter(this);
}

void PortraitMgr::OnEnteringBgmScene() {
  // With 0 no page has asked for music yet, and there is nothing to resume.
  if (m_pageBgmCid != 0) kv_PlayerBgm::INST().PlayOn(m_pageBgmCid);
}

void PortraitMgr::OnLeavingBgmScene() { kv_PlayerBgm::INST().Pause(); }

void PortraitMgr::PlayBeforeSceneBGM(int cid) {
  if (GamePlace::isBeginprologue) return;
  kv_PlayerBgm& music = kv_PlayerBgm::INST();
  music.Play(music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_NEW, kv_PlayerBgm::DURATION_ENDLESS, cid), true);
  // Starts the ambience again that PlayInteraction_BGM() stops.
  if (kv_WorldBGSound* const world = worldSound()) world->PlayBaseAmb();
}

// --- The scene's music ---

void PortraitMgr::PlayInteraction_BGM(int bgmCid, double fadeInTime) {
  const kv_SoundListInfoType* const row = soundOf(bgmCid);
  const double volume = musicVolume();
  if (!row) return;
  // With the music turned off only the wish is kept, for OnEnteringBgmScene(). The world's
  // ambience goes on, and the music scene is not taken.
  if (volume == 0) return void(m_pageBgmCid = bgmCid);
  if (kv_WorldBGSound* const world = worldSound()) world->StopBaseAmb(AMBIENCE_FADE);
  takeMusic();
  m_pageBgmCid = bgmCid;
  kv_PlayerBgm& music = kv_PlayerBgm::INST();
  const bool fadesIn = fadeInTime > 0;
  // A fade rises to the row's volume times the player's: 0.8 and 0.5 give 0.4. Without a fade-in
  // time no fade is made.
  music.Play(
      music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_NEW, kv_PlayerBgm::DURATION_ENDLESS, bgmCid, 0, fadesIn ? 0 : -1),
      false, fadesIn ? kv_Make<kv_SfxFade>(row->volume * volume, fadeInTime) : nullptr);
  // Only music started over a running scene is brought back by ON_COMPLETE_STANDBY().
  if (kv_RunningScene()) m_bPlayingBgm = true;
}

void PortraitMgr::StopInteraction_BGM(double fadeOutTime, bool isPlayBefore) {
  m_bPlayingBgm = false;
  m_pageBgmCid = 0;
  // The page's wish is forgotten in any case, but here the music itself is left as it is.
  if (GamePlace::isBeginprologue || !isPlayBefore) return;
  const auto stop = [](int activeId) {
    if (kv_SoundManager::INST) kv_SoundManager::INST->Stop(activeId);
  };
  kv_PlayerBgm& music = kv_PlayerBgm::INST();
  // The track that plays is faded to 0, and the fade's last act is to stop it by its active id.
  music.Play(music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_CONTINUE, fadeOutTime), true,
             kv_Make<kv_SfxFade>(0, fadeOutTime, stop));
  takeMusic();  // a talk fades out the place's
}

// --- Sounds ---

void PortraitMgr::PlayInteraction_Sound(int cid, bool isStandBy) {
  const kv_SoundListInfoType* const row = soundOf(cid);
  if (!row) return;
  // Only one stand-by id can be held, so the old sound is sent into its fade-out before a new one
  // starts, also when the new one is no stand-by sound.
  if (m_StandByActiveId != -1) StopStandBySound();
  const kv_Ref<kv_ISoundFX> fade =
      isStandBy ? kv_Make<kv_SfxFade>(row->volume, m_portraitController->StandByFadeInTime()) : nullptr;
  const kv_SoundEnd onEnd = {this, [this, isStandBy](const kv_SoundManagerEvent& event) {
                               isStandBy ? ON_COMPLETE_STANDBY(event.activeID) : ON_COMPLETE_SE(event.activeID);
                             }};
  const int activeId = kv_PlayerSe::Play(cid, fade, onEnd, row->volume);
  // Must follow StopStandBySound(), which sets the flag to true for the old sound.
  _bCompleteStanbySound = false;
  if (activeId != -1) m_PlayingSeSoundTable.insert(activeId);
  else if (isStandBy) window().OffStandBy();  // nothing will end
  // If the sound did not start, this is -1, which also means that there is no stand-by sound.
  if (isStandBy) m_StandByActiveId = activeId;
}

// One that fades out does not end the wait for the next.
void PortraitMgr::ON_COMPLETE_STANDBY(int activeId) {
  ON_COMPLETE_SE(activeId);
  // If sound 5 is fading out while 6 is the stand-by sound, the end of 5 returns here, and the
  // page waits for 6. With -1 no other sound is awaited, and the page is released.
  if (m_StandByActiveId != activeId && m_StandByActiveId != -1) return;
  window().OffStandBy();
  kv_PlayerBgm& music = kv_PlayerBgm::INST();
  const kv_SoundListInfoType* const row = soundOf(music.GetPlayingCid());
  if (!m_bPlayingBgm || !row) return;
  music.Play(music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_CONTINUE, 0, 0, 0, 0), false,
             kv_Make<kv_SfxFade>(row->volume, MUSIC_RETURN));
  m_StandByActiveId = -1;
}

void PortraitMgr::ON_COMPLETE_SE(int activeId) { m_PlayingSeSoundTable.erase(activeId); }

void PortraitMgr::StopStandBySound() {
  // The id is given up before the sound ends. When the end comes, ON_COMPLETE_STANDBY() finds -1
  // and releases the page, unless a new stand-by sound has begun.
  kv_PlayerSe::Stop(std::exchange(m_StandByActiveId, -1),
                    kv_Make<kv_SfxFade>(0, m_portraitController->StandByFadeOutTime()));
  _bCompleteStanbySound = true;
}

void PortraitMgr::StopAllSeSound() {
  // Walks a copy, because the end of a stopped sound erases its id from the table.
  for (const int activeId : std::set(m_PlayingSeSoundTable)) kv_PlayerSe::Stop(activeId);
}
