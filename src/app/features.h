#pragma once

// Tells the lower rooms of the features of the game. Calling it again changes nothing.
void registerFeatures();
