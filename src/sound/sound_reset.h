#pragma once

// Puts back what outlives the sound manager, for the next client in this process: the music's players, queue and
// scenes, the limit of sounds and the effects' mute.
void kv_ResetSound();
