#pragma once

// Asks whether the player wants to pay for room for more fellows, or tells that there is no more.
void offerFellowRoom();
