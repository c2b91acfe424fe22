/*
 * Turns hits and kills on monsters into items that lie there for one user, and grants them when
 * they are collected. A hit or a kill is first reckoned in points, which the striker's stats and
 * an overkill can raise. The points are then split into sparks, counted as lying and announced,
 * along with a possible healing item. Collecting draws on the same counts, so a request can't
 * bring more than was dropped.
 */
#include "vserver/actors/drops.h"

#include <algorithm>
#include <array>

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/instance_item_tables.h"
#include "platform/clock.h"
#include "protocol/records/battle_records.h"
#include "vserver/actors/monster.h"
#include "vserver/actors/tuning.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/effects/effect_activator.h"
#include "vserver/virtual_server.h"

namespace {

struct Spark {
  int group, points;
};
// From the dearest to the cheapest, since drop() takes as many as it can of each in turn. The last
// is worth 1, so no remainder is lost: 27 points become two of group 6, two of group 7 and one of
// group 8.
constexpr std::array<Spark, 3> SPARKS{{{6, 10}, {7, 3}, {8, 1}}};
constexpr int MOST_AT_ONCE = 0xFFFF;  // the notice of a pick-up has 16 bits for their number

// Gives 0 for a group that is no spark, which collect() takes to mean a healing item.
int pointsOf(int group) {
  const auto found = std::ranges::find(SPARKS, group, &Spark::group);
  return found == SPARKS.end() ? 0 : found->points;
}

const kv_InstanceItemGroupInfoType* healingItem() {
  const auto& groups = kv_DataFactory::InstanceItemGroupInfo();
  const auto heals = [](const auto& group) { return group.m_nHealing_Percent > 0; };
  const auto found = std::ranges::find_if(groups, heals);
  return found == groups.end() ? nullptr : &*found;
}

// Modifiers that lower the drop can bring it down to nothing, but not below.
double staged(const vs_ActorEntity& striker, double points) {
  return std::max(vs_Staged(striker.Stats(), kv_EStatsBasic::LPDROP_A_CONSTANT, points), 0.0);
}

// Only a blow with a skill counts, and a rate of 0 turns overkills off. With a rate of 20 and 5000
// maximum hit points, at least 1000 damage must have been left over.
bool isOverKill(const vs_Monster& monster, const kv_EffectParam& blow, int excess) {
  const double percent = kv_ConstantTable::INST().m_nSkillOverKillMaxHPRate;
  return blow.pSkillInfo && percent > 0 && excess >= monster.Stats().Get(kv_EStatsBasic::MAXHP) * percent / 100;
}

void leaveRewardBox(const vs_Monster& monster, const vs_User& user) {
  vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage();
  const bool isNormal = monster.spawnGrade() == MonsterSpawnGradeType::Normal;
  if (stage && monster.spawnGrade() != MonsterSpawnGradeType::None && stage->takeRewardBox(isNormal))
    qdvs_NetworkHelper::BroadCastRewardBox(monster.ID(), user.ID(), monster.CurPos(), isNormal);
}

}  // namespace

vs_Drops::vs_Drops(vs_User& owner) : m_owner(owner), m_healingItem(healingItem()) {}

void vs_Drops::dropForHit(const vs_Monster& monster, const vs_ActorEntity& striker, const kv_EffectParam& blow) {
  drop(monster, blow, staged(striker, vs_Tuning::POINTS_OF_A_HIT), false);
}

void vs_Drops::dropForKill(const vs_Monster& monster, const vs_ActorEntity& striker, const kv_EffectParam& blow,
                           bool isHitToo, int excess) {
  // The bonus is a percentage: 100 leaves the points of a kill as they are, 150 adds half of them
  // again.
  double points = staged(striker, vs_Tuning::POINTS_OF_A_KILL * double(monster.Info()->m_nLP_Bonus) / 100);
  if (isHitToo && isOverKill(monster, blow, excess)) {
    const kv_ConstantTable& constants = kv_ConstantTable::INST();
    // The rate applies to the points before this line, and the constant comes on top: 40 points
    // with a rate of 50 and a constant of 5 become 65.
    points += points * constants.m_nSkillOverKillDPRate / 100 + constants.m_nSkillOverKillDPConst;
    qdvs_NetworkHelper::BroadCastSkillOverKillNotify(&monster, striker.ID(), blow.pSkillInfo->m_cidKey,
                                                     blow.GetActionKey());
  }
  // Added after the overkill, which therefore doesn't raise the share of the hit.
  if (isHitToo) points += staged(striker, vs_Tuning::POINTS_OF_A_HIT);
  // The test for null comes first because drop() reads the item's row without another one.
  drop(monster, blow, points, m_healingItem && platform::random() < vs_Tuning::HEALING_ITEM_CHANCE);
  leaveRewardBox(monster, m_owner);
}

void vs_Drops::drop(const vs_Monster& monster, const kv_EffectParam& blow, double points, bool withHealing) {
  // One place for each kind of spark and one for the healing item, the most that add() can fill in
  // one drop.
  std::array<CInstanceItemExData, SPARKS.size() + 1> items;
  std::size_t kinds = 0;
  const auto add = [&](int group, int count) {
    if (count <= 0) return;
    items[kinds++] = {.m_ItemGroupCID = group, .m_sLevel = 1, .m_nCount = count};
    m_lying[group] += count;
  };
  // The limit holds for the sum of kill, overkill and hit, and is applied before the number
  // becomes an int.
  int left = kv_ToInt(std::min<double>(points, vs_Tuning::MOST_POINTS_OF_A_DROP));
  for (const Spark& spark : SPARKS) {
    add(spark.group, left / spark.points);
    left %= spark.points;
  }
  if (withHealing) add(m_healingItem->m_cidKey, 1);
  if (kinds == 0) return;
  const int curve =
      blow.pSkillInfo ? int(blow.pSkillInfo->m_eInstanceItem_Drop_Parabola) : int(InstanceItemDropType::Scatter);
  qdvs_NetworkHelper::BroadCastInstanceItemEx(monster.ID(), m_owner.ID(), curve, {items.data(), kinds},
                                              blow.GetActionKey());
}

bool vs_Drops::collect(const CInstanceItemExData& items, int actionKey) {
  const int group = items.m_ItemGroupCID;
  // Refused before anything is subtracted, so a healing item still lies there once its owner is
  // alive again. Sparks can be collected by the dead too.
  if (pointsOf(group) == 0 && !m_owner.IsAlive()) return false;
  const auto lying = m_lying.find(group);
  if (lying == m_lying.end()) return false;
  // A request for 5 where 3 lie grants 3 and returns false. A negative request ends at the next
  // test, before it could add to what lies there.
  const int count = int(std::min<std::int64_t>({items.m_nCount, lying->second, MOST_AT_ONCE}));
  if (count <= 0) return false;
  lying->second -= count;

  const kv_InstanceItemEffectParam param(actionKey, group, count);
  if (const int points = pointsOf(group)) {
    vs_EffectActivator::RestoreLpEffect(m_owner, m_owner, 0, vs_Reason::PICK_UP, param, 0, points, 0, false, 1);
  } else {
    // The item can't be null here: a group without points gets into m_lying only through a drop
    // with healing, which needs the row.
    const int hp = vs_EffectActivator::CalcRestoreHP(m_healingItem->m_nHealing_Percent, 0,
                                                     m_owner.Stats().GetInt(kv_EStatsBasic::MAXHP));
    vs_EffectActivator::HealEffect(m_owner, m_owner, 0, vs_Reason::PICK_UP, param, 0, hp, 0, false, 1);
  }
  return count == items.m_nCount;
}
