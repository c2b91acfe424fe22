#pragma once

// For a mission that cannot go on. The home town says why once the player has arrived there. The server wants to know
// if it has opened the run.
void leadHome(int errorCode, bool isRunOpen);

// For one of several users, whose loading screen is up: the metropolis says why.
void leadToCity(int errorCode);
