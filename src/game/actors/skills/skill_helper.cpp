/*
 * Sends cast requests to the server and raises an error on the actor's skill manager when one
 * cannot go out. User and fellow skills share one template, a friend's skill carries the lender's
 * data, and a switch goes through the user's tag request instead of a packet of its own.
 */
#include "game/actors/skills/skill_helper.h"

#include "engine/core_engine.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_manager.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/network_util.h"

namespace {

// Accepts null, so callers can pass on the result of a lookup or cast unchecked.
void raiseError(Actor_CoreEntity* actor, int skillCid) {
  if (actor) actor->SkillManager().raiseError(skillCid);
}

// The request is filled by position, so a packet type used here must begin with actor, target and
// skill, in that order.
template <class Request>
void launch(int skillCid, std::uint32_t actorId) {
  const kv_Ref<Actor_CoreEntity> actor = Actor_CoreEntity::GetInRunning(actorId);
  if (!actor) return;
  // Noted before sending, so the note is in place when a failed send raises its error.
  if (actor->EType() == EntityType::USER) actor->SkillManager().noteRequest(skillCid);
  if (!kv_NetworkUtil::CurrentSocket().Send(Request{actorId, actor->GetLockOnTarget(), skillCid}))
    raiseError(actor.get(), skillCid);
}

}  // namespace

namespace kv_SkillHelper {

void LaunchUserSkill(int skillCid, std::uint32_t actorId) { launch<CPacket_SKILL_BEGIN_REQ>(skillCid, actorId); }

void LaunchFellowSkill(int skillCid, std::uint32_t actorId) {
  launch<CPacket_FELLOW_SKILL_BEGIN_REQ>(skillCid, actorId);
}

void LaunchFriendSkill(int skillCid) {
  const FriendSkillUserData* lender = kv_UserDB::FriendModel().GetActiveFriendSkillData();
  // Having no lender and failing to send both fall through to the error below.
  if (lender &&
      kv_NetworkUtil::CurrentSocket().Send(CPacket_FRIEND_SKILL_BEGIN_REQ{.m_SkillCID = skillCid,
                                                                          .m_PcCID = lender->pccid,
                                                                          .m_ClassCID = lender->classcid,
                                                                          .m_ClassLevel = lender->classlv,
                                                                          .m_BaseLevel = lender->baselv,
                                                                          .m_Gender = lender->gender,
                                                                          .m_wstrUserName = lender->username}))
    return;
  const kv_IRunningScene* scene = kv_RunningScene();
  raiseError(dynamic_cast<Actor_CoreEntity*>(scene ? scene->Player() : nullptr), skillCid);
}

void LaunchFellowSwitchSkill(int skillCid, std::uint32_t actorId) {
  const kv_Ref<Actor_CoreEntity> actor = Actor_CoreEntity::GetInRunning(actorId);
  auto* user = dynamic_cast<Net_User*>(actor.get());
  // The one who has the turn must give it up. If A asks while B has it, B makes the request, but
  // an error is still raised on A.
  if (user && !user->IsMyTurn()) user = user->GetPartnerAsNetUser();
  if (!user) return raiseError(actor.get(), skillCid);
  // The partner came as a plain pointer, and actor holds only the one who asked, so this keeps the
  // partner alive through the request.
  const kv_Ref held(user);
  user->RequestTag();
  if (user->IsMyTurn()) raiseError(actor.get(), skillCid);  // it was refused
}

}  // namespace kv_SkillHelper
