/*
 * Passes notices to all users and answers to one user on to the socket manager, and works out who
 * that one is.
 */
#include "vserver/network/sending.h"

#include "vserver/actors/user.h"
#include "vserver/network/socket_manager.h"
#include "vserver/virtual_server.h"

bool vs_Notify(kv_MessageRef notice) { return vs_VirtualServer::INST().VSocketManager().Send(notice); }

// Without a user object for the sender, the id that the socket manager noted for the request is
// used instead.
bool vs_Answer(kv_MessageView answer) {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  const vs_User* const user = server.sender();
  return vs_AnswerTo(user ? user->ID() : server.VSocketManager().sender(), answer);
}

bool vs_AnswerTo(std::uint32_t user, kv_MessageView answer) {
  return vs_VirtualServer::INST().VSocketManager().sendTo(user, answer);
}

// An actor without a leader has nobody to tell, so nothing is sent.
bool vs_AnswerFor(const vs_ActorEntity& actor, kv_MessageView answer) {
  const vs_User* const leader = actor.leader();
  return leader && vs_AnswerTo(leader->ID(), answer);
}
