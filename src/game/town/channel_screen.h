#pragma once

// The window in which the player chooses a channel of the metropolis. So far it is no screen.
class Channel_UI {
 public:
  static int CurrentChannel() { return 0; }  // from 1; 0 until the server has told it
};
