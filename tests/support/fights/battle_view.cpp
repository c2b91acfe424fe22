/*
 * Rebuilds from the packets what a client knows of a fight: who is there, where they walk, their
 * hit points, their running skills and the state of the mission. hear() offers each packet to four
 * handlers, which pick out the types they know. Actors come in through add(), and changes for
 * anyone else land in m_unknown. Walks are kept as a start, an end, a speed and a time, so
 * position() can work out any moment without updates in between.
 */
#include "support/fights/battle_view.h"

#include "base/time/time_helper.h"
#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "world/action_events/action_key_gen.h"

// Speed is in map units per second. From 0,0 to 300,400 at speed 100, the length is 500; after
// 2000 ms 200 are walked, which gives 120,160.
kv_Point BattleView::Actor::position(std::int64_t now) const {
  const double length = std::hypot(to.x - from.x, to.y - from.y), walked = speed * double(now - since) / 1000;
  // This also covers an actor who stands still, whose length of 0 must not become a divisor.
  if (walked >= length) return to;
  return {from.x + (to.x - from.x) * walked / length, from.y + (to.y - from.y) * walked / length};
}

const BattleView::Actor* BattleView::find(std::uint32_t uid) const {
  const auto found = actors.find(uid);
  return found == actors.end() ? nullptr : &found->second;
}

// Plain actors[uid] would create an actor for a stray packet. m_unknown takes such writes instead,
// so what it holds means nothing.
BattleView::Actor& BattleView::actor(std::uint32_t uid) { return actors.contains(uid) ? actors[uid] : m_unknown; }

BattleView::Actor& BattleView::add(int type, const CActorBasicData& basics, int alliance) {
  // This set keeps those who leave, which lets the rules tell an actor who has left from one who
  // never appeared.
  everSeen.insert(basics.m_uid);
  // The whole record is replaced, so an actor who appears again loses his old death, keys and
  // walk.
  return actors[basics.m_uid] = {.type = type,
                                 .cid = basics.m_cid,
                                 .alliance = alliance,
                                 .hp = basics.m_nHp,
                                 .maxHp = basics.m_nMaxHp,
                                 .from = basics.m_vPos,
                                 .to = basics.m_vPos};
}

void BattleView::addUser(std::uint32_t uid, kv_Point position) {
  add(EntityType::USER, {.m_uid = uid, .m_vPos = position}, AllianceType::PC);
}

void BattleView::place(std::uint32_t uid, kv_Point from, kv_Point to, int speed) {
  Actor& moved = actor(uid);
  // The walk starts when the packet is heard, so position() must be given a time of the same
  // clock.
  moved.from = from, moved.to = to, moved.speed = speed, moved.since = qd_TimeHelper::GetTickCount();
}

void BattleView::hear(kv_MessageView packet) {
  hearArrivals(packet);
  hearDeeds(packet);
  hearValues(packet);
  hearMission(packet);
}

void BattleView::hearArrivals(kv_MessageView packet) {
  if (const auto* n = packet.as<CPacket_MONSTER_NOTIFY>())
    add(EntityType::MONSTER, n->m_MonsterData.m_ActorBasicInfo, n->m_MonsterData.m_sAlliance);
  if (const auto* n = packet.as<CPacket_USER_NOTIFY>())
    add(EntityType::USER, n->m_UserData.m_ActorBasicInfo, AllianceType::PC);
  if (const auto* n = packet.as<CPacket_FELLOW_NOTIFY>())
    add(EntityType::FELLOW, n->m_UserData.m_ActorBasicInfo, AllianceType::Blue);
  if (const auto* n = packet.as<CPacket_TOTEM_NOTIFY>())
    add(EntityType::TOTEM, n->m_TotemData.m_TotemBasicInfo, AllianceType::None);
  // A refused request brings nobody, so only an answer without an error adds the actor.
  if (const auto* n = packet.as<CPacket_FRIEND_SKILL_BEGIN_RES>(); n && n->m_sErrorCode == 0)
    add(EntityType::ACTOR, {.m_uid = n->m_UserUID, .m_vPos = n->m_UserPos}, AllianceType::PC);
  if (const auto* n = packet.as<CPacket_DELETE_OBJECT_NOTIFY>()) actors.erase(n->m_UserUID);
  if (const auto* n = packet.as<CPacket_ALLIANCE_CHANGE_NOTIFY>()) actor(n->m_ActorUID).alliance = n->m_sAllianceType;
}

void BattleView::hearDeeds(kv_MessageView packet) {
  if (const auto* n = packet.as<CPacket_MOVE_NOTIFY>())
    place(n->m_UserUID, n->m_vCurPos, n->m_vDestPos, n->m_nMoveSpeed);
  // The same point as start and end makes him stand there.
  if (const auto* n = packet.as<CPacket_STOP_MOVE_NOTIFY>()) place(n->m_UserUID, n->m_vCurPos, n->m_vCurPos);
  if (const auto* n = packet.as<CPacket_ATTACK_BEGIN_NOTIFY>()) {
    place(n->m_UserUID, n->m_vUserCurPos, n->m_vUserCurPos);
    actor(n->m_UserUID).attackKey = n->m_nActionKey;
  }
  // A skill without a time line leaves both the place and castKey alone.
  if (const auto* n = packet.as<CPacket_SKILL_BEGIN_NOTIFY>(); n && n->m_bIsTimeLine) {
    place(n->m_UserUID, n->m_vUserCurPos, n->m_vUserCurPos);
    actor(n->m_UserUID).castKey = kv_ActionKey::PICK_MAIN(n->m_nActionKey);
  }
  if (const auto* n = packet.as<CPacket_SKILL_END_NOTIFY>()) actor(n->m_UserUID).castKey = 0;
  // A cancel may name a skill that is no longer the current one, and then the key of the running
  // skill must stay.
  if (const auto* n = packet.as<CPacket_SKILL_CANCEL_NOTIFY>())
    if (int& key = actor(n->m_UserUID).castKey; key == kv_ActionKey::PICK_MAIN(n->m_nActionKey)) key = 0;
}

void BattleView::hearValues(kv_MessageView packet) {
  const auto setHp = [&](std::uint32_t uid, int hp, int maxHp) {
    Actor& changed = actor(uid);
    changed.hp = hp, changed.maxHp = maxHp;
  };
  if (const auto* n = packet.as<CPacket_UPDATE_STATUS>()) {
    // Both types carry the current value first and the maximum second, so either one sets the
    // pair.
    if (n->m_usType == UpdateStatusType::HP || n->m_usType == UpdateStatusType::MAXHP)
      setHp(n->m_UserUID, n->m_nParam1, n->m_nParam2);
    // m_nParam3 is the loss, so -30 heals 30, and healing brings a dead actor back even without a
    // resurrection notice.
    const bool isHealed = n->m_usType == UpdateStatusType::HP && n->m_nParam3 < 0;
    if (isHealed) actor(n->m_UserUID).isDead = false;
    if (n->m_usType == UpdateStatusType::LimitPoint) actor(n->m_UserUID).limitPoints = n->m_nParam1;
  }
  if (const auto* n = packet.as<CPacket_UPDATE_STATUS_EX>()) setHp(n->m_ActorUID, n->m_nHP, n->m_nMAXHP);
  if (const auto* n = packet.as<CPacket_ACTOR_RECOVERY_NOTIFY>()) actor(n->m_ActorUID).hp = n->m_nHp;
  if (const auto* n = packet.as<CPacket_DIE_NOTIFY>()) actor(n->m_UserUID).isDead = true;
  if (const auto* n = packet.as<CPacket_RESURRECTION_NOTIFY>()) actor(n->m_UserUID).isDead = false;
}

void BattleView::hearMission(kv_MessageView packet) {
  if (const auto* n = packet.as<CPacket_MISSION_STATE_NOTIFY>()) state = n->m_scurrentState;
  // The event is booked on the sector the view is in, so it has to be heard before the portal's
  // answer changes that.
  if (const auto* n = packet.as<CPacket_MISSION_EVENT_NOTIFY>(); n && n->m_seventType == MissionNotifyType::SectorClear)
    clearSectors.insert(sector);
  if (const auto* n = packet.as<CPacket_MISSION_PORTAL_EX_RES>(); n && n->m_sErrorCode == 0) {
    sector = n->m_sZoneSectorIdx;
    // Users, dead or alive, and living fellows go along to the new sector. The others are dropped
    // without a delete notice, and a later packet that names them counts as naming someone who has
    // left.
    std::erase_if(actors, [](const auto& one) {
      return one.second.type != EntityType::USER && (one.second.type != EntityType::FELLOW || one.second.isDead);
    });
    // Everyone who stays is put on the destination at once, which also ends walks begun in the old
    // sector.
    for (const auto& [uid, staying] : actors) place(uid, n->m_vDestPos, n->m_vDestPos);
  }
}
