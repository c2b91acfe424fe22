#pragma once

// What follows the game server's answers to a login (login_load.h): which login is sent, when the loading screen comes,
// where the player goes, and what a failure shows. It also hears the server's notices, and is the network's
// kv_ILoginSession.
namespace LoginFlow {

void init();
void reset();

}  // namespace LoginFlow
