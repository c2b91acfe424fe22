#pragma once

#include <cstdint>

#include "base/time/transitions.h"
#include "objects/call.h"

class kv_ColorMatrix;
class kv_CoreEntity;
class kv_IRenderableProperty;

// What a battle shows beside its effect files. Durations are seconds of the game clock.
namespace qd_EffectHelper {

// From the engine's present ambient colour, in place of a change that is under way. The rollback values get what held
// before.
void TweenAmbientColor(std::uint32_t mask, const kv_ColorMatrix& color, kv_Easing easing, double seconds,
                       std::uint32_t* rollbackMask = nullptr, kv_ColorMatrix* rollbackColor = nullptr,
                       kv_Call<> finished = nullptr);

// Zooms the running scene. While another zoom runs it does nothing, or stops that one and tells its listener.
void TweenSceneScale(double from, double to, kv_Easing easing, double seconds, kv_Call<> finished = nullptr,
                     bool isStopOnNew = false);

// An effect that stays on the ground where the target stands: behind it for DepthType::back, else in front.
void PlayOnGroundDepth(kv_CoreEntity& target, int effectKey, int depthType, bool attachNode);

// Shakes the target with a sound, while `except`, which is drawn within it, stays still. It takes over the local
// matrices of both and leaves them as the identity. Without both only the sound is played.
void PlayShaking(kv_IRenderableProperty* target, kv_IRenderableProperty* except, bool isShakeX, bool isShakeY,
                 double power, double seconds);

// The flash of one who is hit, and his jolt away from the attacker.
void PlayDamageEffectOne(kv_CoreEntity* host, std::uint32_t attackerId, bool isHit, bool isCritical, bool realTimer);

}  // namespace qd_EffectHelper
