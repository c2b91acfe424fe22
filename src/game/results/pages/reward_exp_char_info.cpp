/*
 * Replays a character's gain of experience for the display. Init takes the uid and a snapshot of
 * the stats, begin sets level and bars back to where they stood before the reward, share adds
 * experience and turns it into levels, and compareStats measures what the levels gained since
 * begin are worth. begin has to come before the other two, because it clears all progress and
 * records the old levels. The player's start comes from stored old values or the status model, a
 * fellow's from stored values, the tables and the snapshot.
 */
#include "game/results/pages/reward_exp_char_info.h"

#include <algorithm>

#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/experience.h"
#include "rules/stats/old_values.h"
#include "rules/stats/total_stats.h"
#include "world/entities/fsm_entity.h"

namespace {

using namespace qd_CharStatsHelper;

constexpr int MAX_LEVELS_AT_ONCE = 199;

// Here -1 means that nothing was stored, so an old value of 0 is taken as real.
int storedOr(int stored, int now) { return stored == -1 ? now : stored; }

// Turns experience into levels. True if there was enough for one.
template <class SpanOf>
bool climb(int& level, int highest, std::int64_t& exp, std::int64_t& span, SpanOf spanOf) {
  const int before = level;
  // With level 3, 250 experience, a span of 100 and a next span of 120, the first turn leaves
  // level 4 with 150 and the second level 5 with 30. A span of 0 or less ends the loop, and so
  // does the highest level, where the surplus stays in exp.
  while (span > 0 && exp >= span && level < highest && level - before < MAX_LEVELS_AT_ONCE) {
    exp -= span;
    span = spanOf(++level);
  }
  return level != before;
}

// Between the whole numbers that the fellow's page shows before and after.
int rise(const std::optional<kv_StatDictionary>& before, const std::optional<kv_StatDictionary>& after, StatKey key) {
  // Each side is cut to a whole number before the subtraction, so 10.9 to 12.1 gives 2, not 1. A
  // missing side counts as 0.
  return int(after ? (*after)[key] : 0) - int(before ? (*before)[key] : 0);
}

}  // namespace

void RewardExpCharInfo::Init() {
  Clear();
  uidChar = 0;
  ExpStat = {};
  if (!etiRenderer) return;
  etiRenderer->SetTargetEntity(false, nullptr);
  etiRenderer->SetUpdateState(kv_UIEntityRenderer::E_STATE_STOP);
}

void RewardExpCharInfo::Init(std::uint32_t uid, kv_Ref<IUIEntity> model) {
  Init();
  uidChar = uid;
  ExpStat = GetExpStat(uid);
  // Unlike the plain Init, this one needs etiRenderer to be set.
  etiRenderer->SetTargetEntity(true, std::move(model));
}

bool RewardExpCharInfo::isPlayer() const { return uidChar == kv_UserDB::UserStatusModel().UID(); }

void RewardExpCharInfo::begin() {
  Clear();
  if (uidChar == 0 || ExpStat.size() == 0) return;
  // Starting values from the snapshot. beginPlayer replaces all three, while beginFellow keeps
  // those for which it finds nothing better.
  nLevelCur = int(ExpStat[E_STAT_TYPE_LEVEL]);
  nExpCur = std::int64_t(ExpStat[E_STAT_TYPE_EXP]), nExpMax = std::int64_t(ExpStat[E_STAT_TYPE_EXP_MAX]);
  if (isPlayer()) beginPlayer();
  else beginFellow();
  // Taken after the old values are in place, since compareStats uses these levels as its "before".
  nLevelOld = nLevelCur, nClassLvOld = nClassLvCur;
  completeHighestLevel();
}

void RewardExpCharInfo::beginPlayer() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  nLevelMax = GetPCMaxLv(), nClassLvMax = GetPCMaxClassLv();

  nLevelCur = storedOr(OldLevel, player.Level());
  // The totals run on over all levels, and the bar needs the part within this one. If level 1 ends
  // at 100 and level 2 at 250, a level 2 player with 180 in total shows 80 of 150.
  const std::int64_t start = playerTotal(nLevelCur - 1);
  nExpCur = storedOr(OldExp, player.Exp()) - start, nExpMax = playerTotal(nLevelCur) - start;

  const int classLevel = storedOr(OldClassLevel, player.ClassLevel());
  const std::int64_t classStart = classTotal(classLevel - 1);
  // Only the level that is shown is raised to 1; the totals around it use the level as it was
  // read.
  nClassLvCur = std::max(classLevel, 1);
  nClassExpCur = storedOr(OldClassExp, player.ClassExp()) - classStart;
  nClassExpMax = classTotal(classLevel) - classStart;
}

// Of one that has left meanwhile there is only the snapshot.
void RewardExpCharInfo::beginFellow() {
  const CFellowData* const fellow = kv_UserDB::FellowModel().GetFellowData(uidChar);
  const auto* const row = fellowRow(fellow);
  if (!row) return;
  nLevelMax = GetFellowMaxLv(uidChar), nClassLvMax = GetFellowMaxClassLv(uidChar);
  nClassLvCur = std::max(fellow->m_sClassLevel, 1);

  const int oldLevel = GetFellowOldLevel(uidChar), oldExp = GetFellowOldExp(uidChar);
  if (oldLevel > 0) nLevelCur = oldLevel;
  const std::int64_t start = fellowTotal(*row, nLevelCur - 1);
  nExpMax = fellowTotal(*row, nLevelCur) - start;
  // With an old level, 0 is the experience of a fresh fellow. Without one it means that nothing was stored.
  if (oldExp > 0 || (oldExp == 0 && oldLevel > 0)) nExpCur = oldExp - start;
}

RewardExpCharInfo::Rise RewardExpCharInfo::share(std::int64_t exp, std::int64_t classExp) {
  nExpCur += exp, nClassExpCur += classExp;
  // The class climb runs first and its result is then narrowed: reaching the highest class level
  // moves nClassLvCur but is not reported as a rise. With a highest level of 10, going from 8 to 9
  // is reported and going from 9 to 10 is not.
  const Rise rise{climb(nLevelCur, nLevelMax, nExpCur, nExpMax, [&](int level) { return GetExpMax(uidChar, level); }),
                  climb(nClassLvCur, nClassLvMax, nClassExpCur, nClassExpMax,
                        [&](int level) { return GetClassExpMax(uidChar, level); }) &&
                      nClassLvCur != nClassLvMax};
  completeHighestLevel();
  return rise;
}

// There is nothing more to gain, and every other screen shows a full bar.
void RewardExpCharInfo::completeHighestLevel() {
  // Any surplus from share is dropped here. The floor of 1 keeps the bar full, at 1 of 1, even
  // where the span is 0. A highest level of 0 means that none is known, and nothing changes.
  if (nLevelMax > 0 && nLevelCur >= nLevelMax) nExpCur = nExpMax = std::max<std::int64_t>(nExpMax, 1);
}

void RewardExpCharInfo::compareStats() {
  std::optional<kv_StatDictionary> before, after;
  if (isPlayer()) {
    const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
    // The same equipment goes into both sides, so the difference comes from the levels alone.
    const kv_EquipItemList worn = kv_UserDB::EquipModel().GetEquipItemList(uidChar);
    const auto statsAt = [&](int level, int classLevel) {
      return GetPlayerStat(player.CID(), level, player.ClassCID(), classLevel, player.Gender(), worn);
    };
    before = statsAt(nLevelOld, nClassLvOld), after = statsAt(nLevelCur, nClassLvCur);
  } else if (const CFellowData* const fellow = kv_UserDB::FellowModel().GetFellowData(uidChar)) {
    const auto statsAt = [&](int level, int classLevel) {
      return GetFellowStat(fellow->m_FellowCID, level, fellow->m_ClassCID, classLevel);
    };
    before = statsAt(nLevelOld, nClassLvOld), after = statsAt(nLevelCur, nClassLvCur);
  }
  // For a fellow that is gone both sides are empty, and all three rises are 0.
  nHpUp = rise(before, after, E_STAT_TYPE_HP_TOTAL);
  nAtkUp = rise(before, after, E_STAT_TYPE_ATK_TOTAL);
  nDefUp = rise(before, after, E_STAT_TYPE_DEF_TOTAL);
}
