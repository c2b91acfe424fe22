/*
 * Serves the skill requests of the client. The handlers look up the actor or user through the
 * sender of the request, let it do the work, and answer with a code if it refuses. Most return
 * false without any answer when no mission is running; the dragon request asks only for a user. A
 * skill that begins gets no answer here, except for a friend's, which carries the data of the new
 * actor.
 */
#include <climits>

#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/skill_messages.h"
#include "rules/battle_refusal.h"
#include "vserver/actors/user.h"
#include "vserver/ai/core_ai.h"
#include "vserver/ai/reflexes.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/handlers.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/network/sending.h"
#include "vserver/results.h"
#include "vserver/skills/summons.h"
#include "vserver/virtual_server.h"

namespace {

vs_VirtualServer& server() { return vs_VirtualServer::INST(); }

bool isMissionRunning() {
  const vs_MissionStage* const stage = server().MissionStage();
  return stage && stage->GetState() == MissionStateType::Start;
}

// 0 means that the skill is accepted. A 0 from OnActiveSkill() is not enough: the state machine
// must also have SKILL pending, or the request counts as refused.
int beginSkill(vs_ActorEntity* actor, const CPacket_SKILL_BEGIN_REQ& request) {
  if (!actor) return kv_BattleRefusal::NO_CASTER;
  if (const int code = actor->OnActiveSkill(request.m_LockOnTargetUID, request.m_SkillCID)) return code;
  return actor->FSM()->IsInPending(StateType::SKILL) ? 0 : kv_BattleRefusal::SKILL_NOT_READY;  // its states refused
}

}  // namespace

namespace VSOCKET_SKILL {

bool Recv_SKILL_BEGIN_REQ(const CPacket_SKILL_BEGIN_REQ& request) {
  if (!isMissionRunning()) return false;
  vs_ActorEntity* const actor = server().actorOfSender(request.m_UserUID);
  const int code = beginSkill(actor, request);
  if (code == 0) return true;
  // The refusal must come in the packet that fits the actor, and the two take skill and user in
  // opposite order. Without an actor the user's packet is sent.
  if (actor && actor->EType() == EntityType::FELLOW)
    return vs_Answer(CPacket_FELLOW_SKILL_BEGIN_RES{code, request.m_SkillCID, request.m_UserUID});
  return vs_Answer(CPacket_SKILL_BEGIN_RES{code, request.m_UserUID, request.m_SkillCID});
}

bool Recv_FELLOW_SKILL_BEGIN_REQ(const CPacket_FELLOW_SKILL_BEGIN_REQ& request) {
  const vs_ActorEntity* const fellow = isMissionRunning() ? server().actorOfSender(request.m_UserUID) : nullptr;
  if (!fellow || fellow->EType() != EntityType::FELLOW) return false;
  // The fellow's AI gets the request as a reflex, so true says that it was handed over and not
  // that the skill began.
  fellow->BrainAI()->OnReflex(
      kv_Make<vs_Reflex_RequestSkill>(INT_MAX, request.m_SkillCID, request.m_TargetUID, nullptr, false, true));
  return true;
}

bool Recv_FRIEND_SKILL_BEGIN_REQ(const CPacket_FRIEND_SKILL_BEGIN_REQ& request) {
  vs_User* const caller = server().sender();
  if (!isMissionRunning() || !caller) return false;
  std::uint32_t uid = 0;
  const int code = qdvs_SkillHelper::BeginFriendSkill(*caller, request.m_SkillCID, request.m_PcCID, request.m_ClassCID,
                                                      request.m_ClassLevel, request.m_BaseLevel, uid);
  // This is the packet kept for its kind. On a refusal only the code, the skill and the action key
  // are set, and the other fields still hold what an earlier answer left.
  auto& answer = vs_Cached<CPacket_FRIEND_SKILL_BEGIN_RES>();
  answer.m_sErrorCode = code;
  answer.m_SkillCID = request.m_SkillCID;
  answer.m_nActionKey = 0;
  if (code != 0) return vs_Answer(answer);
  answer.m_UserUID = uid;
  answer.m_PcCID = request.m_PcCID;
  answer.m_ClassCID = request.m_ClassCID;
  answer.m_ClassLevel = request.m_ClassLevel;
  answer.m_BaseLevel = request.m_BaseLevel;
  answer.m_Gender = request.m_Gender;
  answer.m_wstrUserName = request.m_wstrUserName;
  // Relies on code 0 meaning that an actor now exists under uid.
  answer.m_UserPos = vs_PointOf(vs_FindActor(uid)->CurPos());
  return vs_Answer(answer);
}

bool Recv_SKILL_CANCEL_REQ(const CPacket_SKILL_CANCEL_REQ& request) {
  if (!isMissionRunning()) return false;
  vs_ActorEntity* const actor = server().actorOfSender(request.m_UserUID);
  if (!actor)  // only to the sender: the id may be that of another user, who goes on casting
    return vs_Answer(CPacket_SKILL_CANCEL_NOTIFY{request.m_UserUID, request.m_SkillCID, kv_BattleRefusal::NO_CASTER});
  actor->CancelSkill();
  // Everyone hears of it, with reason 0, whatever CancelSkill() found to cancel.
  return qdvs_NetworkHelper::BroadCastSkillCancel(request.m_SkillCID, request.m_UserUID, 0, 0);
}

bool Recv_DRAGON_FORM_REQ(const CPacket_DRAGON_FORM_REQ&) {
  vs_User* const user = server().sender();
  if (!user) return false;
  const bool isThere = server().actorOfSender(user->ID());
  const int code = isThere ? user->ChangeClassDragonStart() : int(vs_Result::DRAGON_NOT_ALIVE);
  // Code 0 ends the expression at once, so only a refusal is answered, such as -26198 when the
  // sender has no actor.
  return code == 0 || vs_Answer(CPacket_DRAGON_FORM_RES{
                          .m_sErrorCode = code, .m_UserUID = user->ID(), .m_DragonCID = user->GetDragonCid()});
}

}  // namespace VSOCKET_SKILL
