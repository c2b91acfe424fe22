#pragma once

#include "objects/call.h"

// Before the player enters a room. It goes on at once with a partner. Without one the player is asked, and chooses one
// first or declines; without any fellow, goes alone or declines. While the partner screen is open nothing happens.
void enterWithPartner(kv_Call<> goOn, kv_Call<> onNoPartner = nullptr);
