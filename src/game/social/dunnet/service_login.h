#pragma once

#include "objects/call.h"

// The way from the town into the social service: a guest is asked for an account first, a portal player whether to link
// it, and then the channel of the player's login leads in. What the player refuses, and each failure after its message,
// leads back to the town.
namespace ServiceLogin {

void begin(kv_Call<> onEntered);  // also for a linked account that has no key yet, before the question

void tellFailure(kv_Call<> onTold = nullptr);  // no connection, or the service's maintenance; it ends the overlay

}  // namespace ServiceLogin
