/*
 * Turns the server's packets about actors into calls on the actors of the running scene. Most
 * handlers find theirs by uid through actorOf and drop the packet when there is none. Arrivals
 * share announce(), which places a known actor or creates and registers a new one. Some packets
 * are first offered to CityArrival, and those of users coming and going are handed to the
 * metropolis when it runs. Status goes to the player's model first and then to the actor, and
 * registerHooks ties the handlers to their packets.
 */
#include "game/battle/entity_hooks.h"

#include "data/enums/screen_ids.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/net_fellow.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/net_player.h"
#include "game/actors/totem_entity.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "game/battle/step_mission_play.h"
#include "game/places/step_core_running.h"
#include "game/scenes/city_arrival.h"
#include "game/town/metropolis/step_metropolis.h"
#include "player/fellows/fellow_model.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "rules/battle_refusal.h"
#include "rules/relations.h"
#include "ui/ui_mgr.h"
#include "world/actors/status_helper.h"
#include "world/entities/entity_factory.h"

namespace SOCKET_ENTITY {
namespace {

// Held, since what it hears may be its end.
kv_Ref<Net_CoreEntity> actorOf(std::uint32_t uid) { return Net_CoreEntity::GetInRunning(uid); }

// Null without a running scene, and also when the scene's player is not a Net_Player. Callers must
// check it.
Net_Player* scenePlayer() {
  const Step_CoreRunning* scene = Step_CoreRunning::running();
  return scene ? dynamic_cast<Net_Player*>(scene->Player()) : nullptr;
}

// --- Coming and going ---

// A portal makes all forget what they can say.
void learnLines(Net_CoreEntity& actor) {
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*kv_RunningScene(), &actor);
}

// While this holds, announce() drops every arrival, so no actor is created or moved by it.
bool standsBeforeThePortal() {
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->portals().isServerBehind;
}

// One that is known is only placed: after a portal the fellows are announced again.
template <class Make>
void announce(const CActorBasicData& record, std::uint32_t dir, Make make) {
  kv_EntityFactory* registry = kv_EntityFactory::Running();
  // A uid of 0 is no actor. It is turned away here, before anything is looked up or made.
  if (!registry || record.m_uid == 0 || standsBeforeThePortal()) return;
  if (const auto known = actorOf(record.m_uid)) {
    // A known actor that stays gets its lines and its position, and nothing else: level, stats and
    // direction of the record are not applied to it.
    if (!known->isLeaving()) {
      learnLines(*known);
      return known->placeAt(record.m_vPos);
    }
    // One on its way out cannot be used again. It is removed at once, before a new actor with the
    // same uid is registered below.
    known->vanish();
  }

  // The maker runs only when a new actor is really needed, so nothing is built for a record that
  // is dropped or only places somebody.
  const kv_Ref<Net_CoreEntity> actor = make();
  if (!actor) return;
  actor->setDIR(dir);
  // If the registry refuses the actor, nobody else will keep it, so it is disposed of here and
  // gets neither lines nor an effect.
  if (!registry->Register(actor, true)) return actor->dispose();
  learnLines(*actor);
  // An actor can be created invisible, as a totem whose row says so, and then no effect may give
  // it away.
  if (actor->Visible() && kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(actor.get(), kv_VcommonEffectTable::FADE_IN_EFFECT, DepthType::back);
}

void Recv_MONSTER_NOTIFY(const CPacket_MONSTER_NOTIFY& notice) {
  const CMonsterData& monster = notice.m_MonsterData;
  const CActorBasicData& basics = monster.m_ActorBasicInfo;
  // A direction of 0 faces left and any other value right. Totems differ: they compare with the
  // value of LEFTDOWN itself.
  announce(basics, basics.m_rDir == 0 ? kv_eDIR::LEFTDOWN : kv_eDIR::RIGHTDOWN, [&] {
    return ActorCreateHelper::CreateMonster(basics.m_uid, basics.m_cid, monster.m_sLevel, monster.m_sAlliance,
                                            monster.m_sGrade, &monster);
  });
}

void Recv_FELLOW_NOTIFY(const CPacket_FELLOW_NOTIFY& notice) {
  const CUserData& fellow = notice.m_UserData;
  const CActorBasicData& basics = fellow.m_ActorBasicInfo;
  announce(basics, kv_eDIR::RIGHTDOWN, [&] {
    return ActorCreateHelper::CreateFellow(notice.m_FellowUID, basics.m_uid, basics.m_cid, fellow.m_nClass,
                                           fellow.m_sLevel, fellow.m_sClassLevel, &fellow);
  });
  // announce() returns nothing, so the fellow is looked up by its uid. This also finds one that
  // was known already, which is then entered in the model again; if the arrival was dropped and
  // nobody is known, the rest is skipped.
  const kv_Ref actor = dynamic_cast<Net_Fellow*>(actorOf(basics.m_uid).get());
  if (!actor) return;
  kv_UserDB::FellowModel().AddPlayingFellow(notice.m_FellowUID, basics.m_uid);
  auto* const skills = kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill);  // else it finds the fellow later
  // Skill buttons are made here for single play only.
  if (skills && !Step_CoreRunning::running()->IsInMulti()) skills->CreateSkillButtonGroup(actor.get(), nullptr);
}

void Recv_TOTEM_NOTIFY(const CPacket_TOTEM_NOTIFY& notice) {
  const CActorBasicData& basics = notice.m_TotemData.m_TotemBasicInfo;
  announce(basics, basics.m_rDir == kv_eDIR::LEFTDOWN ? kv_eDIR::LEFTDOWN : kv_eDIR::RIGHTDOWN, [&] {
    // CreateTotem takes no record, unlike the other makers, so stats and position are copied here,
    // before announce() registers the totem and shows it.
    const kv_Ref<TotemEntity> totem = ActorCreateHelper::CreateTotem(basics.m_uid, basics.m_cid);
    // An empty result makes announce() give up without registering anything.
    if (!totem) return totem;
    qd_StatusHelper::CopyStatsFrom_ActorBasicData(basics, totem->Stats());
    totem->ResetPosFromPoint(basics.m_vPos);
    return totem;
  });
}

void Recv_DIE_NOTIFY(const CPacket_DIE_NOTIFY& notice) {
  const auto actor = actorOf(notice.m_UserUID);
  if (!actor) return;
  // The kill is reported to the mission model first, while the monster's id, kind and grade can
  // still be read from it; OnDie comes after.
  if (const auto* monster = dynamic_cast<const Net_Monster*>(actor.get()))
    kv_UserDB::MissionModel().MissionMobClear(monster->ID(), monster->CID(), monster->GetMonsterGrade());
  actor->OnDie(notice.m_nActionKey, notice.m_Attacker, false);
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  // This is for every user who falls in a mission, the player and party members alike. Monsters,
  // fellows and totems do not get there.
  if (mission && dynamic_cast<Net_User*>(actor.get())) mission->revival().UserDieRevivePopup(actor->ID());
}

// Another user, of the metropolis or of the player's party.
void Recv_USER_NOTIFY(const CPacket_USER_NOTIFY& notice) {
  // When defer() returns true it has taken the packet, and nothing more may happen here. It is
  // given the handler along with the notice.
  if (CityArrival::defer(Recv_USER_NOTIFY, notice)) return;
  if (Step_MetroPolis* const city = Step_MetroPolis::running()) return city->setUser(notice);
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  const CUserData& user = notice.m_UserData;
  const CActorBasicData& basics = user.m_ActorBasicInfo;
  // Outside a multiplayer mission there are no other users to add, and the player's own notice
  // must not create a second actor for it.
  if (!mission || !mission->GetMultiMode() || basics.m_uid == kv_UserDB::UserStatusModel().UID()) return;
  // Kept to tell a newcomer from somebody who was only placed. Holding the reference also keeps
  // the old actor in memory, so that a new one cannot get its address and be taken for it in the
  // comparison below.
  const auto before = actorOf(basics.m_uid);
  announce(basics, kv_eDIR::RIGHTDOWN, [&] {
    return ActorCreateHelper::CreateUser(basics.m_uid, basics.m_cid, user.m_nClass, user.m_sLevel, user.m_sClassLevel,
                                         user.m_sGender, user.m_wstrUserName, &user, &notice.m_EquipItemListVec);
  });
  const auto actor = actorOf(basics.m_uid);
  const kv_Ref newcomer = dynamic_cast<Net_User*>(actor.get());
  // The same actor as before means that party and indicators have it already, and they must not
  // get it twice.
  if (!newcomer || actor == before) return;
  mission->party().SetOtherUserInfo(*newcomer);
  if (auto* const signs = PlayerIndicatorHelper::inst)
    signs->PushPortalMoveEntity(*newcomer), signs->Push(newcomer.get());
}

// The player goes only with its scene.
void Recv_DELETE_OBJECT_NOTIFY(const CPacket_DELETE_OBJECT_NOTIFY& notice) {
  if (CityArrival::defer(Recv_DELETE_OBJECT_NOTIFY, notice)) return;
  if (Step_MetroPolis* const city = Step_MetroPolis::running()) return city->removeUser(notice.m_UserUID);
  const auto actor = actorOf(notice.m_UserUID);
  if (!actor || actor.get() == scenePlayer()) return;
  // The indicator lets go of the actor before the actor is told to leave.
  if (PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->PopElement(*actor);
  actor->Recv_DELETE_OBJECT();
}

void Recv_REGION_ACTOR_LIST_RES(const CPacket_REGION_ACTOR_LIST_RES&) {}  // they come by their own notices

// --- Moving and attacking. Refusals are everyday in a fight, and get no popup. ---

bool isRefusal(int code) { return code != 0 && code != kv_BattleRefusal::ATTACK_OUT_OF_RANGE; }  // that is a chase

void Recv_MOVE_RES(const CPacket_MOVE_RES& answer) {
  const auto actor = actorOf(answer.m_UserUID);
  if (!actor) return;
  // An answer of ATTACK_OUT_OF_RANGE is treated like success and moves the actor. After a real
  // refusal the actor is not moved, and the moving indicator is stopped if it is a Net_Player.
  if (!isRefusal(answer.m_sErrorCode))
    actor->Recv_MOVE(answer.m_vDestPos, answer.m_nMoveSpeed, answer.m_LockonTargetUID);
  else if (dynamic_cast<Net_Player*>(actor.get())) MovingIndicatorHelper::Stop();
}

void Recv_MOVE_NOTIFY(const CPacket_MOVE_NOTIFY& notice) {
  if (CityArrival::defer(Recv_MOVE_NOTIFY, notice)) return;
  // A current position equal to the default point counts as not given, and null is passed on.
  // Otherwise the pointer leads into the notice, and is good only during this call.
  const kv_Point* from = notice.m_vCurPos != kv_Point() ? &notice.m_vCurPos : nullptr;
  if (const auto actor = actorOf(notice.m_UserUID))
    actor->Recv_MOVE(notice.m_vDestPos, notice.m_nMoveSpeed, notice.m_LockonTargetUID, from);
}

void Recv_STOP_MOVE_NOTIFY(const CPacket_STOP_MOVE_NOTIFY& notice) {
  if (CityArrival::defer(Recv_STOP_MOVE_NOTIFY, notice)) return;
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_STOP(notice.m_vCurPos, notice.m_sErrorCode);
}

// The answer does not say whose attack it was.
void Recv_ATTACK_BEGIN_RES(const CPacket_ATTACK_BEGIN_RES& answer) {
  // A success or a mere chase leaves this null, and the handler ends.
  Net_Player* player = isRefusal(answer.m_sErrorCode) ? scenePlayer() : nullptr;
  if (!player) return;
  // Outside the player's turn the attack is taken for the partner's. If there is no partner, or it
  // is not a Net_Player, the failure goes to the player after all.
  auto* partner = player->IsMyTurn() ? nullptr : dynamic_cast<Net_Player*>(player->GetPartnerAsNetUser());
  (partner ? partner : player)->OnFailedAttack();
}

void Recv_ATTACK_BEGIN_NOTIFY(const CPacket_ATTACK_BEGIN_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_ATTACK_BEGIN_NOTIFY(notice);
}

void Recv_ATTACK_END_NOTIFY(const CPacket_ATTACK_END_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_ATTACK_END_NOTIFY(notice);
}

void Recv_ATTACK_CANCEL_NOTIFY(const CPacket_ATTACK_CANCEL_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_ATTACK_CANCEL_NOTIFY(notice);
}

void Recv_ACTOR_INDICATE_NOTIFY(const CPacket_ACTOR_INDICATE_NOTIFY& notice) {
  const auto actor = actorOf(notice.m_ActorUID);
  if (!actor) return;
  // Battle begins or ends only when the flag differs from the actor's state, so a repeated notice
  // does not start it twice. The target is set in either case, and after that change.
  if (notice.m_bInCombat && !actor->IsInCombat()) actor->BeginBattle();
  if (!notice.m_bInCombat && actor->IsInCombat()) actor->EndBattle();
  actor->SetLockOnTarget(notice.m_TargetUID);
}

// Whom the player fights may have come over to its side. Else it would wait for that one's fall.
void Recv_ALLIANCE_CHANGE_NOTIFY(const CPacket_ALLIANCE_CHANGE_NOTIFY& notice) {
  const auto actor = actorOf(notice.m_ActorUID);
  if (!actor) return;
  // The new alliance has to be set first, since CanTargeting below judges by the relation as it
  // now is.
  actor->setAlliance(notice.m_sAllianceType);
  Net_Player* const player = scenePlayer();
  // Only a lock on this very actor is released, and only if it is no longer a hostile target; 0
  // means no target.
  if (player && player->GetLockOnTarget() == actor->ID() &&
      !qd_IEntityHelper::CanTargeting(*player, *actor, AllyRelationType::Hostile))
    player->SetLockOnTarget(0);
}

// --- Status ---

// Status notices name any actor. The player's go to the model before its actor hears them, which reads money and energy
// back from there.
kv_UserStatusModel* modelOf(std::uint32_t uid) {
  kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // Null for anybody else, so that callers use the result both as the model and as the test for
  // the player.
  return uid == player.UID() ? &player : nullptr;
}

// Health in a single-player mission, which buffs raise, is its actor's alone: the town would keep it.
bool isHealthOfMission(const CPacket_UPDATE_STATUS& notice) {
  // While the virtual socket is answering, a notice of type HP or MAXHP is kept from the model.
  // Other types still reach it, and so does health when the socket is not answering.
  return kv_VSocketManager::isAnswering() &&
         (notice.m_usType == UpdateStatusType::HP || notice.m_usType == UpdateStatusType::MAXHP);
}

void Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice) {
  auto* const player = modelOf(notice.m_UserUID);
  // The model is updated even when the player has no actor in the scene. Health that is held back
  // from it still reaches the actor below.
  if (player && !isHealthOfMission(notice)) player->UpdateStatusForPServer(notice);
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_UPDATE_STATUS(notice);
}

void Recv_UPDATE_STATUS_EX(const CPacket_UPDATE_STATUS_EX& notice) {
  if (auto* player = modelOf(notice.m_ActorUID)) player->UpdateStatusEx(notice);
  if (const auto actor = actorOf(notice.m_ActorUID)) actor->Recv_UPDATE_STATUS_EX(notice);
}

// Its hit points and their maximum come with a status notice.
void Recv_LEVEL_UP(const CPacket_LEVEL_UP& notice) {
  // The model takes the whole record, whether or not there is an actor. The actor gets just its
  // level and class level.
  if (auto* player = modelOf(notice.m_UserUID)) player->UpdateLevelUp(notice.m_LoginUserData);
  const auto actor = actorOf(notice.m_UserUID);
  if (!actor) return;
  actor->Stats().Set(kv_EStatsBasic::LEVEL, notice.m_LoginUserData.m_UserBasicInfo.m_sLevel);
  actor->Stats().Set(kv_EStatsBasic::CLASS_LEVEL, notice.m_LoginUserData.m_UserBasicInfo.m_sClassLevel);
}

void Recv_ACTOR_RECOVERY_NOTIFY(const CPacket_ACTOR_RECOVERY_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_ActorUID)) actor->Recv_ActorRecoverNotify(notice);
}

void Recv_SKILL_STATUS_NOTIFY(const CPacket_SKILL_STATUS_NOTIFY& notice) {
  if (const auto actor = actorOf(notice.m_UserUID)) actor->Recv_SKILL_STATUS_NOTIFY(notice);
}

}  // namespace

// A handler has no effect until it is listed here. Those for drops are kept apart and add
// themselves through registerDropHooks.
void registerHooks(kv_DefClientPacket& packets) {
  registerDropHooks(packets);
  packets.onAnswers(Recv_MONSTER_NOTIFY, Recv_FELLOW_NOTIFY, Recv_TOTEM_NOTIFY, Recv_DIE_NOTIFY, Recv_USER_NOTIFY,
                    Recv_DELETE_OBJECT_NOTIFY, Recv_REGION_ACTOR_LIST_RES);
  packets.onAnswers(Recv_MOVE_RES, Recv_MOVE_NOTIFY, Recv_STOP_MOVE_NOTIFY, Recv_ATTACK_BEGIN_RES,
                    Recv_ATTACK_BEGIN_NOTIFY, Recv_ATTACK_END_NOTIFY, Recv_ATTACK_CANCEL_NOTIFY,
                    Recv_ACTOR_INDICATE_NOTIFY, Recv_ALLIANCE_CHANGE_NOTIFY);
  packets.onAnswers(Recv_UPDATE_STATUS, Recv_UPDATE_STATUS_EX, Recv_LEVEL_UP, Recv_ACTOR_RECOVERY_NOTIFY,
                    Recv_SKILL_STATUS_NOTIFY);
}

}  // namespace SOCKET_ENTITY
