#pragma once

#include "server/session.h"

// The notice of one quest's status. Of a quest that the player does not have it says nothing, but comes all the same:
// after a talk the client waits for it.
void tellQuest(Session& session, QuestCID quest);
