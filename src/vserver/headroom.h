#pragma once

#include <cstddef>

class vs_Socket;

constexpr std::size_t vs_FULL_MAP = 128;  // actors: all of them may act in one step, or be hit by one launch

// Fills the pools that a fight draws on, so that its busiest step allocates as little as any other, however late it
// comes. Only what is missing is made; a fight that needs still more gets it as it goes.
void vs_ReserveHeadroom(vs_Socket& socket);
