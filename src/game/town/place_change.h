#pragma once

#include "objects/call.h"

// A step on the way to another place, behind the black loading screen: to ask the server for it, or to build it. None
// is taken once the connection is lost: the popup that says so must stay, and a reconnection puts the player back. A
// request that is not one of places/mission_requests.h begins the wayOut() there, so that silence ends the wait.
//   changePlace([mission] { buildMission(mission); }, mission);
void changePlace(kv_Call<> step, int missionCid = 0);

// Before the next place is built: the running one goes, with all resources, and the menu and the HUD are made anew.
// Screens and popups go too, so keep none. The game server becomes the current one; whoever builds a place of the
// virtual server switches there.
void leavePlace();

// Both towns, when they are there and at the events of the player's guild: its items of the HUD, its buttons in the
// menu, and a word if the player was sent away.
void showGuildNews();
