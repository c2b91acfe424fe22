#pragma once

#include "objects/call.h"

// The two logos with which a run begins, on top of the stage: each fades in, stays a second and fades out. One that
// cannot be loaded is skipped, and its pause still comes.
namespace qd_LogoHelper {

// Nothing while they play. A pause is the moment when its logo is fully shown; at the first the loading screens are
// prepared, too.
void Play(kv_Call<> func_exit, kv_Call<> func_pause1 = nullptr, kv_Call<> func_pause2 = nullptr);
bool isPlaying();  // no longer when func_exit runs

void reset();  // takes them away without a call

}  // namespace qd_LogoHelper
