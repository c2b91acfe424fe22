#pragma once

#include <cstdint>

// For every answer that takes a fellow from the player: it leaves the storage, the formations and the partner's place.
void forgetFellow(std::uint32_t uid);
