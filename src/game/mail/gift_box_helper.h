#pragma once

#include <deque>

#include "objects/call.h"
#include "protocol/records/mail_records.h"

struct CPacket_PRESENT_ACCEPT_RES;
struct CPacket_PRESENT_INFO_RES;

// The presents that wait on the server, the newest first. They are asked for each minute of play, in whatever place.
namespace GiftBoxHelper {

const std::deque<CPresentData>& Presents();
bool isNew(const CPresentData& present);  // it came after what was there when the client ended the last time
void ask(std::uint32_t uid);              // the server for that one

// --- For the hooks ---

void SetPresentInfo(const CPacket_PRESENT_INFO_RES& answer);
void AcceptPresentItem(const CPacket_PRESENT_ACCEPT_RES& answer);
// An answer that is late, or lost with the connection, lets the player ask again for what they have got.
bool isTakenAlready(const CPacket_PRESENT_ACCEPT_RES& refusal);
void noteRefusal(const CPacket_PRESENT_ACCEPT_RES& answer);  // what the server no longer has goes with its message
void CheckOpenFellowBoxAddPopup(int errorCode);              // tells why a present was refused; nothing for 0

// --- For the places ---

void CheckBoxEmpty();                             // says when it is nearly full
void SaveLocalStorageTime();                      // of the newest present, at exit
void GiftInfoReq_OneMinuteCycle(double elapsed);  // every frame of a place

// A warning that has come during a draw, for its end.
extern kv_Call<>& FncRecvOpenPresentErrorPopup;

}  // namespace GiftBoxHelper
