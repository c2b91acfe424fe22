#pragma once

#include <string_view>

#include "objects/call.h"

class kv_PopupWindow;
class kv_WebAnswer;

// Whoever has asked to sign in sees that something happens, and cannot ask again, until the loading screen comes or a
// popup says why not.
void awaitLogin();

// Where a login cannot go on. Mostly its scene is gone by then, so there must be a popup, and one that can be clicked.

// Ends both loading overlays and shows the text. Its button, and the back key, run `beforeExit` and end the
// application. While a guest is being linked it only says so: the game goes on. Under the reconnect overlay it
// is a failed attempt, and on the way to another server, after an invitation, a phone comes back to the one before.
void loginDeadEnd(std::string_view text, kv_Call<> beforeExit = nullptr);
void loginDeadEnd(const kv_WebAnswer& answer);  // says that the login failed, and the code if there is one
bool refusesAccount(std::string_view code);     // then it says so: the account is locked or deleted

// The same with a title and a button of its own.
void loginDeadEnd(std::string_view title, std::string_view text, std::string_view button,
                  kv_Call<> beforeExit = nullptr);

// For a popup of another shape. Nothing opens over it; null ends the application.
void markAsLastPopup(kv_PopupWindow* popup);
