#pragma once

// For a mission that cannot go on. The home town says why once the player has arrived there. The server wants to know
// if it has opened the run.
void leadHome(int errorCode, bool isRunOpen);

// The server's answer to the wish to go home. A refusal keeps the player in the place, as long as there is one that has
// not ended.
void goHome(int errorCode);

// The server is silent about the wish to go elsewhere. Who is at home stays there.
void leaveSilence();

// For one of several users, whose loading screen is up: the metropolis says why.
void leadToCity(int errorCode);
