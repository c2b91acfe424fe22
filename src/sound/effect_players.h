#pragma once

#include <cstdint>

#include "sound/sound_fade.h"
#include "sound/sound_manager.h"

// Effects and voices in one call. Play gives the active id, or -1 when nothing was started; a start volume of -1 is the
// sound's own. All of it may be called while there is no sound manager.

namespace qd_SoundCategoryHelper {

// The sound id of a number in the list of that kv_SoundFileCategoryType.
constexpr int convert(int fileCategory, int number) { return fileCategory * 65536 + number; }

}  // namespace qd_SoundCategoryHelper

// Without a place.
namespace kv_PlayerSe {

// `onEnd` comes once unless this gives -1: at the end, after the first lap of a loop, or when the sound is stopped.
int Play(int soundId, const kv_Ref<kv_ISoundFX>& effect = nullptr, kv_SoundEnd onEnd = nullptr, double startVolume = -1,
         bool repeat = false);
int PlayByCategorizedCid(int fileCategory, int number, const kv_Ref<kv_ISoundFX>& effect = nullptr,
                         kv_SoundEnd onEnd = nullptr, double startVolume = -1, bool repeat = false);
void Stop(int activeId, const kv_Ref<kv_ISoundFX>& effect = nullptr);  // once the effect has completed
void SetMute(bool mute);                                               // nothing starts; what plays goes on

}  // namespace kv_PlayerSe

// At a point of the map, where the sound stays: softer with its distance from the middle of the view, and to one side.
namespace kv_PlayerWorldSe {

int Play(int soundId, bool repeat, const kv_Vector3D& position,
         std::uint32_t attenuatorType = kv_eAttenuatorType::TYPE_LOG, double startMs = 0, double startVolume = -1);
void Stop(int activeId);
void ChangeAttenuationDistTo(int activeId, int distance);  // from where on it is silent

}  // namespace kv_PlayerWorldSe
