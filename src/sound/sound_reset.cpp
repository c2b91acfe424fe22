/*
 * Disposes of the music singletons, scenes first and players last, then puts the static mute and
 * limit back.
 */
#include "sound/sound_reset.h"

#include "sound/bgm_player.h"
#include "sound/bgm_scene.h"
#include "sound/effect_players.h"

void kv_ResetSound() {
  kv_BGMSceneMgr::INST().dispose();
  kv_SndCmdQueueMgr::INST().dispose();
  kv_PlayerBgm::INST().dispose();
  kv_PlayerUIBgm::INST().dispose();
  kv_PlayerSe::SetMute(false);
  kv_SoundManager::MAX_SOUND = kv_SoundManager::DEFAULT_MAX_SOUND;
}
