#pragma once

#include "objects/call.h"

class kv_Keyboard;

// Both towns' keys: the chat's, and the back key, which closes what is open, one thing after another. True when it has
// found nothing to close.
bool answerTownKeys(const kv_Keyboard& keyboard);

// For what the player walks up to: it does nothing if a page or a window has opened on the way.
kv_Call<> unlessCovered(kv_Call<> action);
