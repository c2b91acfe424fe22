/*
 * Settles a won mission and sells its two extra lines of rewards. The reports of single runs and
 * of room fights meet in reward, which calls win the first time and then answers from what is
 * stored in the account's MissionRun. Through payOut, win draws the places of both extra lines
 * together with the first one, credits money, points and experience, and hands out the first line.
 * Later buyLine gives out what was drawn then, so the player buys what the answer has shown. The
 * history of cleared missions decides whether the reward for a full collection is due.
 */
#include "base/lists/lookup.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "player/buff_models.h"
#include "player/progress/mission_model.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "rules/stats/experience.h"
#include "server/game/belongings.h"
#include "server/game/draw.h"
#include "server/game/features.h"
#include "server/game/fellows/growth.h"
#include "server/game/people/players.h"
#include "server/game/refusals.h"
#include "server/game_server.h"

// What a won mission pays. The first line is the player's at once, the other two can be bought.

namespace {

constexpr std::size_t LINE = 4;  // drawn places of each line
// Places 0 to 3 are the first line, 4 to 6 the time attack, special and complete rewards, 7 to 10
// and 11 to 14 the bought lines; 15 in all.
enum : std::size_t { TIME_ATTACK = LINE, SPECIAL, COMPLETE, BOUGHT_LINES, ALL = BOUGHT_LINES + 2 * LINE };

const kv_MissionRewardExInfoType* rewardsOf(MissionCID cid) {
  const auto* const mission = kv_DataFactory::MissionEx().Get(cid);
  return mission ? kv_DataFactory::MissionRewardExInfo().Get(mission->m_cidMissionRewardCID) : nullptr;
}

// The buff's value counts in ten-thousandths: 2500 on an amount of 300 adds 75. The first buff of
// the type is the one that counts, and the product is taken in 64 bits before it is capped.
int bonus(const Account& account, int buffType, int amount) {
  const CBuffData* const buff = kv_FirstWith(account.m_vecBuff, &CBuffData::m_stype, buffType);
  return buff ? capped(std::int64_t(amount) * buff->m_nvalue / 10000) : 0;
}

// --- Rewards ---

CMissionRewardSlotData slotOf(const RunReward& reward) {
  return {reward.m_eCategory, kv_RewardId(reward.m_eCategory, reward.m_strKey), reward.m_nCount, reward.m_nHighlight};
}

// The places asked for must exist. Here that holds because win resizes the list to ALL before
// anything reads it.
kv_List<CMissionRewardSlotData> slotsOf(const MissionRun& run, std::size_t first, std::size_t count) {
  kv_List<CMissionRewardSlotData> slots;
  for (std::size_t place = first; place < first + count; ++place) slots.push_back(slotOf(run.m_vecReward[place]));
  return slots;
}

RunReward named(const kv_RewardSlotType& slot) {
  return {slot.m_eReward_Category, slot.m_RewardCID, slot.m_nReward_Value};
}

// The bought lines are drawn at the better rates.
RunReward draw(const kv_NormalRewardInfoType& rewards, int kv_NormalRewardType::*rate, double dice) {
  const kv_NormalRewardType* const reward = drawByShare(rewards.m_vecNormalReward, rate, dice);
  // Nothing drawn leaves an empty reward in the place, so the line keeps its length.
  if (!reward) return {};
  return {reward->m_eCategory, reward->m_RewardCID, reward->m_nRewardValue, reward->m_eRareHighlight};
}

// Grade n is within the n-th time; the third is the shortest.
int gradeOf(const kv_MissionExInfoType& mission, int seconds) {
  // With limits of 300, 200 and 100 seconds, 150 gives grade 2, 100 still gives grade 3 and 301
  // gives 0. The shortest limit is tried first, since a fast time is within the others too. A
  // mission without time attack has grade 0.
  const int limits[] = {mission.m_nTimeAtk_Duration01, mission.m_nTimeAtk_Duration02, mission.m_nTimeAtk_Duration03};
  if (mission.m_TimeAtkMission)
    for (int grade = 3; grade > 0; --grade)
      if (seconds <= limits[grade - 1]) return grade;
  return 0;
}

// Throws the dice twelve times, first for the first line and then for the bought ones. The
// COMPLETE place is left alone, because it depends on the collection, which is known only after
// this draw.
void drawRewards(MissionRun& run, const kv_MissionRewardExInfoType& rewards, const std::function<double()>& dice) {
  if (const auto* const normal = kv_DataFactory::NormalRewardInfo().Get(rewards.m_cidNormalRewardCID)) {
    for (std::size_t k = 0; k < LINE; ++k)
      run.m_vecReward.at(k) = draw(*normal, &kv_NormalRewardType::m_nNormalRate, dice());
    for (std::size_t k = BOUGHT_LINES; k < ALL; ++k)
      run.m_vecReward.at(k) = draw(*normal, &kv_NormalRewardType::m_nRareRate, dice());
  }
  // Grade 0 leaves the place empty; grades 1 to 3 take entries 0 to 2 of the list.
  if (const int grade = run.m_Pay.m_sTimeAttackRank)
    run.m_vecReward.at(TIME_ATTACK) = named(rewards.m_vecTimeAtkReward[std::size_t(grade - 1)]);
  run.m_vecReward.at(SPECIAL) = named(rewards.m_SpecialReward);
}

// True when these fill the collection.
bool collect(Account& account, std::span<const CMissionRewardSlotData> received) {
  // The mission is read from the account's run, so this must be called while that run is still the
  // current one.
  const MissionCID mission = account.m_Run.m_Mission;
  CMissionHistoryData* history = kv_FirstWith(account.m_vecClearedMission, &CMissionHistoryData::m_ncid, mission);
  if (!history) history = &account.m_vecClearedMission.emplace_back(CMissionHistoryData{mission});
  // Compared with the state afterwards, so that a collection already full does not earn its reward
  // again.
  const bool hadAll = kv_MissionModel::hasCollected(*history);
  kv_MissionModel::collect(*history, received);
  return !hadAll && kv_MissionModel::hasCollected(*history);
}

void give(Session& session, const kv_List<CMissionRewardSlotData>& rewards) {
  for (const auto& reward : rewards)
    giveReward(session, reward.m_sRewardCategoryType, reward.m_cidReward, reward.m_sValue);
}

// --- A won run ---

int friendPoints(const Account& account) {
  const std::string& helper = account.m_Run.m_strFriendName;
  const kv_ConstantTable& table = kv_ConstantTable::INST();
  if (helper.empty()) return 0;
  return isFriend(friendStatusOf(account, helper)) ? table.m_nFriend_Point_SingleMission
                                                   : table.m_nFrined_Point_GiveSingleMission;
}

CMissionRewardData payOf(const Account& account, const kv_MissionRewardExInfoType& rewards, int grade) {
  const int brem = rewards.m_nReward_Brem, exp = rewards.m_nReward_Exp, classExp = rewards.m_nReward_ClassExp;
  // The type is the number of whole hundreds, held within 0 to 4: 250 gives 2 and 900 gives 4.
  return {.m_sBremRewardType = std::clamp(brem / 100, 0, 4),
          .m_nBrem = brem,
          .m_nBonusBrem = bonus(account, kv_BuffModel::MONEY, brem),
          .m_nExp = exp,
          .m_nBonusExp = bonus(account, kv_BuffModel::EXPERIENCE, exp),
          .m_nClassExp = classExp,
          .m_nClassBonusExp = bonus(account, kv_BuffModel::EXPERIENCE, classExp),
          .m_sTimeAttackRank = grade,
          .m_sFriendPoint = friendPoints(account)};
}

// Sends the totals as they stand in the account, so it must run after the sums have been added.
// Looking at the base amount is enough to skip a line, since a bonus on 0 is 0 as well.
void tellTotals(Session& session, const CMissionRewardData& pay) {
  const Account& account = session.account();
  const auto& status = account.m_User.m_StatusInfo;
  const auto tell = [&](UpdateStatusType type, int paid, int total) {
    if (paid != 0) tellStatus(session, type, total);
  };
  tell(UpdateStatusType::Brem, pay.m_nBrem, status.m_nBrem);
  tell(UpdateStatusType::PCBaseExp, pay.m_nExp, account.m_User.m_UserBasicInfo.m_nExp);
  tell(UpdateStatusType::PCClassExp, pay.m_nClassExp, status.m_nClassExp);
  tell(UpdateStatusType::FriendPoint, pay.m_sFriendPoint, status.m_nFriendPoint);
}

void payOut(Session& session, const kv_MissionRewardExInfoType& rewards) {
  Account& account = session.account();
  MissionRun& run = account.m_Run;
  // The assignment replaces the whole pay, so the grade that win has stored is passed through. It
  // must be in place before drawRewards reads it.
  run.m_Pay = payOf(account, rewards, run.m_Pay.m_sTimeAttackRank);
  drawRewards(run, rewards, session.server().settings().dice);
  // Places 0 to 5 go into the collection first. The complete reward is filled in after that and is
  // then given below with the rest of the first seven places.
  if (collect(account, slotsOf(run, 0, COMPLETE))) run.m_vecReward.at(COMPLETE) = named(rewards.m_CompleteReward);

  auto& status = account.m_User.m_StatusInfo;
  status.m_nBrem = capped(std::int64_t(status.m_nBrem) + run.m_Pay.m_nBrem + run.m_Pay.m_nBonusBrem);
  status.m_nFriendPoint = capped(std::int64_t(status.m_nFriendPoint) + run.m_Pay.m_sFriendPoint);
  const std::int64_t exp = std::int64_t(run.m_Pay.m_nExp) + run.m_Pay.m_nBonusExp;
  const bool isNewLevel = growPlayer(account, exp);
  const bool isNewClassLevel = growClass(account, std::int64_t(run.m_Pay.m_nClassExp) + run.m_Pay.m_nClassBonusExp);
  const auto fellows = growFellows(account, exp);

  tellTotals(session, run.m_Pay);
  if (isNewLevel || isNewClassLevel) tellLevels(session);
  give(session, slotsOf(run, 0, BOUGHT_LINES));
  if (!fellows.empty()) session.send(CPacket_FELLOW_REWARD_NOTIFY{.m_FellowRewardDataVec = fellows});
}

void win(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ& report) {
  MissionRun& run = session.account().m_Run;
  // The dates count seconds, while the reported correction is subtracted as milliseconds: 95
  // seconds less 2500 make 92500, which is stored as 92 seconds. A negative result becomes 0.
  const std::int64_t ms =
      std::int64_t(session.server().settings().date() - run.m_nStartDate) * 1000 - report.m_nCorrectTimeSec;
  run.m_bWon = true;
  run.m_nClearTime = capped(std::max<std::int64_t>(ms, 0) / 1000);
  // Needed even for a mission without rewards, because the answer reads the places of all the
  // lines.
  run.m_vecReward.resize(ALL);
  run.m_Pay.m_sTimeAttackRank = gradeOf(*kv_DataFactory::MissionEx().Get(run.m_Mission), run.m_nClearTime);
  // Without a reward entry an empty collection still puts the mission into the history, so it
  // counts as cleared.
  if (const auto* const rewards = rewardsOf(run.m_Mission)) payOut(session, *rewards);
  else collect(session.account(), {});
  session.server().atMissionWon(session, report);
}

template <class Answer>
void reward(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ& report) {
  // The report must name the current run, and that run must have started. A start date of 0 means
  // that it has not.
  const MissionRun& run = session.account().m_Run;
  if (run.m_Mission == 0 || run.m_Mission != report.m_Mission || run.m_nStartDate == 0)
    return session.send(Answer{NO_OPEN_RUN});
  if (!run.m_bWon) win(session, report);  // else the answer was lost, and is given again
  session.send(Answer{.m_RewardInfo = run.m_Pay,
                      .m_RewardSlotInfoVec = slotsOf(run, 0, BOUGHT_LINES),
                      .m_ExtendRewardSlot1Vec = slotsOf(run, BOUGHT_LINES, LINE),
                      .m_ExtendRewardSlot2Vec = slotsOf(run, BOUGHT_LINES + LINE, LINE),
                      .m_nClearTimeSec = run.m_nClearTime});
}

void finishRun(Session& session, const CPacket_FINISH_MISSION_SINGLE_REQ& request) {
  reward<CPacket_FINISH_MISSION_SINGLE_RES>(session, request);
}

// A room's run pays only after its fight has been marked as won for the members. The request is
// then recast as a single one, so both kinds share the same settlement.
void finishTogether(Session& session, const CPacket_FINISH_MISSION_V3_REQ& request) {
  if (!session.account().m_Run.m_bWonTogether) return session.send(CPacket_FINISH_MISSION_V3_RES{NO_OPEN_RUN});
  reward<CPacket_FINISH_MISSION_V3_RES>(session, {.m_Mission = request.m_Mission,
                                                  .m_nCorrectTimeSec = request.m_sCorrectTimeSec,
                                                  .m_sTransDragonFever3Count = request.m_sTransDragonCount,
                                                  .m_MonsterListVec = request.m_MonsterListVec});
}

void buyLine(Session& session, const CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ& request) {
  Account& account = session.account();
  MissionRun& run = account.m_Run;
  const int group = request.m_sSlotGroup;
  const auto refuse = [&](int code) { session.send(CPacket_MISSION_REWARD_UNLOCK_SLOT_RES{code, group}); };
  // Lines are sold in order: group 1 first, then group 2. A repeated, skipped or third group is
  // refused before any payment.
  const auto* const rewards =
      run.m_bWon && group == run.m_nBoughtLines + 1 && group <= 2 ? rewardsOf(run.m_Mission) : nullptr;
  if (!rewards) return refuse(NO_SUCH_LINE);
  const auto& constants = kv_ConstantTable::INST();
  // A code other than 0 refuses the purchase while the run is still unchanged, so the player can
  // ask for the same line again.
  if (const int code = pay(session, UpdateStatusType::Cash,
                           group == 1 ? constants.m_nRewardUnlockExtendSlot1 : constants.m_nRewardUnlockExtendSlot2))
    return refuse(code);
  run.m_nBoughtLines = group;
  const auto line = slotsOf(run, BOUGHT_LINES + std::size_t(group - 1) * LINE, LINE);
  give(session, line);
  CPacket_MISSION_REWARD_UNLOCK_SLOT_RES answer{.m_sSlotGroup = group};
  // A bought line may be what fills the collection. The complete reward then travels in this
  // answer; otherwise the list is empty and nothing more is given.
  if (collect(account, line)) answer.m_CompleteGoodsVec = {slotOf(named(rewards->m_CompleteReward))};
  give(session, answer.m_CompleteGoodsVec);
  session.send(answer);
}

}  // namespace

void serveMissionRewards(GameServer& server) { server.on(finishRun, finishTogether, buyLine); }
