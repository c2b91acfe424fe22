/*
 * Turns a party's data into a character under a player's orders. Create() checks the table rows,
 * lets the base set up the actor, then adds equipment, buffs and model. Moves and attacks go to
 * the base class first and are broadcast to the fellows once taken up. The attack order is
 * remembered in m_attackOrder, which resumeAttack() uses to return to the target and which a move,
 * a halt or death clears. Changes to limit points are clamped here and handed to SetLp().
 */
#include "vserver/actors/user.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/player_tables.h"
#include "vserver/actors/status_kinds.h"
#include "vserver/ai/core_ai.h"
#include "vserver/ai/core_ai_helper.h"
#include "vserver/ai/reflexes.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"

using Stat = kv_EStatsBasic;

static constexpr int RESUMING_MS = 500;  // from one try to the next, where there is no way to the target

// The base class is initialised before m_party, so it can still read the parameter that is moved
// from afterwards.
vs_User::vs_User(vs_Party party, vs_User* leader)
    : vs_PartyMember(party.uid(), party.login.m_UserBasicInfo.m_ActorBasicInfo.m_cid, EntityType::USER,
                     AllianceType::PC, -1, -1, party.login.m_UserBasicInfo.m_nClass),
      m_party(std::move(party)),
      m_isPartner(leader != nullptr),
      m_partner(leader),
      m_info(kv_DataFactory::PC().Get(CID())) {
  // Links the two both ways. The links are weak, so neither keeps the other alive.
  if (leader) leader->m_partner = this;
}

// For a partner this can be null, once the other user is gone.
vs_User* vs_User::leader() const { return m_isPartner ? partner() : const_cast<vs_User*>(this); }

bool vs_User::Create() {
  // Both rows are tested before the base's Create(), because CreateStats() dereferences them.
  if (!m_info || !ClassInfo() || !vs_ActorEntity::Create()) return false;
  for (const auto& item : m_party.items)
    if (item) m_equipment.EquipItem(kv_WornItem::of(item->itemCID(), item->itemUID()));
  AddBuffStatus(m_party);
  finishCreation(modelPath(m_party.login.m_UserBasicInfo.m_sGender));
  return true;
}

void vs_User::dispose() {
  m_fellows.clear();
  vs_ActorEntity::dispose();
}

std::unique_ptr<kv_StatusBase> vs_User::CreateStats() {
  // The status keeps a reference to m_party, so it must be given the member and not a temporary
  // copy.
  auto stats = std::make_unique<kv_UserStatus>(*this, *m_info, *ClassInfo(), m_party);
  stats->InitialUpdate(m_party.login.m_UserBasicInfo.m_sLevel, m_party.login.m_UserBasicInfo.m_sClassLevel);
  return stats;
}

kv_UserStatus& vs_User::userStatus() const { return static_cast<kv_UserStatus&>(status()); }

kv_Ref<vs_CoreAI> vs_User::CreateBrainAI(int, int) { return kv_Make<vs_UserAI>(*this); }

int vs_User::GetElemental(int element) const {
  // In dragon form the dragon's element comes first; otherwise a 0 takes its place. The weapon
  // beats the requested element here, whereas GetAttackType() puts the requested type first.
  return firstValid(IsValidElemental,
                    {isDragon() ? Stats().GetInt(Stat::DRAGON_ELEMENTAL) : 0, Stats().GetInt(Stat::WEAPON_ELEMENTAL),
                     element, Stats().GetInt(Stat::BASIC_ELEMENTAL)});
}

int vs_User::GetAttackType(int type) const {
  return firstValid(IsValidAttackType,
                    {type, Stats().GetInt(Stat::WEAPON_ATTACK_TYPE), Stats().GetInt(Stat::BASIC_ATTACK_TYPE)});
}

void vs_User::SendUpdateStatus(int type, int reason, std::uint32_t uidReasoner, int custom1, int custom2, int custom3) {
  const auto send = [&](int first = 0, int second = 0, int third = 0, int fourth = 0) {
    qdvs_NetworkHelper::SendS2CUpdateStatus(*this, type, reason, uidReasoner, first, second, third, fourth);
  };
  switch (type) {
    case UpdateStatusType::FellowBaseExp:
    case UpdateStatusType::MaxItemSlot:
    case UpdateStatusType::MaxFellowSlot:
      return send();
    case UpdateStatusType::LimitPoint:
      // The present points take the first place, so the custom values each move back by one.
      return send(limitPoints(), custom1, custom2, custom3);
    case UpdateStatusType::PCBaseExp:
      return send(Stats().GetInt(Stat::TOTAL_EXP));
    case UpdateStatusType::PCClassExp:
      return send(Stats().GetInt(Stat::CLASS_TOTAL_EXP));
    default:
      return vs_ActorEntity::SendUpdateStatus(type, reason, uidReasoner, custom1, custom2, custom3);
  }
}

// --- Orders ---

int vs_User::lead(const kv_Vector3D& target, bool isPartyOrder) {
  const int result = vs_ActorEntity::OnMove(target);
  // A refused move leaves the attack order standing, and the fellows hear nothing.
  if (result != 0) return result;
  // Otherwise resumeAttack() would drag the user back to its old target once it is idle.
  m_attackOrder = 0;
  qdvs_CoreAIHelper::BroadCasting_ReflexMemory(*kv_Make<vs_Reflex_ReaderMove>(ID(), target, isPartyOrder), *this);
  return 0;
}

void vs_User::halt() {
  m_attackOrder = 0;
  vs_ActorEntity::halt();
}

template <class Reflex>
int vs_User::leadAttack(std::uint32_t targetUid, bool mayChase) {
  const int result = vs_ActorEntity::OnAttack(targetUid, mayChase);
  // Being out of range counts as taken up when it may chase: the order is stored and the fellows
  // are told, yet the caller still gets the result. Any other refusal leaves the earlier order as
  // it was.
  if (result != 0 && !(mayChase && result == vs_Result::OUT_OF_ATTACK_RANGE)) return result;
  m_attackOrder = targetUid;
  qdvs_CoreAIHelper::BroadCasting_ReflexMemory(*kv_Make<Reflex>(0, targetUid), *this);
  return result;
}

int vs_User::OnAttack(std::uint32_t targetUid, bool mayChase) {
  return leadAttack<vs_Reflex_RequestAttack>(targetUid, mayChase);
}

int vs_User::OnAttackForReader(std::uint32_t targetUid, bool mayChase) {
  return leadAttack<vs_Reflex_ReaderToAttack>(targetUid, mayChase);
}

// It may have been thrown on its way, or have cast a skill, and a client does not give the order again by itself. After
// a skill on another enemy that one is meant, but never a friend whom it has walked up to.
void vs_User::resumeAttack() {
  if (!IsAlive()) m_attackOrder = 0;
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  if (m_attackOrder == 0 || !IsTarget() || !IsInState(StateType::IDLE) || FSM()->Pending() || now < m_resumeTick)
    return;
  // Set before the attempt, so that a failed one waits too: after a try at tick 10000 the next
  // comes no sooner than 10500.
  m_resumeTick = now + RESUMING_MS;
  if (qdvs_CoreAIHelper::mayAttack(*this, GetLockOnTargetObject())) m_attackOrder = GetLockOnTarget();
  vs_ActorEntity::OnAttack(m_attackOrder);  // its fellows know
}

int vs_User::OnActiveSkill(std::uint32_t targetUid, int skillCid, vs_SkillOrder order) {
  // The order is a copy, so this overrides whatever the caller had set without touching the
  // caller's own.
  order.isByAI = false;
  return vs_ActorEntity::OnActiveSkill(targetUid, skillCid, order);
}

// --- Limit points ---

void vs_User::RestoreLP(std::uint32_t uidReasoner, int amount, int reason, int effectCid, int itemGroupCid,
                        int pointsPerItem, int itemCount) {
  // The sum is made in 64 bits so that a large amount cannot overflow before it is capped: 9900 +
  // 300 with a maximum of 10000 gives 10000. In dragon form the points are set to 0.
  const int points =
      isDragon() ? 0 : int(std::min<std::int64_t>(std::int64_t(limitPoints()) + amount, maxLimitPoints()));
  const std::uint32_t each = isDragon() ? 0 : std::uint32_t(pointsPerItem);
  // Packs two numbers into one: 50 points per item and 3 items give 50 << 16 | 3 = 3276803. The
  // mask keeps the count out of the upper half.
  SetLp(points, reason, effectCid, uidReasoner, itemGroupCid, int(each << 16 | (std::uint32_t(itemCount) & 0xFFFF)));
}

void vs_User::RemoveLP(int amount, int reason, int effectCid) {
  // Stops at 0: taking 200 from 120 leaves 0. The user itself is named as the cause.
  SetLp(int(std::max<std::int64_t>(std::int64_t(limitPoints()) - amount, 0)), reason, effectCid, ID());
}
