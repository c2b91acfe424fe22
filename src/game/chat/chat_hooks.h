#pragma once

#include <deque>
#include <string>

class kv_DefClientPacket;

// Chat lines, whispers and the server's announcements. A line of the player's that begins with "/" goes out as a
// builder command instead.
namespace SOCKET_CHAT {

void registerHooks(kv_DefClientPacket& packets);

// The whispers that the server has not answered yet, in their order: each answer takes the first and shows it. A new
// connection begins without any.
inline std::deque<std::string>& WHISPER_MY_MESSAGE = *new std::deque<std::string>;
inline bool WHISPER_SUCESS = false;  // of the last answer

// Asks whether there is a player of that name, whose profile shall not open.
void askWhetherExists(const std::string& name);
inline bool asksForNameOnly = false;  // while that request is being sent

}  // namespace SOCKET_CHAT
