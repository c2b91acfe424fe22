/*
 * Turns the present state of actors into notices for the clients, from the first sight of an actor
 * through moves, blows and changed values to its removal and what it drops. Nearly every function
 * reads the actor at the moment of the call, fills one packet and hands it to vs_Notify, so
 * callers must change the actor first and notify afterwards. None of them changes the actor. A
 * fellow and a monster share the block that basicsOf builds. The larger packets with texts or
 * lists come by reference from vs_Cached and outlive the call.
 */
#include "base/time/time_helper.h"
#include "data/tables/characters/class_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "vserver/actors/fellow.h"
#include "vserver/actors/totem.h"
#include "vserver/actors/user.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/network/sending.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_status_info.h"

using Stat = kv_EStatsBasic;

namespace qdvs_NetworkHelper {

// Leaves m_RegionUID and m_rDir at their defaults, because an actor alone does not settle them
// here; BroadCastMonster fills both in afterwards. The destination is the movement's target, so
// clients that first see an actor in mid-walk also learn where it is heading.
CActorBasicData basicsOf(const vs_ActorEntity& actor) {
  return {.m_cid = actor.CID(),
          .m_uid = actor.ID(),
          .m_nMaxHp = actor.Stats().GetInt(Stat::MAXHP),
          .m_nHp = actor.Stats().GetInt(Stat::HP),
          .m_vPos = vs_PointOf(actor.CurPos()),
          .m_vDestPos = vs_PointOf(actor.movement().TargetPos())};
}

// Level, experience and gender come from the fellow's own stats, but the class and its level must
// come from the caller.
bool BroadCastFellow(const vs_Fellow& fellow, const kv_ClassInfoType* classInfo, int classLevel) {
  // The packet lives on between calls and nothing here clears it, so a field that is set for one
  // fellow must be set for each.
  auto& notice = vs_Cached<CPacket_FELLOW_NOTIFY>();
  notice.m_FellowUID = fellow.FellowUID();
  CUserData& user = notice.m_UserData;
  // Assigning the whole block also puts region and direction back to their defaults.
  user.m_ActorBasicInfo = basicsOf(fellow);
  user.m_wstrUserName = "fellow";
  user.m_sGender = fellow.Stats().GetInt(Stat::GENDER);
  user.m_nExp = fellow.Stats().GetInt(Stat::TOTAL_EXP);
  user.m_sLevel = fellow.Stats().GetInt(Stat::LEVEL);
  // A null classInfo is allowed and sends the zero ClassCID.
  user.m_nClass = classInfo ? classInfo->m_cidKey : ClassCID{};
  user.m_sClassLevel = classLevel;
  return vs_Notify(notice);
}

// Unlike a fellow's, the level and grade are taken from the arguments and not from the stats.
bool BroadCastMonster(const vs_ActorEntity& monster, std::uint32_t uidRegion, int level, int grade) {
  CActorBasicData basics = basicsOf(monster);
  basics.m_RegionUID = uidRegion;
  // The direction is reduced to two values: LEFTDOWN gives 0, and whatever else DIR() returns
  // gives 1.
  basics.m_rDir = monster.DIR() == kv_eDIR::LEFTDOWN ? 0 : 1;
  return vs_Notify(CPacket_MONSTER_NOTIFY{
      {.m_ActorBasicInfo = basics, .m_sAlliance = monster.Alliance(), .m_sLevel = level, .m_sGrade = grade}});
}

// The totem writes its own data into the packet, so a new totem field needs a change in
// GetTotemData and not here. The result of the queueing is dropped.
void BroadCastTotem(const vs_Totem& totem) {
  CPacket_TOTEM_NOTIFY notice;
  totem.GetTotemData(notice.m_TotemData);
  vs_Notify(notice);
}

// The position goes along so that the actor falls where the server has it, even if a client still
// shows it on its way.
bool BroadCastDie(const vs_ActorEntity& actor, std::uint32_t uidReasoner, int remainTime, int actionKey) {
  return vs_Notify(CPacket_DIE_NOTIFY{.m_UserUID = actor.ID(),
                                      .m_Attacker = uidReasoner,
                                      .m_nActionKey = actionKey,
                                      .m_nRemainTime = remainTime,
                                      .m_vCurPos = vs_PointOf(actor.CurPos())});
}

// The clients have taken all state effects off the fallen. Those of passive skills have outlasted the fall.
bool BroadCastResurrection(const vs_ActorEntity& actor) {
  // Gathered afresh at the current tick, since clients that dropped the effects at the fall need
  // the surviving ones again in full.
  vs_SkillStatusInfo status;
  actor.SkillManager().GetSkillStatusData(qd_TimeHelper::GetTickCount(), status);
  // The order matters: clients must hear of the rising before they get effects for that actor. If
  // the first notice is not accepted, && keeps the second from going out.
  return vs_Notify(CPacket_RESURRECTION_NOTIFY{actor.ID(), actor.Stats().GetInt(Stat::HP)}) &&
         BroadCastSkillStatusNotify(status);
}

bool BroadCastDeleteObject(const vs_ActorEntity& actor, bool isWorldLeave) {
  return vs_Notify(CPacket_DELETE_OBJECT_NOTIFY{.m_UserUID = actor.ID(), .m_bIsWorldLeave = isWorldLeave});
}

// Needs only an ID, so it also serves entities that are not actors. The alliance is the caller's
// value and is not read back from the entity.
bool BroadCastAllianceChange(const kv_IEntity& entity, int alliance) {
  return vs_Notify(CPacket_ALLIANCE_CHANGE_NOTIFY{.m_ActorUID = entity.ID(), .m_sAllianceType = alliance});
}

// Target and speed are read here, so the movement must already have its new destination when this
// is called. Positions pass through vs_WholePointOf, as in the stop and attack notices, and not
// through vs_PointOf as in the notices of appearance and death.
bool BroadCastMove(const vs_ActorEntity& actor) {
  return vs_Notify(CPacket_MOVE_NOTIFY{.m_UserUID = actor.ID(),
                                       .m_LockonTargetUID = actor.GetLockOnTarget(),
                                       .m_vCurPos = vs_WholePointOf(actor.CurPos()),
                                       .m_vDestPos = vs_WholePointOf(actor.movement().TargetPos()),
                                       .m_nMoveSpeed = actor.GetCurSpeed()});
}

// The same packet that serveMove answers with, but the recipient is found from the actor and not
// from the request being served.
bool BroadCastMoveRes(const vs_ActorEntity& actor, int errorCode) {
  return vs_AnswerFor(actor, CPacket_MOVE_RES{.m_UserUID = actor.ID(), .m_sErrorCode = errorCode});
}

// The plain stop: no error, and the actor keeps the direction it faces.
bool BroadCastStopMove(const vs_ActorEntity& actor) { return BroadCastStopMove(actor, 0, int(actor.DIR())); }

bool BroadCastStopMove(const vs_ActorEntity& actor, int errorCode, int dir) {
  return vs_Notify(CPacket_STOP_MOVE_NOTIFY{.m_sErrorCode = errorCode,
                                            .m_UserUID = actor.ID(),
                                            .m_vCurPos = vs_WholePointOf(actor.CurPos()),
                                            .m_rCurDir = dir});
}

// Damage, hit and critical are passed on as already decided. Nothing here lowers the target's hit
// points; that change needs a status notice of its own.
bool BroadCastAttackBegin(const vs_ActorEntity& actor, const vs_ActorEntity& target, int damage, bool isHit,
                          bool isCritical, int actionKey) {
  return vs_Notify(CPacket_ATTACK_BEGIN_NOTIFY{.m_UserUID = actor.ID(),
                                               .m_TargetUID = target.ID(),
                                               .m_nDamage = damage,
                                               .m_bIsHit = isHit,
                                               .m_bIsCritical = isCritical,
                                               .m_nActionKey = actionKey,
                                               .m_vUserCurPos = vs_WholePointOf(actor.CurPos())});
}

// The action key is all that tells which attack is meant, so it must be the one the attack began
// with.
bool BroadCastAttackCancel(const vs_ActorEntity& actor, int actionKey) {
  return vs_Notify(CPacket_ATTACK_CANCEL_NOTIFY{.m_UserUID = actor.ID(), .m_nActionKey = actionKey});
}

bool SendS2CUpdateStatus(const vs_ActorEntity& owner, int type, int reason, std::uint32_t uidReasoner, int param1,
                         int param2, int param3, int param4) {
  // The fields are filled by position, and the packet wants uidReasoner before type and reason,
  // unlike this function's parameters. The first four are all unsigned, so a swap would compile
  // unnoticed. The casts are needed because braces refuse to narrow an int.
  return vs_Notify(CPacket_UPDATE_STATUS{owner.ID(), uidReasoner, std::uint32_t(type), std::uint32_t(reason), param1,
                                         param2, param3, param4});
}

// The values come from the given set and not from owner.Stats(), so the caller chooses which set
// the clients see. It must hold all the basic slots, which are read without a check.
bool SendS2CUpdateStatusEx(const vs_ActorEntity& owner, const kv_Parameter& stats) {
  // Slots of users lie beyond the end of a shorter set, and those count as 0. With a count of 30,
  // slot 29 is read and slot 30 gives 0.
  const auto ofUser = [&](int slot) { return slot < stats.count() ? stats.GetInt(slot) : 0; };
  // The critical value is kept in ten-thousandths and sent as a factor: 15000 becomes 1.5.
  return vs_Notify(CPacket_UPDATE_STATUS_EX{.m_ActorUID = owner.ID(),
                                            .m_nMAXHP = stats.GetInt(Stat::MAXHP),
                                            .m_nHP = stats.GetInt(Stat::HP),
                                            .m_nAttack = stats.GetInt(Stat::ATTACK),
                                            .m_nDefence = stats.GetInt(Stat::DEFENCE),
                                            .m_sMaxCostLimit = ofUser(kv_EStatsUser::MAX_COST_LIMIT),
                                            .m_sMaxEnergy = ofUser(kv_EStatsUser::MAX_ENERGY),
                                            .m_sMaxLimitPoint = ofUser(kv_EStatsUser::MAX_LIMIT_POINT),
                                            .m_sHitRate = stats.GetInt(Stat::HIT_RATE),
                                            .m_sEvadeRate = stats.GetInt(Stat::EVADE_RATE),
                                            .m_sCriticalRate = stats.GetInt(Stat::CRITICAL_RATE),
                                            .m_fCriticalValue = stats.GetFloat(Stat::CRITICAL_VALUE) * 0.0001,
                                            .m_sNormalMoveSpeed = stats.GetInt(Stat::NORMAL_MOVE_SPEED),
                                            .m_sCombatMoveSpeed = stats.GetInt(Stat::COMBAT_MOVE_SPEED),
                                            .m_sNormalAttackRunTime = stats.GetInt(Stat::NORMAL_ATTACK_RUNTIME),
                                            .m_sCriticalAttackRunTime = stats.GetInt(Stat::CRITICAL_ATTACK_RUNTIME)});
}

bool BroadCastActorIndicate(const vs_ActorEntity& actor) {
  return vs_Notify(CPacket_ACTOR_INDICATE_NOTIFY{
      .m_ActorUID = actor.ID(), .m_TargetUID = actor.GetLockOnTarget(), .m_bInCombat = actor.IsInCombat()});
}

// Sends the hit points as they stand after the recovery, not the amount gained, so it must follow
// the change.
bool BroadCastActorRecovery(const vs_ActorEntity& actor) {
  return vs_Notify(CPacket_ACTOR_RECOVERY_NOTIFY{.m_ActorUID = actor.ID(), .m_nHp = actor.Stats().GetInt(Stat::HP)});
}

// The null test comes first in the &&, so the ID is never read from a missing actor.
bool BroadCastDragonForm(const vs_ActorEntity* actor, int dragonCid, int limitTimeMs) {
  return actor && vs_Notify(CPacket_DRAGON_FORM_NOTIFY{actor->ID(), dragonCid, limitTimeMs});
}

void BroadCastInstanceItemEx(std::uint32_t uidActor, std::uint32_t uidReasoner, int dropType,
                             std::span<const CInstanceItemExData> items, int actionKey) {
  auto& notice = vs_Cached<CPacket_INSTANCEITEMEX_NOTIFY>();
  notice.m_ActorUID = uidActor;
  notice.m_AttackerUID = uidReasoner;
  notice.m_sDropType = dropType;
  notice.m_nActionKey = actionKey;
  // Replaces the list of the previous call and reuses its storage where that is large enough. The
  // caller's span is not needed after this line. An empty span still sends a notice, with an empty
  // list.
  notice.m_InstanceItemListVec.assign(items.begin(), items.end());
  vs_Notify(notice);
}

void BroadCastRewardBox(std::uint32_t uidActor, std::uint32_t uidReasoner, const kv_Vector3D& position,
                        bool isNormalBox) {
  // The inner braces hold the box itself, with the flag before the position, the reverse of the
  // parameters.
  vs_Notify(CPacket_REWARDBOX_NOTIFY{uidActor, uidReasoner, {isNormalBox, vs_PointOf(position)}});
}

}  // namespace qdvs_NetworkHelper
