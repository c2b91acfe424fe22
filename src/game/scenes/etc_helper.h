#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class kv_Keyboard;

// Small things that several places share for the length of a run. None of it is saved.
namespace EtcHelper {

// --- Forbidden words (data/tables/client/word_filter.h). Their list is read once. ---

const std::string* FilterChat(std::string_view text);  // one in what the player is about to send; null for none
std::string ConvChat(std::string_view text);           // masks those that another player has written
bool useSlang();                                       // the last text that was masked had one

// --- The ticker of system messages. Without its screen nothing shows. ---

void PrintSystemMessage(std::string_view msg);  // dropped under the loading screen
inline void PrintIndicatingMessage(std::string_view msg) { PrintSystemMessage(msg); }
void PrintEmergencyNoticeMsg(std::string_view msg);   // waits for the loading screen, and is a plain one then
void _PrintSystemMessageDeactive(bool view = false);  // true shows the screen, false drops what waits

bool IsDISSMSG();  // a party member's disconnection was told, and no other message has shown since
void setDISSMSG(bool told);

// --- An invitation into another player's room ---

void SetInviteInfo(int miCid, int Difficulty, std::uint32_t waitingRoom, int sidHostServer, std::string HostName);
void InviteMultiMission();  // accepts it and joins; it stays stored

// When the room is on another server: set these two and log out. The close then leads to a login there, and the home
// town takes back the first and the third.
bool ReConnectInvite();
void setReConnectInvite(bool on);
int ReConnectServerID();
void setReConnectServerID(int id);
bool InviteConnectLoginStep();  // that login has begun
void setInviteConnectLoginStep(bool on);
void ReConnenctLogin();  // with the account and the password of the last developer login

// --- The bonus of the day's first login, on its way to the home town ---

void LoginBonusSet(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex);
int PeriodStartTime();
int DailyRewardIndex();
int LoginRewardIndex();
int ContinueLoginRewardIndex();
int BonusRewardIndex();
bool RecvDailyFirst();  // it has not been shown yet
void setRecvDailyFirst(bool on);

// ---

bool GetPushState();  // the options' switch for notifications

// The digit that went down in this frame, "0" being 10; 10 more with Shift, 20 with Control. -1 for none.
int GetTestInput(const kv_Keyboard& keyboard);

void reset();  // as at the start of the program

}  // namespace EtcHelper
