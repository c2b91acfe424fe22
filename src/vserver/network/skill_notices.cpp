/*
 * Turns what happens to skills and state effects into notices for all users. Packets with lists
 * are the ones kept by vs_Cached, while the small ones are built on the spot; both end in
 * vs_Notify, which queues a copy. A kept packet still holds the values of its last use, so every
 * field has to be set and every list replaced or cleared before it is sent.
 */
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/network/sending.h"
#include "vserver/skills/skill_status_info.h"
#include "vserver/skills/state_effect_handle.h"

namespace {

// What a launch and a pump have in common.
template <class Notice>
Notice& effectNotice(const kv_IEntity& caster, std::uint32_t uidLockOnTarget, int skillCid,
                     std::span<const CNotifySkillAffectTarget> targets, int actionKey) {
  // The returned reference is to the shared packet, so the caller has to add its own fields and
  // send it before the next notice of that kind is filled.
  auto& notice = vs_Cached<Notice>();
  notice.m_UserUID = caster.ID();
  notice.m_SkillCID = skillCid;
  notice.m_LockOnTargetUID = uidLockOnTarget;
  // Replaces the targets of the previous notice, also when there are none now.
  notice.m_AffectTargetListVec.assign(targets.begin(), targets.end());
  notice.m_nActionKey = actionKey;
  return notice;
}

}  // namespace

namespace qdvs_NetworkHelper {

// Only the position comes from the actor; the id in the notice is uidOwner, which the caller gives
// separately.
bool BroadCastSkillBegin(const vs_ActorEntity& actor, int skillCid, int coolTime, std::uint32_t uidOwner,
                         std::uint32_t uidLockOnTarget, const kv_Vector3D& affectGuidePos, int actionKey,
                         bool hasTimeline, std::span<const int> timeline) {
  auto& notice = vs_Cached<CPacket_SKILL_BEGIN_NOTIFY>();
  notice.m_UserUID = uidOwner;
  notice.m_SkillCID = skillCid;
  notice.m_nSkillCoolTime = coolTime;
  notice.m_LockOnTargetUID = uidLockOnTarget;
  // The actor's place is made whole by kv_ToInt, while the guide position below keeps its
  // fractions. Both drop the height.
  notice.m_vUserCurPos = vs_WholePointOf(actor.CurPos());
  notice.m_vAffectGuidePos = vs_PointOf(affectGuidePos);
  notice.m_nActionKey = actionKey;
  notice.m_bIsTimeLine = hasTimeline;
  // Cleared even without a timeline, or the times of the last skill would go out again.
  notice.m_TimeLineVec.clear();
  if (hasTimeline)
    for (const int time : timeline) notice.m_TimeLineVec.push_back({time});
  return vs_Notify(notice);
}

bool BroadCastSkillEnd(int skillCid, std::uint32_t uidOwner, int actionKey) {
  return vs_Notify(CPacket_SKILL_END_NOTIFY{.m_UserUID = uidOwner, .m_SkillCID = skillCid, .m_nActionKey = actionKey});
}

// The reason travels as the error code: 0 for a cancel that the user asked for, while the
// handler's refusal to a single user puts NO_CASTER in the same field.
bool BroadCastSkillCancel(int skillCid, std::uint32_t uidOwner, int reason, int actionKey) {
  return vs_Notify(CPacket_SKILL_CANCEL_NOTIFY{
      .m_UserUID = uidOwner, .m_SkillCID = skillCid, .m_sErrorCode = reason, .m_nActionKey = actionKey});
}

bool BroadCastSkillLaunch(const kv_IEntity& caster, std::uint32_t uidLockOnTarget, int skillCid,
                          const kv_Vector3D& casterCurPos, const kv_Vector3D& casterFinalPos,
                          std::span<const CNotifySkillAffectTarget> targets, int actionKey) {
  // The two positions exist only in a launch, so they are added after the common part and before
  // sending.
  auto& notice = effectNotice<CPacket_SKILL_LAUNCH_NOTIFY>(caster, uidLockOnTarget, skillCid, targets, actionKey);
  notice.m_vCasterCurrPos = vs_PointOf(casterCurPos);
  notice.m_vCasterFinalPos = vs_PointOf(casterFinalPos);
  return vs_Notify(notice);
}

bool BroadCastSKillPump(const kv_IEntity& caster, std::uint32_t uidLockOnTarget, int skillCid,
                        std::span<const CNotifySkillAffectTarget> targets, int actionKey) {
  return vs_Notify(effectNotice<CPacket_SKILL_PUMP_NOTIFY>(caster, uidLockOnTarget, skillCid, targets, actionKey));
}

bool BroadCastSkillInactivate(const vs_ActorEntity& caster, int skillCid, int actionKey) {
  return vs_Notify(
      CPacket_SKILL_INACTIVATE_NOTIFY{.m_UserUID = caster.ID(), .m_SkillCID = skillCid, .m_nActionKey = actionKey});
}

// Both lists are replaced as a whole, so the notice is a full picture of the status and not a
// change to an earlier one.
bool BroadCastSkillStatusNotify(const vs_SkillStatusInfo& status) {
  auto& notice = vs_Cached<CPacket_SKILL_STATUS_NOTIFY>();
  notice.m_UserUID = status.m_uidUser;
  notice.m_nPhysicsRestrictionRemainTime = status.m_nPhysicsRestrictionRemainTime;
  notice.m_SkillCoolTimeListVec.assign(status.m_vecSkillCoolTime.begin(), status.m_vecSkillCoolTime.end());
  notice.m_StateEffectListVec.assign(status.m_vecStateEffect.begin(), status.m_vecStateEffect.end());
  return vs_Notify(notice);
}

// Without a killed actor there is nothing to report, and no notice is sent.
void BroadCastSkillOverKillNotify(const vs_ActorEntity* killed, std::uint32_t uidReasoner, int skillCid,
                                  int actionKey) {
  if (killed) vs_Notify(CPacket_SKILL_OVER_KILL_NOTIFY{killed->ID(), uidReasoner, skillCid, actionKey});
}

void BroadCastSkillConnectNotify(const vs_ActorEntity* actor, int skillCid, const CSkillConnectData& chain,
                                 int actionKey) {
  if (actor) Send_S2C_SKILL_CONNECT_NOTIFY(actor->ID(), skillCid, chain, actionKey);
}

// Belongs to no actor: user, skill and action key all go out as 0.
void BroadCastSkillConnectSystemNotify(const CSkillConnectData& chain) {
  Send_S2C_SKILL_CONNECT_NOTIFY(0, 0, chain, 0);
}

void Send_S2C_SKILL_CONNECT_NOTIFY(std::uint32_t uid, int skillCid, const CSkillConnectData& chain, int actionKey) {
  vs_Notify(CPacket_SKILL_CONNECT_NOTIFY{uid, skillCid, chain, actionKey});
}

// The element is that of the target, not of the caster.
bool BroadCastActorImmune(const vs_ActorEntity& caster, const vs_ActorEntity& target, int stateGroupCid,
                          int actionKey) {
  return vs_Notify(CPacket_ACTOR_IMMUNE_NOTIFY{.m_CasterUID = caster.ID(),
                                               .m_ActorUID = target.ID(),
                                               .m_sElementalType = target.GetElemental(),
                                               .m_StateGroupCID = stateGroupCid,
                                               .m_nActionKey = actionKey});
}

// Puts all the given handles into one notice. With isErase it tells the client that the effects
// are over, but it does not remove them from their handles.
bool BroadCastStateEffectMulti(std::uint32_t uidActor, std::span<vs_StateEffectHandle* const> handles, bool isErase,
                               bool isFlush, std::int64_t now) {
  auto& notice = vs_Cached<CPacket_STATE_EFFECT>();
  notice.m_UserUID = uidActor;
  notice.m_StateEffectListVec.clear();
  for (vs_StateEffectHandle* const handle : handles) {
    // Null and empty handles are skipped, and their call index does not move.
    if (!handle || !handle->hasEffect()) continue;
    CStateEffectInfo& info = notice.m_StateEffectListVec.emplace_back(handle->describe(now));
    // Overrides whatever level describe() gave.
    info.m_nLevel = 1;
    // An erased effect has no time left to tell, so the field says how it ended: with 2500
    // remaining it becomes -1, with 0 or less it becomes 0.
    if (isErase) info.m_nRemainTime = info.m_nRemainTime > 0 ? -1 : 0;
    info.m_bIsFlush = isFlush;
    // Comes after describe(), so the notice shows the handle as it was before this step.
    handle->IncrementalCallIndex();
  }
  // If no handle had an effect, nothing is sent and the answer is false.
  return !notice.m_StateEffectListVec.empty() && vs_Notify(notice);
}

// The caster set here stays on the handle after the call. It is set first so that describe()
// already finds it.
bool BroadCastStateEffectSingle(std::uint32_t uidActor, std::uint32_t uidCaster, vs_StateEffectHandle& handle,
                                bool isErase, bool isFlush, std::int64_t now) {
  handle.SetCasterUID(uidCaster);
  vs_StateEffectHandle* const handles[] = {&handle};
  return BroadCastStateEffectMulti(uidActor, handles, isErase, isFlush, now);
}

}  // namespace qdvs_NetworkHelper
