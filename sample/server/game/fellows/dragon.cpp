/*
 * Raises the player's dragon, by feeding it fellows and by lifting its tier once its level is at
 * the maximum. Both handlers work on a DragonGrowth copied from the account by dragonOf, so a
 * change counts only when become writes it back.
 */
#include "data/constants/const_vars.h"
#include "protocol/messages/dragon_messages.h"
#include "rules/dragon_growth.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/fellows/fellow_growth.h"
#include "server/game/refusals.h"

namespace {

DragonGrowth dragonOf(const Account& account) {
  const CUserData& user = account.m_User.m_UserBasicInfo;
  return DragonGrowth::of(user.m_sDragonTier, user.m_sDragonLv, user.m_nDragonExp);
}

// Stores the growth and builds the answer from the same values, so the client is told exactly what
// the account now holds.
CPacket_DRAGON_LEVEL_UP_RES become(Account& account, const DragonGrowth& dragon, bool isBig = false) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  user.m_sDragonTier = dragon.tier, user.m_sDragonLv = dragon.level, user.m_nDragonExp = dragon.exp;
  return {0, dragon.tier, dragon.level, dragon.exp, isBig};
}

void feed(Session& session, const CPacket_DRAGON_LEVEL_UP_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_DRAGON_LEVEL_UP_RES{code}); };
  const DragonGrowth dragon = dragonOf(session.account());
  const auto food = findMaterials(session.account(), request.m_MaterialFellowUIDVec);
  if (!food || !std::ranges::all_of(*food, isDragonFood)) return refuse(NO_SUCH_FELLOW);
  if (dragon.level >= dragonMaxLevel(dragon.tier)) return refuse(CANNOT_GROW);
  const int exp = CalculateExpectDragonEXP(*food);
  // What the screen's label says, which starts from the level's beginning.
  const int priced = CalculateDragonLevel(dragon.tier, dragonLevelTotal(dragon.level - 1) + std::int64_t(exp));
  // The last step that can refuse. A level for which feedingCost has no value costs 0.
  if (const int code = pay(session, UpdateStatusType::Brem, feedingCost(priced).value_or(0))) return refuse(code);

  // The big success goes into the answer only; the experience fed below is the same with or
  // without it.
  const bool isBig = isBigSuccess(session.server(), feedingSuccessRatio(*food));
  // The answer does not list the eaten fellows, so each is taken with its own notice. The food
  // holds copies, which stay readable while the account's list shrinks.
  for (const CFellowData& each : *food) takeFellow(session, each.m_FellowUID);
  session.send(become(session.account(), dragon.fedWith(exp), isBig));
}

// The answer about the level comes first: it opens the celebration.
void raiseTier(Session& session, const CPacket_DRAGON_TIER_UPGRADE_REQ&) {
  const auto refuse = [&](int code) { session.send(CPacket_DRAGON_TIER_UPGRADE_RES{code}); };
  DragonGrowth dragon = dragonOf(session.account());
  const auto cost = dragonTierUpCost(dragon.tier);
  // The level must have reached the maximum of the present tier. Raising the tier leaves level and
  // experience as they are.
  if (!cost || dragon.tier >= kv_ConstVars::DRAGONFARM_DRAGON_MAX_TIER || dragon.level < dragonMaxLevel(dragon.tier))
    return refuse(CANNOT_GROW);
  if (const int code = payCost(session, *cost)) return refuse(code);
  ++dragon.tier;
  session.send(become(session.account(), dragon));
  session.send(CPacket_DRAGON_TIER_UPGRADE_RES{0, dragon.tier});
}

}  // namespace

void serveDragon(GameServer& server) { server.on(feed, raiseTier); }
