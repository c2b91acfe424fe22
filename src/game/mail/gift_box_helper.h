#pragma once

struct CPacket_PRESENT_ACCEPT_RES;
struct CPacket_PRESENT_INFO_RES;

// The presents that wait on the server. So far none is kept: the first two are only traced.
namespace GiftBoxHelper {

void SetPresentInfo(const CPacket_PRESENT_INFO_RES& answer);
void AcceptPresentItem(const CPacket_PRESENT_ACCEPT_RES& answer);
void CheckOpenFellowBoxAddPopup(int errorCode);                // tells why a present was refused; nothing for 0
inline void CheckBoxEmpty() {}                                 // says when it is nearly full
inline void SaveLocalStorageTime() {}                          // of the newest present, at exit
inline void GiftInfoReq_OneMinuteCycle(double /*elapsed*/) {}  // every frame of a place

}  // namespace GiftBoxHelper
