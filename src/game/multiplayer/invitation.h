#pragma once

struct CPacket_INVITE_GUEST_CONFIRM_REQ;

// Tells the host of a wait room whether the player comes. One who does asks to join it next.
void answerInvitation(const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation, bool accept);
