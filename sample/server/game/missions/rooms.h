#pragma once

#include "server/session.h"

// Up to four players meet in a room, fight a mission together (fight.h), and may then do so again.

void tellRoom(Session& session, kv_MessageView message);  // all members, or the player alone who is in no room
