#pragma once

#include "server/session.h"

struct CPacket_USER_NOTIFY;

// Wherever the player goes: the others in the metropolis see whoever was there leave.
void movePlayer(Session& session, Place place);

CPacket_USER_NOTIFY portraitOf(const Session& session);  // what others see: the character and what it wears

bool areTogether(const Session& one, const Session& other);  // in the metropolis, where they see each other

// To the player, and in the metropolis to the others who see them, too.
void tellAround(Session& session, kv_MessageView message);
