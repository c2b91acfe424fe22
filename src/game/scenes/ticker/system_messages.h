#pragma once

#include <string_view>

// How the game speaks by the ticker of system messages (system_message_screen.h). Without its screen nothing shows.
namespace EtcHelper {

void PrintSystemMessage(std::string_view msg);  // dropped under the loading screen
inline void PrintIndicatingMessage(std::string_view msg) { PrintSystemMessage(msg); }
void PrintEmergencyNoticeMsg(std::string_view msg);   // waits for the loading screen, and is a plain one then
void _PrintSystemMessageDeactive(bool view = false);  // true shows the screen, false drops what waits

bool IsDISSMSG();  // a party member's disconnection was told, and no other message has shown since
void setDISSMSG(bool told);

}  // namespace EtcHelper
