#pragma once

// Whether the player can hold no more of it. A PresentType; false for what is no money.
bool isPurseFull(int presentType);
