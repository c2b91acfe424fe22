#pragma once

#include <cstdint>

// What an actor notices, as a sign over its head.
namespace NotiEffect {

// Plays that effect once. Nothing for an actor that is not in the running scene.
void Show(std::uint32_t actorId, int effectKey);

}  // namespace NotiEffect
