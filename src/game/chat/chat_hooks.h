#pragma once

#include <string>

class kv_DefClientPacket;

// Chat lines, whispers and the server's announcements. A line of the player's that begins with "/" goes out as a
// builder command instead.
namespace SOCKET_CHAT {

void registerHooks(kv_DefClientPacket& packets);

// The chat input puts a whisper's text here before it sends it, and the answer shows it. One that is received clears
// it.
inline std::string& WHISPER_MY_MESSAGE = *new std::string;
inline bool WHISPER_SUCESS = false;

}  // namespace SOCKET_CHAT
