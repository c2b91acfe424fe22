#pragma once

#include <cstdint>
#include <string>

struct CPacket_INVITE_GUEST_CONFIRM_REQ;

// Tells the host of a wait room whether the player comes. One who does asks to join it next.
void answerInvitation(const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation, bool accept);

class LeavableRoom {  // MultiReady, where the player may be waiting for another mission
 public:
  virtual void leaveServerRoom() = 0;  // tells the server, unless the player is in none or the mission is loading

 protected:
  ~LeavableRoom() = default;
};

namespace EtcHelper {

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

}  // namespace EtcHelper
