/*
 * Decides what one player does in a mission. hear() turns packets into times: when a skill is
 * ready, when an attack may be repeated, until when the fighter is busy. act() reads those times
 * and the view, and sends at most one request a call, trying travel first, then the dragon form, a
 * skill and a plain attack. The view must have heard a packet before the fighter does, and must
 * hold the player himself before distances are measured.
 */
#include "support/fights/fighter.h"

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/world/zone_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/mission/world.h"
#include "vserver/party.h"
#include "vserver/results.h"

namespace {

// Waits are in milliseconds of the game's clock, except LOADING_MS, which runs on the real one. A
// speed is in map units a second.
constexpr int THINK_MS = 200, REPEAT_ATTACK_MS = 3000, RETRY_SKILL_MS = 4000, REACH_MS = 1500, DRAGON_CAST_MS = 5200;
constexpr int LOADING_MS = 500, SLOWEST_SPEED = 150;

double distance(kv_Point a, kv_Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

bool isEnemy(const BattleView::Actor& actor) {
  // A pair of alliances without a relation in the table counts as not hostile.
  const kv_TargetingInfoType* const relation = kv_AllianceTable::INST().Find(AllianceType::PC, actor.alliance);
  return actor.type == EntityType::MONSTER && !actor.isDead && kv_DataFactory::Monster().Get(actor.cid)->m_Targeting &&
         relation && relation->m_eRelationType == AllyRelationType::Hostile;
}

// Finds the portal by its rank among the portals of the common layer, in the map's order. Other
// entities do not count down, as the type is tested first: with link 1 the first portal brings it
// to 0 and the second is returned. Nothing is returned if the map does not load or has too few
// portals.
std::optional<kv_Point> portalOf(const kv_ZoneSectorExType& sector, int link) {
  vs_World map;
  if (!map.Load(sector.m_Resource)) return std::nullopt;
  for (const auto& entry : map.EntityLayers().Get(kv_MapEntityLayerPack::COMMON)->m_list)
    if (entry->m_eEntityType == EntityType::PORTAL && link-- == 0) return kv_Point(entry->m_PosX, entry->m_PosY);
  return std::nullopt;
}

}  // namespace

Fighter::Fighter(const vs_Party& party, const kv_ZoneExInfoType& zone, const BattleView& view, Send send)
    : m_uid(party.uid()),
      m_maxLimitPoints(party.login.m_StatusInfo.m_sMaxLimitPoint),
      m_zone(zone),
      m_view(view),
      m_send(std::move(send)) {
  const CUserData& user = party.login.m_UserBasicInfo;
  // Takes the skills of the class that the level allows and the skill table knows; at 0 they are
  // ready at once. cast() dereferences the table's entry unchecked and relies on this filter.
  for (const auto& skill : kv_DataFactory::Class().Get(user.m_nClass)->m_vecClass_Active_Skill_Info)
    if (kv_DataFactory::Skill().Get(skill.m_cidSkill_ID) && !skill.m_Is_MultiSkill &&
        skill.m_nActivation_Class_Level <= user.m_sClassLevel)
      m_skillReadyAt[skill.m_cidSkill_ID] = 0;
}

void Fighter::hear(kv_MessageView packet) {
  m_now = qd_TimeHelper::GetTickCount();
  if (const auto* n = packet.as<CPacket_INSTANCEITEMEX_NOTIFY>(); n && n->m_AttackerUID == m_uid)
    m_send(CPacket_INSTANCE_ITEM_REQ{n->m_nActionKey, n->m_InstanceItemListVec});
  // The server's start of the swing counts, not the moment of the request. A refusal or a cancel
  // sets the time to now instead, so that the next attack() asks again.
  if (const auto* n = packet.as<CPacket_ATTACK_BEGIN_NOTIFY>(); n && n->m_UserUID == m_uid)
    m_repeatAttackAt = m_now + REPEAT_ATTACK_MS;
  if (const auto* n = packet.as<CPacket_ATTACK_BEGIN_RES>(); n && n->m_sErrorCode == vs_Result::CANNOT_MOVE)
    m_repeatAttackAt = m_now;
  if (const auto* n = packet.as<CPacket_ATTACK_CANCEL_NOTIFY>(); n && n->m_UserUID == m_uid) m_repeatAttackAt = m_now;
  if (const auto* n = packet.as<CPacket_SKILL_BEGIN_NOTIFY>(); n && n->m_UserUID == m_uid) {
    // Only skills gathered in the constructor are timed; a plain assignment would add others to
    // the map, and cast() would then try them.
    if (m_skillReadyAt.contains(n->m_SkillCID)) m_skillReadyAt[n->m_SkillCID] = m_now + n->m_nSkillCoolTime;
    // Ends the wait that cast() began for the approach. From here the view's castKey holds the
    // fighter back while the skill runs.
    m_busyUntil = m_now;
  }
  if (const auto* n = packet.as<CPacket_DRAGON_FORM_NOTIFY>(); n && n->m_UserUID == m_uid)
    m_busyUntil = m_now + DRAGON_CAST_MS;
  hearPortal(packet);
}

void Fighter::hearPortal(kv_MessageView packet) {
  using Prepared = CPacket_MISSION_PORTAL_PREPARE_RES;
  if (const auto* n = packet.as<Prepared>(); n && n->m_sStatus == Prepared::GO && takesPortals)
    m_send(CPacket_MISSION_PORTAL_EX_REQ{n->m_sZoneSectorIdx, n->m_sDestinationIdx});
  if (const auto* n = packet.as<CPacket_MISSION_PORTAL_EX_RES>(); n && n->m_sErrorCode == 0) {
    m_loadedAt = qd_TimeHelper::GetRealTickCount() + LOADING_MS;  // the fight and its clock stand still meanwhile
    m_link = -1;                                                  // another may have reached the portal first
  }
}

void Fighter::act() {
  m_now = qd_TimeHelper::GetTickCount();
  const bool isLoading = qd_TimeHelper::GetRealTickCount() < m_loadedAt;
  if (isLoading || m_view.state != MissionStateType::Start) return;
  // The exchange makes this happen once for each arrival: the time is cleared, the server is told
  // that the player stands on no portal, and the next call goes on as usual.
  if (std::exchange(m_loadedAt, 0)) return m_send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
  if (m_now < m_busyUntil) return;
  // Set before the checks, so that a call which finds nothing to do also waits 200 ms. A cast or a
  // walk overwrites it with a longer wait.
  m_busyUntil = m_now + THINK_MS;
  const BattleView::Actor* const self = m_view.find(m_uid);
  // travel() stands last because it sends requests, which a dead or casting player must not do.
  if (!self || self->isDead || self->castKey != 0 || travel()) return;
  const std::uint32_t enemy = fights ? nearestEnemy() : 0;
  if (enemy == 0) return;
  // With the target forgotten, the next attack() sees a new enemy and asks at once, without
  // waiting for the repeat time.
  if (transform() || cast(enemy)) m_target = 0;
  else attack(enemy);
}

// Keeps the present target while it is still an enemy, even if another has come nearer; otherwise
// the fighter would turn back and forth. Equal distances go to the lower uid, and 0 means that
// there is no enemy.
std::uint32_t Fighter::nearestEnemy() const {
  if (const auto* target = m_view.find(m_target); target && isEnemy(*target)) return m_target;
  const kv_Point here = m_view.find(m_uid)->position(m_now);
  std::pair<double, std::uint32_t> nearest{INFINITY, 0};
  for (const auto& [uid, actor] : m_view.actors)
    if (isEnemy(actor)) nearest = std::min(nearest, {distance(here, actor.position(m_now)), uid});
  return nearest.second;
}

bool Fighter::transform() {
  // Without the test for a maximum of 0, an empty gauge would count as full.
  if (!transforms || m_maxLimitPoints <= 0 || m_view.find(m_uid)->limitPoints < m_maxLimitPoints) return false;
  m_send(CPacket_DRAGON_FORM_REQ{});
  return true;
}

// Only with the enemy near: most skills reach no further.
bool Fighter::cast(std::uint32_t enemy) {
  const double gap = distance(m_view.find(m_uid)->position(m_now), m_view.find(enemy)->position(m_now));
  // The map is ordered by cid, so of several usable skills the one with the lowest cid is sent,
  // one a call.
  for (auto& [cid, readyAt] : m_skillReadyAt) {
    const kv_SkillInfoType& skill = *kv_DataFactory::Skill().Get(cid);
    if (!casts || m_now < readyAt || qd_SkillHelper::IsPeaceSkill(skill)) continue;
    // The 150 is slack on both bounds. A minimum of 200 needs a gap of at least 350; a maximum of
    // 300 with an affect distance of 100 allows up to 450.
    if (skill.m_nCast_Min_Distance > 0 && gap < 150 + skill.m_nCast_Min_Distance) continue;  // it would back off first
    if (gap > 150 + std::max(skill.m_nCast_Max_Distance, skill.m_nAffect_Distance)) continue;
    // Whatever does not affect enemies is aimed at the player himself.
    const bool isHarm = skill.m_eAffect_Filter == SkillAffectFilterType::Enemy;
    m_send(CPacket_SKILL_BEGIN_REQ{m_uid, isHarm ? enemy : m_uid, cid});
    // Holds until the server answers: a skill that begins gets its real cool time in hear(), one
    // that never does is tried again after 4 seconds.
    readyAt = m_now + RETRY_SKILL_MS;
    m_busyUntil = m_now + REACH_MS;
    return true;
  }
  return false;
}

void Fighter::attack(std::uint32_t enemy) {
  // The target is stored even when nothing is sent. After a request at 10000 the same enemy is
  // left alone until 13000, unless hear() moves that time, while another enemy is attacked at
  // once.
  if (std::exchange(m_target, enemy) == enemy && m_now < m_repeatAttackAt) return;
  m_repeatAttackAt = m_now + REPEAT_ATTACK_MS;
  m_send(CPacket_ATTACK_BEGIN_REQ{m_uid, enemy});
}

// Out of a clear sector to one that is not: it walks to the portal, and steps on it when it must have arrived.
bool Fighter::travel() {
  const kv_ZoneSectorExType& sector = m_zone.m_vecZoneSector[std::size_t(m_view.sector)];
  const auto& links = sector.m_vecPortalLinker;
  // The second half of a journey. The first call walked and stored the link; act() comes back here
  // only when the walking time is over, and the exchange lets the step be sent once.
  if (m_link >= 0) {
    const kv_SectorLinkerType& link = links[std::size_t(std::exchange(m_link, -1))];
    m_send(CPacket_MISSION_PORTAL_PREPARE_REQ{true, link.m_nTarget_SectorIndex, link.m_nTarget_DestinationIndex});
    return true;
  }
  // A sector whose portals are always open is still left only when no enemy remains in view.
  const bool isOpen = sector.m_ePortalOpenCondition == SectorPortalOpenConditionType::Always && nearestEnemy() == 0;
  if (!takesPortals || (!isOpen && !m_view.clearSectors.contains(m_view.sector))) return false;
  const auto link = std::ranges::find_if(links, [&](const kv_SectorLinkerType& one) {
    return one.m_nTarget_SectorIndex != m_view.sector && !m_view.clearSectors.contains(one.m_nTarget_SectorIndex);
  });
  // The link's index serves as the portal's rank in the map, so the table's links and the map's
  // portals must be in the same order.
  const auto portal = link == links.end() ? std::nullopt : portalOf(sector, int(link - links.begin()));
  if (!portal) return false;
  const kv_Point here = m_view.find(m_uid)->position(m_now);
  m_send(CPacket_MOVE_FOR_READER_REQ{.m_vCurPos = here, .m_vDestPos = *portal});
  m_link = int(link - links.begin());
  m_target = 0;
  // Reckoned at the slowest speed so as not to step too early: 600 units take 600 * 1000 / 150 =
  // 4000 ms. Until then act() returns early, and no attack breaks off the walk.
  m_busyUntil = m_now + std::int64_t(distance(here, *portal) * 1000 / SLOWEST_SPEED);
  return true;
}
