#pragma once

#include "server/session.h"

// Wherever the player goes: the others in the metropolis see whoever was there leave.
void movePlayer(Session& session, Place place);
