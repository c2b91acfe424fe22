/*
 * Serves what a client orders its actors to do: move, attack and pick up drops. Each handler first
 * finds out whom the sender may command, lets that actor try, and turns the result code into an
 * answer. Moves share serveMove, which stays silent on success, while attacks and pickups are
 * answered in each case.
 */
#include "protocol/messages/entity_messages.h"
#include "vserver/actors/user.h"
#include "vserver/network/handlers.h"
#include "vserver/network/sending.h"
#include "vserver/results.h"
#include "vserver/virtual_server.h"

namespace {

// Null also in a teleport.
vs_User* registeredSender() {
  // Having a sender is not enough: the server must also find an actor under the sender's own ID.
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  return server.sender() && server.actorOfSender(server.sender()->ID()) ? server.sender() : nullptr;
}

// Of where the client believes the actor to be, only this counts: a move to there is a stop. A move that begins is
// answered by its notice.
template <class Actor>
bool serveMove(Actor* actor, std::uint32_t uid, const auto& request, int (Actor::*move)(const kv_Vector3D&)) {
  const auto answer = [&](int code) { return vs_Answer(CPacket_MOVE_RES{.m_UserUID = uid, .m_sErrorCode = code}); };
  if (!actor) return answer(vs_Result::NOT_ALIVE);
  // With both points at (430, 870) the actor halts and the answer is 0, without any search for a
  // path.
  if (request.m_vDestPos == request.m_vCurPos) {
    actor->halt();
    return answer(0);
  }
  // Only x and y of the destination are handed on.
  const int code = (actor->*move)({request.m_vDestPos.x, request.m_vDestPos.y});
  // Code 0 sends no MOVE_RES. NO_PATH reaches the client as NOT_WALKABLE, and other codes pass
  // unchanged.
  return code == 0 || answer(code == vs_Result::NO_PATH ? vs_Result::NOT_WALKABLE : code);
}

bool answerAttack(int code) { return vs_Answer(CPacket_ATTACK_BEGIN_RES{code}); }

}  // namespace

namespace VSOCKET_ENTITY {

bool Recv_MOVE_REQ(const CPacket_MOVE_REQ& request) {
  // Null when the sender may not order this actor, which serveMove then answers with NOT_ALIVE.
  vs_ActorEntity* const actor = vs_VirtualServer::INST().actorOfSender(request.m_UserUID);
  return serveMove(actor, request.m_UserUID, request, &vs_ActorEntity::OnMove);
}

bool Recv_MOVE_FOR_READER_REQ(const CPacket_MOVE_FOR_READER_REQ& request) {
  const vs_User* const sender = vs_VirtualServer::INST().sender();
  // The ID comes from the plain sender, so a refusal still names the right user when
  // registeredSender gives null. It is 0 only without a sender.
  return serveMove(registeredSender(), sender ? sender->ID() : 0, request, &vs_User::OnMoveForReader);
}

bool Recv_ATTACK_BEGIN_REQ(const CPacket_ATTACK_BEGIN_REQ& request) {
  vs_ActorEntity* const actor = vs_VirtualServer::INST().actorOfSender(request.m_UserUID);
  return answerAttack(actor ? actor->OnAttack(request.m_TargetUID) : vs_Result::NO_ATTACK_TARGET);
}

bool Recv_ATTACK_FOR_READER_REQ(const CPacket_ATTACK_FOR_READER_REQ& request) {
  vs_User* const user = registeredSender();
  return answerAttack(user ? user->OnAttackForReader(request.m_TargetUID) : vs_Result::NO_ATTACK_TARGET);
}

bool Recv_INSTANCE_ITEM_REQ(const CPacket_INSTANCE_ITEM_REQ& request) {
  vs_User* const user = vs_VirtualServer::INST().sender();
  bool areAllGranted = user != nullptr;
  // The &= does not short-circuit, so a failed entry stops none after it. If the second of three
  // fails, the first and third are still collected, yet the answer is NOT_DROPPED. An empty list
  // from a known user answers 0.
  if (user)
    for (const CInstanceItemExData& items : request.m_InstanceItemListVec)
      areAllGranted &= user->drops().collect(items, request.m_nActionKey);
  return vs_Answer(CPacket_INSTANCE_ITEM_RES{areAllGranted ? 0 : vs_Result::NOT_DROPPED});
}

}  // namespace VSOCKET_ENTITY
