#pragma once

#include "platform/notifier.h"

// From the version's answer until the player's data are there. The login code sends the version and the login, and
// listens; everything else is asked from here, as the table in sample/server/README.md shows.
namespace LoginLoad {

inline const kv_EventType<> VERSION_SENT{"version_sent"};
inline const kv_EventType<> VERSION_ACCEPTED{"version_accepted"};  // now the login of the channel is to be sent
inline const kv_EventType<> LOGIN_SENT{"login_sent"};
inline const kv_EventType<> LOGGED_IN{"logged_in"};
inline const kv_EventType<> NO_CHARACTER{"no_character"};  // the load goes on when USER_INFO_REQ is sent again
inline const kv_EventType<> COMPLETE{"load_complete"};
inline const kv_EventType<int> FAILED{"load_failed"};  // with the code; once, until version or login are sent anew
platform::Notifier& notices();

// For the hook of an answer that brings a part of the data, at the login or at any later time:
//   if (LoginLoad::refused(answer.m_sErrorCode)) return;
//   … gives it to the model …
//   LoginLoad::arrived(ELOAD_STATE::QUEST);
bool refused(int code);
void arrived(int bit);
// For each part of a list that comes in parts. True for the first, which replaces what the model holds.
bool beginsList(int bit, int remainCount);

// Asks for the player's data: after a login, and again when a character has been made.
void begin();
bool isUnderWay();

// The steps that only SOCKET_LOGIN tells.
void onVersion(int code);
void onLogin(int code);
void onUser(bool hasCharacter);
void onComplete(int code);

}  // namespace LoginLoad
