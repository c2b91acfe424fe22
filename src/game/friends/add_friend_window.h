#pragma once

#include <string>

struct CPacket_FRIEND_CODE_SEARCH_RES;
struct CPacket_FRIEND_CONTACT_RES;

// The popup in which the player writes somebody's friend code, sees whose it is, and asks them to be a friend. There is
// one at most, and its friend screen closes it. The hooks bring both answers here, also when others have asked.
namespace AddFriendWindow {

enum : int { STEP_INPUT_CODE, STEP_ADD_FRIEND };

void OpenAddWindow(const std::string& ownCode);  // as it shows; nothing while the window is open
void CloseAddWindow();
bool isOpen();

// True when somebody was found, or asked. Both show a refusal.
bool Recv_FRIEND_CODE_SEARCH_REQ(const CPacket_FRIEND_CODE_SEARCH_RES& answer);
bool Recv_FRIEND_CONTACT_RES(const CPacket_FRIEND_CONTACT_RES& answer);

}  // namespace AddFriendWindow
