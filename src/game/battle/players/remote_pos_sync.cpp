#include "game/battle/players/remote_pos_sync.h"

void EntityHelper::StopAllRemotePosSync() {}  // until the actors have their bodies
