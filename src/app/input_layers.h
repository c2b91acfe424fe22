#pragma once

class kv_CoreEngine;

// Three layers that show what arrives: a board that two fingers or the wheel zoom and the right button drags, a circle
// that follows the pointer and grows while a button is held, and a row of lamps for the keys 0 to 9. The back-quote key
// shows the frame rate.
void enterInputLayers(kv_CoreEngine& engine);
