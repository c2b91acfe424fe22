#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"

class kv_IEntity;
class kv_Parameter;
class vs_ActorEntity;
class vs_Fellow;
class vs_MissionStage;
class vs_StateEffectHandle;
class vs_Totem;
struct CActorBasicData;
struct CInstanceItemExData;
struct CNotifySkillAffectTarget;
struct CSkillConnectData;
struct kv_ClassInfoType;
struct vs_SkillStatusInfo;

// All that the clients hear of a fight. Each call queues one notice for all users, calls nothing back, and allocates
// nothing once the queue was as long.
//
// The clients time their hits by the order: the notice that begins an action, then its hit points, then a death, all
// under one action key. No notice may name an actor before the one that announces it, users excepted.
namespace qdvs_NetworkHelper {

// --- Actors come and go ---

CActorBasicData basicsOf(const vs_ActorEntity& actor);  // as such a notice has them
bool BroadCastFellow(const vs_Fellow& fellow, const kv_ClassInfoType* classInfo, int classLevel);
bool BroadCastMonster(const vs_ActorEntity& monster, std::uint32_t uidRegion, int level, int grade);
void BroadCastTotem(const vs_Totem& totem);
bool BroadCastDie(const vs_ActorEntity& actor, std::uint32_t uidReasoner, int remainTime, int actionKey);
bool BroadCastResurrection(const vs_ActorEntity& actor);  // after its hit points, which raise nobody
bool BroadCastDeleteObject(const vs_ActorEntity& actor, bool isWorldLeave);
bool BroadCastAllianceChange(const kv_IEntity& entity, int alliance);

// --- They move and attack ---

bool BroadCastMove(const vs_ActorEntity& actor);
bool BroadCastMoveRes(const vs_ActorEntity& actor, int errorCode);  // only to the user who orders it
bool BroadCastStopMove(const vs_ActorEntity& actor);
bool BroadCastStopMove(const vs_ActorEntity& actor, int errorCode, int dir);
bool BroadCastAttackBegin(const vs_ActorEntity& actor, const vs_ActorEntity& target, int damage, bool isHit,
                          bool isCritical, int actionKey);
bool BroadCastAttackCancel(const vs_ActorEntity& actor, int actionKey);

// --- Their values change ---

// The parameters of each UpdateStatusType: see CPacket_UPDATE_STATUS.
bool SendS2CUpdateStatus(const vs_ActorEntity& owner, int type, int reason, std::uint32_t uidReasoner, int param1,
                         int param2, int param3, int param4);
bool SendS2CUpdateStatusEx(const vs_ActorEntity& owner, const kv_Parameter& stats);
bool BroadCastActorIndicate(const vs_ActorEntity& actor);  // whether it is in combat, and its target
bool BroadCastActorRecovery(const vs_ActorEntity& actor);
bool BroadCastActorImmune(const vs_ActorEntity& caster, const vs_ActorEntity& target, int stateGroupCid, int actionKey);
bool BroadCastDragonForm(const vs_ActorEntity* actor, int dragonCid, int limitTimeMs);  // false for no actor

// --- They drop things ---

void BroadCastInstanceItemEx(std::uint32_t uidActor, std::uint32_t uidReasoner, int dropType,
                             std::span<const CInstanceItemExData> items, int actionKey);
void BroadCastRewardBox(std::uint32_t uidActor, std::uint32_t uidReasoner, const kv_Vector3D& position,
                        bool isNormalBox);

// --- Skills ---

bool BroadCastSkillBegin(const vs_ActorEntity& actor, int skillCid, int coolTime, std::uint32_t uidOwner,
                         std::uint32_t uidLockOnTarget, const kv_Vector3D& affectGuidePos, int actionKey,
                         bool hasTimeline, std::span<const int> timeline);
bool BroadCastSkillEnd(int skillCid, std::uint32_t uidOwner, int actionKey);
bool BroadCastSkillCancel(int skillCid, std::uint32_t uidOwner, int reason, int actionKey);
bool BroadCastSkillLaunch(const kv_IEntity& caster, std::uint32_t uidLockOnTarget, int skillCid,
                          const kv_Vector3D& casterCurPos, const kv_Vector3D& casterFinalPos,
                          std::span<const CNotifySkillAffectTarget> targets, int actionKey);
bool BroadCastSKillPump(const kv_IEntity& caster, std::uint32_t uidLockOnTarget, int skillCid,
                        std::span<const CNotifySkillAffectTarget> targets, int actionKey);
bool BroadCastSkillInactivate(const vs_ActorEntity& caster, int skillCid, int actionKey);
bool BroadCastSkillStatusNotify(const vs_SkillStatusInfo& status);

// Those that take a pointer send nothing for null.
void BroadCastSkillOverKillNotify(const vs_ActorEntity* killed, std::uint32_t uidReasoner, int skillCid, int actionKey);
void BroadCastSkillConnectNotify(const vs_ActorEntity* actor, int skillCid, const CSkillConnectData& chain,
                                 int actionKey);
void BroadCastSkillConnectSystemNotify(const CSkillConnectData& chain);
void Send_S2C_SKILL_CONNECT_NOTIFY(std::uint32_t uid, int skillCid, const CSkillConnectData& chain, int actionKey);

// --- State effects ---

// Each handle that goes out counts the call. False, and nothing sent, when none has an effect.
bool BroadCastStateEffectMulti(std::uint32_t uidActor, std::span<vs_StateEffectHandle* const> handles, bool isErase,
                               bool isFlush, std::int64_t now);
// The handle keeps that caster.
bool BroadCastStateEffectSingle(std::uint32_t uidActor, std::uint32_t uidCaster, vs_StateEffectHandle& handle,
                                bool isErase, bool isFlush, std::int64_t now);

// --- The mission ---

bool BroadCastMissionStateInfo(int missionCid, int stateType);
bool BroadCastMissionEventNotify(const vs_MissionStage& stage, int notifyType, int param1 = 0, int param2 = 0);

// To the real server: gives up a mission that is played there, with what the player's mission model has counted.
bool Send_PS_RetireReq(int reason, int missionCid = 0);

// --- Words: texts and numbers, with a space between each two ---

bool sendChat(std::uint32_t uid, std::string_view nickName, std::string_view text);
bool sendSystemMessage(std::string_view text);

std::string joined(const auto&... parts) {
  std::string text;
  [[maybe_unused]] const auto append = [&]<class Part>(const Part& part) {
    if constexpr (std::is_convertible_v<const Part&, std::string_view>) text += part;
    else text += kv_NumberText(double(part));
    text += ' ';
  };
  (append(parts), ...);
  if (!text.empty()) text.pop_back();
  return text;
}
bool BroadCastingChatMessage(std::uint32_t uid, std::string_view nickName, const auto&... parts) {
  return sendChat(uid, nickName, joined(parts...));
}
bool BroadCastingSystemMessage(const auto&... parts) { return sendSystemMessage(joined(parts...)); }

}  // namespace qdvs_NetworkHelper
