#pragma once

#include "server/session.h"

// 0, or why the player may not enter.
int checkEntry(Session& session, MissionCID mission);
