/*
 * Passes requests to start and stop sounds on to the sound manager, and gives -1 or does nothing
 * while there is none. Sounds without a place also go through a mute flag that all callers share,
 * and can carry an effect.
 */
#include "sound/effect_players.h"

namespace {
bool isMuted = false;
}

int kv_PlayerSe::Play(int soundId, const kv_Ref<kv_ISoundFX>& effect, kv_SoundEnd onEnd, double startVolume,
                      bool repeat) {
  kv_SoundManager* manager = kv_SoundManager::INST;
  // `onEnd` is dropped here without being called, as it is when the manager gives -1.
  if (isMuted || !manager) return -1;
  const int id = manager->PlaySound(soundId, repeat, std::nullopt, kv_eAttenuatorType::TYPE_LINEAR, 0, startVolume);
  if (id == -1) return -1;
  if (onEnd) manager->CallAtEnd(id, std::move(onEnd));  // first: an effect that completes at once may stop the sound
  if (effect) effect->Active(id);
  return id;
}

int kv_PlayerSe::PlayByCategorizedCid(int fileCategory, int number, const kv_Ref<kv_ISoundFX>& effect,
                                      kv_SoundEnd onEnd, double startVolume, bool repeat) {
  // Number 5 of category 2 becomes 2 * 65536 + 5 = 131077.
  return Play(qd_SoundCategoryHelper::convert(fileCategory, number), effect, std::move(onEnd), startVolume, repeat);
}

void kv_PlayerSe::Stop(int activeId, const kv_Ref<kv_ISoundFX>& effect) {
  if (!effect) return kv_PlayerWorldSe::Stop(activeId);
  // Holds the id and not the sound, so if that has ended by then, the stop finds nothing to do.
  effect->CallAfterwards([activeId] { Stop(activeId); });
  effect->Active(activeId);
}

void kv_PlayerSe::SetMute(bool mute) { isMuted = mute; }

int kv_PlayerWorldSe::Play(int soundId, bool repeat, const kv_Vector3D& position, std::uint32_t attenuatorType,
                           double startMs, double startVolume) {
  if (!kv_SoundManager::INST) return -1;
  return kv_SoundManager::INST->PlaySound(soundId, repeat, position, attenuatorType, startMs, startVolume);
}

void kv_PlayerWorldSe::Stop(int activeId) {
  if (kv_SoundManager::INST) kv_SoundManager::INST->Stop(activeId);
}

void kv_PlayerWorldSe::ChangeAttenuationDistTo(int activeId, int distance) {
  if (kv_SoundManager::INST) kv_SoundManager::INST->ChangeAttenuationDistTo(activeId, distance);
}
