#pragma once

class kv_CoreEngine;

// Layers that show what arrives: a board, a circle under the pointer, lamps for keys, and a text that says what can be
// done with them. They stand in for the game until there is a first scene.
void enterInputLayers(kv_CoreEngine& engine);
void leaveInputLayers(kv_CoreEngine& engine);
