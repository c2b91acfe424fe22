/*
 * Lets fellows grow by reinforcing, combining and breaking through, and grinds them into points.
 * Each handler first finds the fellows it needs, then checks limits and takes the price, and
 * changes a fellow only after that, so a refusal leaves everything as it was. findMaterials and
 * payCost are shared with other features. Materials are copies of the fellows, so their values and
 * uids can still be used while the account's own list changes.
 */
#include "server/game/fellows/fellow_growth.h"

#include <set>

#include "base/lists/lookup.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "protocol/messages/fellow_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/fellows/fellows.h"
#include "server/game/refusals.h"

namespace {

// Passes true because the answers of reinforcing and combining list the materials, so no notice
// goes out for each.
void takeAll(Session& session, const Materials& materials) {
  for (const CFellowData& each : materials) takeFellow(session, each.m_FellowUID, true);
}

// --- Reinforcing ---

int winBonus(GameServer& server, const Materials& materials) {
  if (!isBigSuccess(server, reinforceSuccessRatio(materials))) return FellowBonusStatsType::None;
  // Adds 0, 1 or 2 to HP, so the values of the three stats have to follow one another. Dice of 0.5
  // give int(1.5), the stat after HP.
  return FellowBonusStatsType::HP + std::min(int(server.settings().dice() * 3), 2);
}

void reinforce(Session& session, const CPacket_FELLOW_CLASS_LEVEL_UP_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_FELLOW_CLASS_LEVEL_UP_RES{code, request.m_FellowUID}); };
  CFellowData* fellow = findFellow(session.account(), request.m_FellowUID);
  const auto materials = findMaterials(session.account(), request.m_MaterialFellowUIDVec, request.m_FellowUID);
  // The cost depends on the fellow's state before the step, so it is worked out before the level
  // rises.
  const auto cost = fellow ? reinforceCost(*fellow) : std::nullopt;
  if (!cost || !materials) return refuse(NO_SUCH_FELLOW);
  if (!isBelowClassLevelLimit(*fellow)) return refuse(CANNOT_GROW);
  if (const int code = payCost(session, *cost)) return refuse(code);

  const int bonus = winBonus(session.server(), *materials);
  ++fellow->m_sClassLevel;
  if (bonus == FellowBonusStatsType::HP) ++fellow->m_sBonusStatsHP;
  if (bonus == FellowBonusStatsType::ATK) ++fellow->m_sBonusStatsATK;
  if (bonus == FellowBonusStatsType::DEF) ++fellow->m_sBonusStatsDEF;
  // Filled before takeAll, since taking fellows out of the list may move the one that the pointer
  // refers to. It is sent after them.
  const CPacket_FELLOW_CLASS_LEVEL_UP_RES answer{
      0, fellow->m_FellowUID, fellow->m_FellowCID, fellow->m_sClassLevel, bonus, request.m_MaterialFellowUIDVec};
  takeAll(session, *materials);
  session.send(answer);
}

// --- Combining ---

void combine(Session& session, const CPacket_FELLOW_BASE_LEVEL_UP_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_FELLOW_BASE_LEVEL_UP_RES{code, request.m_FellowUID}); };
  CFellowData* fellow = findFellow(session.account(), request.m_FellowUID);
  const auto materials = findMaterials(session.account(), request.m_MaterialFellowUIDVec, request.m_FellowUID);
  if (!fellow || !materials) return refuse(NO_SUCH_FELLOW);
  // The price follows the level expected without a big success, as the dice are thrown only after
  // paying. Luck costs nothing extra.
  const auto price = combineCost(CalculateExpectBaseLevel(*fellow, *materials));
  if (!price || !isBelowBaseLevelLimit(*fellow)) return refuse(CANNOT_GROW);
  if (const int code = pay(session, UpdateStatusType::Brem, *price)) return refuse(code);

  const bool isBig = isBigSuccess(session.server(), combineSuccessRatio(*materials));
  const int exp = CalculateExpectEXP(*fellow, *materials, isBig);
  // exp is the new total and not a gain: it replaces m_unExp. The level is worked out first, while
  // the fellow still has its old values.
  fellow->m_sLevel = CalculateBaseLevel(*fellow, exp);
  fellow->m_unExp = std::uint32_t(exp);
  const CPacket_FELLOW_BASE_LEVEL_UP_RES answer{
      0, fellow->m_FellowUID, fellow->m_FellowCID, isBig, fellow->m_sLevel, exp, request.m_MaterialFellowUIDVec};
  takeAll(session, *materials);
  session.send(answer);
}

// --- Breaking through ---

void breakThrough(Session& session, const CPacket_FELLOW_CLASS_UPGRADE_REQ& request) {
  Account& account = session.account();
  const auto refuse = [&](int code) { session.send(CPacket_FELLOW_CLASS_UPGRADE_RES{code, request.m_FellowUID}); };
  CFellowData* const fellow = findFellow(account, request.m_FellowUID);
  if (!fellow) return refuse(NO_SUCH_FELLOW);
  const int done = GetFellowCurPromotion(fellow);
  // Null after the last promotion or when there is no such step, and both count as unable to grow.
  const auto* const step = isBelowLastPromotion(*fellow) ? breakthroughStep(*fellow, done) : nullptr;
  if (!step || fellow->m_sLevel < step->m_nClassUpgrade_Require_BaseLv ||
      fellow->m_sClassLevel < step->m_nClassUpgrade_Require_ClassLv)
    return refuse(CANNOT_GROW);
  if (const int code = payCost(session, breakthroughCost(*step))) return refuse(code);

  // With 1 promotion done, this builds the fellow as it is after 2. The new data replaces the old
  // in the same place of the list, and the uid is carried over so that whatever names the fellow
  // by it still finds it.
  CFellowData next = GetFellowNewAfter(*fellow, done + 1);
  next.m_FellowUID = fellow->m_FellowUID;
  *fellow = next;
  session.send(CPacket_FELLOW_CLASS_UPGRADE_RES{0, next.m_FellowUID, next.m_FellowCID, next.m_ClassCID,
                                                next.m_sClassLevel, next.m_sLevel, next.m_unExp});
}

// --- Grinding ---

void grind(Session& session, const CPacket_FELLOW_GRIND_REQ& request) {
  const auto fellows = findMaterials(session.account(), request.m_FellowUIDVec);
  if (!fellows) return session.send(CPacket_FELLOW_GRIND_RES{NO_SUCH_FELLOW});
  // A reference into the account, so the assignment below already stores the new balance.
  int& points = session.account().m_User.m_StatusInfo.m_nFellowPoint;
  const int before = points;
  // The maximum with the old balance makes sure that grinding never lowers the points.
  points = std::max(points, grindPoints(*fellows).balanceAfter(points));
  for (const CFellowData& each : *fellows) takeFellow(session, each.m_FellowUID);
  tellStatus(session, UpdateStatusType::FellowPoint, points);
  // Tells the gain and not the balance, which tellStatus has sent: from 100 to 130 points the
  // answer says 30.
  session.send(CPacket_FELLOW_GRIND_RES{0, points - before});
}

}  // namespace

// All or nothing: a uid that is not the player's, is named twice or equals the target gives
// nullopt, and so does an empty list. With target 7 and the uids 5 and 7, 5 is found, but 7 is
// already in the set and the whole request fails. Callers can therefore rely on at least one
// material.
std::optional<Materials> findMaterials(Account& account, const kv_List<CFellowUIDData>& uids, std::uint32_t target) {
  std::set<std::uint32_t> seen{target};
  Materials found;
  for (const auto& [uid] : uids) {
    const CFellowData* const fellow = findFellow(account, uid);
    if (!fellow || !seen.insert(uid).second) return std::nullopt;
    found.push_back(*fellow);
  }
  return found.empty() ? std::nullopt : std::optional(found);
}

// Takes Brem and items together or not at all: both are checked before the first payment, and a
// code other than 0 means that nothing was taken.
int payCost(Session& session, const GrowthCost& cost) {
  const auto heldHere = [&](int cid) { return held(session.account(), cid); };
  if (const int code = checkPrice(session.account(), UpdateStatusType::Brem, cost.brem)) return code;
  if (!cost.isPayable(cost.brem, heldHere)) return NO_SUCH_ITEM;
  pay(session, UpdateStatusType::Brem, cost.brem);
  // takeItem wants the uid of a stack, so each kind is looked up here. Entries without a kind or a
  // count are skipped, because there may be no stack to point to.
  for (const auto& [cid, count] : cost.items)
    if (cid != 0 && count > 0)
      takeItem(session, kv_FirstWith(session.account().m_vecStack, &CItemSData::m_cid, ItemCID(cid))->m_uid, count);
  return 0;
}

// The more the materials are worth, the likelier: where the screens expect it, three times out of four.
bool isBigSuccess(GameServer& server, double ratio) {
  // The ratio at which success is certain, as the dice stay below 1. A ratio of 24.75 wins three
  // times out of four, and one of 11 wins with dice of 0.3 (9.9) but not with 0.4 (13.2).
  constexpr double SURE = 33;
  return server.settings().dice() * SURE < ratio;
}

void serveFellowGrowth(GameServer& server) { server.on(reinforce, combine, breakThrough, grind); }
