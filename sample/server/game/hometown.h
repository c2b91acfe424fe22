#pragma once

#include "data/record.h"
#include "server/session.h"

// What else changes a home town than its player's own hands.

void putUp(Session& session, BuildingLevelCID level);  // in place of its building's present level, if there is one
void raiseTown(Session& session, int level);           // never lowers it
void growTown(Session& session);                       // to the highest level that the player has earned
