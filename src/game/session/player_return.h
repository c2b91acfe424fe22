#pragma once

// Where the player was when the connection broke, and the way back there.
struct E_WHERE_AM_I {
  enum : int { IN_NIL, IN_HOMETOWN, IN_SINGLE_MISSION, IN_MULTI_MISSION, IN_METROTOWN, IN_CHAR_MAKING };
  static int Find();
};

// Lets a phone reconnect (login/steps/step_restore_disconnecting.h). The player then goes on where they were, if that
// is no shared place, or at home. True only when the reconnection has taken over.
bool reconnectPlayer();
