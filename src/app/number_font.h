#pragma once

// Gives the frame-rate overlay its digits, drawn in a font of the system. The game's own number font replaces them.
void useDrawnNumberFont();
