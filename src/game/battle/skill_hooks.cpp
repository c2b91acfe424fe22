/*
 * Routes the server's skill messages to whatever they concern. Most handlers look up the actor by
 * uid through actorOf and pass the message on, so a uid without an actor in the running scene ends
 * there. Refusals go to the actor's skill manager, the answer about a friend's skill also creates
 * the friend's entity, and chain notices go to the mission model and the chain counter's screen.
 * Nothing is kept here between two messages. The handlers are reached only through registerHooks.
 */
#include "game/battle/skill_hooks.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/combat/skill_tables.h"
#include "data/text_l10n.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/step_battle_effect.h"
#include "game/friends/friend_helper.h"
#include "game/places/step_core_running.h"
#include "player/monitors.h"
#include "player/progress/mission_model.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/skill_messages.h"
#include "rules/battle_refusal.h"
#include "rules/skills/skill_checks.h"
#include "ui/ui_mgr.h"
#include "world/action_events/battle_event_helper.h"
#include "world/entities/entity_factory.h"

namespace SOCKET_SKILL {
namespace {

// Held, since what it hears may be its end.
kv_Ref<Net_CoreEntity> actorOf(std::uint32_t uid) { return Net_CoreEntity::GetInRunning(uid); }

// --- Refusals ---

// Out of range is none: the caster goes there, and then casts or gives up.
void refuse(std::uint32_t uid, int skillCid, int code) {
  const auto actor = actorOf(uid);
  // NONE means that the request was accepted, and there is nothing to undo.
  if (!actor || code == kv_BattleRefusal::NONE) return;
  // Only this code drops the request without an error; every other refusal is raised with the
  // skill's CID.
  if (code == kv_BattleRefusal::OUT_OF_RANGE) actor->SkillManager().forgetRequest();
  else actor->SkillManager().raiseError(skillCid);
}

void Recv_SKILL_BEGIN_RES(const CPacket_SKILL_BEGIN_RES& answer) {
  refuse(answer.m_UserUID, answer.m_SkillCID, answer.m_sErrorCode);
}

void Recv_FELLOW_SKILL_BEGIN_RES(const CPacket_FELLOW_SKILL_BEGIN_RES& answer) {
  refuse(answer.m_UserUID, answer.m_SkillCID, answer.m_sErrorCode);
}

// --- The friend who drops by ---

void Recv_FRIEND_SKILL_BEGIN_RES(const CPacket_FRIEND_SKILL_BEGIN_RES& answer) {
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  // The cast turns null into null, so a missing scene, a missing player and a player of another
  // type all end at the same check.
  const auto player = dynamic_cast<Net_CoreEntity*>(scene ? scene->Player() : nullptr);
  if (!player || !registry) return;
  // The error is raised on the local player, not on the actor that m_UserUID names.
  if (answer.m_sErrorCode != 0) return player->SkillManager().raiseError(answer.m_SkillCID);
  // Without a caller only the entity is left out: the friend skill is still marked as activated
  // and the launch event still goes out below.
  if (const kv_Ref<Net_User> caller = FriendHelper::Create_FriendSkillUserFromPacket(answer)) {
    // The caller takes the player's side and its own place before it is registered, so it enters
    // the registry with both already set.
    caller->setAlliance(player->Alliance());
    caller->placeAt(answer.m_UserPos);
    Step_BattleEffect::RegistCaching(caller.get());
    // A caller that the registry turns down is disposed of here and does not stay behind half
    // added.
    if (!registry->Register(caller, true)) caller->dispose();
  }
  kv_UserDB::FriendModel().SetFriendSkillActivated();
  kv_UserDB::ActorEntityMonitor().DispatchEventWith(kv_EventType_SkillMonitor::SKILL_LAUNCHED_FRIEND, answer.m_UserUID,
                                                    int(answer.m_SkillCID));
}

// --- The course of a use ---

void Recv_SKILL_BEGIN_NOTIFY(const CPacket_SKILL_BEGIN_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->OnBeginSkill(notice);
}

void Recv_SKILL_LAUNCH_NOTIFY(const CPacket_SKILL_LAUNCH_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->OnLaunchSkill(notice);
}

void Recv_SKILL_PUMP_NOTIFY(const CPacket_SKILL_PUMP_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->OnPumpSkill(notice);
}

// Who dies of its own skill gets no other notice of that.
void Recv_SKILL_END_NOTIFY(const CPacket_SKILL_END_NOTIFY& notice) {
  const int skillCid = notice.m_SkillCID;
  // This event goes out before the actor is looked up, so its listeners hear of the end even when
  // the friend has already left the scene.
  if (qd_SkillHelper::IsFriendSkill(skillCid))
    kv_UserDB::ActorEntityMonitor().DispatchEventWith(kv_EventType_SkillMonitor::SKILL_END_FRIEND, notice.m_UserUID,
                                                      skillCid);
  const auto actor = actorOf(notice.m_UserUID);
  if (!actor) return;
  // The use is ended before the death below. The reference in `actor` keeps the object valid
  // between the two calls, whatever the first one sets off.
  actor->OnEndSkill(notice);
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  // The actor is named as its own killer, under the action key of the skill that ended.
  if (skill && skill->m_Is_Suicide) actor->OnDie(notice.m_nActionKey, actor->ID(), true);
}

void Recv_SKILL_CANCEL_NOTIFY(const CPacket_SKILL_CANCEL_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID))
    actor->OnCancelSkill(notice.m_SkillCID, notice.m_nActionKey, notice.m_sErrorCode);
}

void Recv_SKILL_INACTIVATE_NOTIFY(const CPacket_SKILL_INACTIVATE_NOTIFY&) {}  // the state effects end by their own

void Recv_SKILL_OVER_KILL_NOTIFY(const CPacket_SKILL_OVER_KILL_NOTIFY& notice) {
  const auto killed = actorOf(notice.m_ActorUID);
  if (!killed) return;
  // The lambda holds a plain pointer and does not keep the actor alive by itself; the same actor
  // is handed to AddEvent beside it.
  const auto show = [actor = killed.get()] {
    if (kv_DamageEntityMgr::INST && actor->Visible())
      kv_DamageEntityMgr::INST->PlayDamage(*actor, damageMask(kv_EDamageMask::BM_OVERKILL), 0);
    // The result is the same whether or not a number was shown, so an invisible actor does not
    // hold up the event.
    return kv_ActionEventReturn::PROGRESSED;
  };
  kv_BattleEventHelper::AddEvent(nullptr, notice.m_ReasonerUID, notice.m_nActionKey, killed->ID(),
                                 kv_ActionPriority::DISPLAY, true, {killed.get(), show});
  // It names the same reasoner and action key as the event above and has to follow it, so that the
  // event is already there when this looks.
  Actor_CoreEntity::endUnlessPlayed(notice.m_ReasonerUID, notice.m_nActionKey);
}

// --- State effects ---

void Recv_STATE_EFFECT(const CPacket_STATE_EFFECT& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->OnStateEffect(notice);
}

void Recv_ACTOR_IMMUNE_NOTIFY(const CPacket_ACTOR_IMMUNE_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_ActorUID)) actor->OnActorImmune(notice);
}

// --- The chain of skills ---

int chainStep(int count) {
  // Counts the reward rows that the chain has reached, with 2 as the highest step. If the rows had
  // the keys 5, 10 and 20, a count of 4 would give 0, 12 would give 2, and 25 would reach three
  // rows but still give 2.
  const auto isReached = [=](const kv_SkillConnectEffectInfoType& reward) { return reward.m_cidKey <= count; };
  return int(std::min<std::ptrdiff_t>(2, std::ranges::count_if(kv_DataFactory::SkillConnectEffect(), isReached)));
}

// It stays awake for the whole fight. Waking it anew for each notice would fill the log.
SkillChainReceiver* chainCounter() {
  auto* const awake = kv_AwakeScreen<SkillChainReceiver>(UIFileCID::SkillConnect);
  return awake ? awake : kv_WakeScreen<SkillChainReceiver>(UIFileCID::SkillConnect);
}

void showChain(const CSkillConnectData& chain, bool isLonger) {
  SkillChainReceiver* const counter = chainCounter();
  if (!counter) return;
  // A notice that does not lengthen the chain leaves the count and the reward text as they are.
  if (isLonger) {
    counter->SetConnectCnt(chain.m_sCount, chainStep(chain.m_sCount));
    // The text changes only when the count equals a row's key exactly; between two keys nothing is
    // set here.
    if (const auto* reward = kv_DataFactory::SkillConnectEffect().Get(chain.m_sCount))
      counter->SetBufValue(kv_TextL10N::INST().Get(reward->m_nText_TID));
  }
  // A pause is passed on for either kind of notice, a resume only for one that neither pauses nor
  // lengthens the chain.
  if (chain.m_bIsPaused) counter->OnMsgPause();
  else if (!isLonger) counter->OnMsgResume();
}

void Recv_SKILL_CONNECT_NOTIFY(const CPacket_SKILL_CONNECT_NOTIFY& notice) {
  enum { RUNNING = 1, ENDED };
  const CSkillConnectData& chain = notice.m_ConnectData;
  kv_MissionModel& mission = kv_UserDB::MissionModel();
  // A status other than these two changes nothing.
  if (chain.m_sStatus == RUNNING) {
    mission.SetIsSkillConnected(true);
    mission.SetSkillConnectCount(chain.m_sCount);
    mission.RecordSkillConnect(chain.m_sCount);
    // A notice with skill CID 0 counts as one that does not lengthen the chain, so it can only
    // pause or resume the counter.
    showChain(chain, notice.m_SkillCID != 0);
  } else if (chain.m_sStatus == ENDED) {
    mission.SetIsSkillConnected(false);
    // The running count goes back to 0, while what RecordSkillConnect was given is not touched
    // here.
    mission.SetSkillConnectCount(0);
    if (SkillChainReceiver* const counter = chainCounter()) counter->OnMsgSkillConnectEnd();
  }
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  // The handlers are local to this file, so a new one has no effect until it is listed here.
  packets.onAnswers(Recv_SKILL_BEGIN_RES, Recv_FELLOW_SKILL_BEGIN_RES, Recv_FRIEND_SKILL_BEGIN_RES,
                    Recv_SKILL_BEGIN_NOTIFY, Recv_SKILL_LAUNCH_NOTIFY, Recv_SKILL_PUMP_NOTIFY, Recv_SKILL_END_NOTIFY,
                    Recv_SKILL_CANCEL_NOTIFY, Recv_SKILL_INACTIVATE_NOTIFY, Recv_SKILL_OVER_KILL_NOTIFY);
  packets.onAnswers(Recv_STATE_EFFECT, Recv_ACTOR_IMMUNE_NOTIFY, Recv_SKILL_CONNECT_NOTIFY);
}

}  // namespace SOCKET_SKILL
