#pragma once

// Whether the connection was lost while the screen went black. Then build no place: the popup that says so must stay,
// and a reconnection leads on by itself.
bool isCutOff();

// Behind the black loading screen, before the next place is built: the running one goes, with all resources, and the
// menu and the HUD are made anew. Screens and popups go too, so keep none.
void leavePlace();

// Both towns, when they are there and at the events of the player's guild: its items of the HUD, its buttons in the
// menu, and a word if the player was sent away.
void showGuildNews();
