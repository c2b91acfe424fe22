/*
 * Answers an invitation to a wait room over the game's connection, for a yes as well as a no.
 */
#include "game/multiplayer/invitation.h"

#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"

// The reply repeats mission, difficulty, room, server and host name from the invitation, so
// nothing about it has to be kept here. Only the player's word is new.
void answerInvitation(const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation, bool accept) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_INVITE_GUEST_CONFIRM_RES{.m_Mission = invitation.m_Mission,
                                                                         .m_sDifficulty = invitation.m_sDifficulty,
                                                                         .m_WaitingRoom = invitation.m_WaitingRoom,
                                                                         .m_sidHostServer = invitation.m_sidHostServer,
                                                                         .m_bAccept = accept,
                                                                         .m_wstrHostName = invitation.m_wstrHostName});
}
