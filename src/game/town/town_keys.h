#pragma once

class kv_Keyboard;

// Both towns' keys: the chat's, and the back key, which closes what is open, one thing after another. True when it has
// found nothing to close.
bool answerTownKeys(const kv_Keyboard& keyboard);
