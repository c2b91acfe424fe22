/*
 * Raises a fellow's class level by using up other fellows, Brem and items. reinforce collects the
 * materials, works out the cost and lets payAll take it, then draws the bonus, raises the fellow
 * and removes the materials. Refusals happen up to payAll, and nothing after it can fail.
 */
#include "rules/fellow_growth.h"

#include <set>

#include "base/lookup.h"
#include "protocol/messages/fellow_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

using Uids = kv_List<CFellowUIDData>;

CFellowData* findFellow(Account& account, std::uint32_t uid) {
  return kv_FirstWith(account.m_vecFellow, &CFellowData::m_FellowUID, uid);
}

// --- The materials ---

// Empty when one is not the player's, is named twice or is the fellow that grows.
std::vector<CFellowData> materialsOf(Account& account, const Uids& named, std::uint32_t target = 0) {
  std::vector<CFellowData> materials;
  // The target is in the set from the start, so naming it as a material fails just like naming a
  // fellow twice.
  std::set<std::uint32_t> seen{target};
  for (const auto& [uid] : named) {
    const CFellowData* const fellow = findFellow(account, uid);
    if (!fellow || !seen.insert(uid).second) return {};
    materials.push_back(*fellow);
  }
  return materials;
}

void useUp(Session& session, const Uids& materials) {
  for (const auto& [uid] : materials) {
    takeFellow(session, uid, true);
    // A partner that was used up is cleared, so that the account does not go on naming a fellow it
    // no longer has.
    if (session.account().m_unPartnerUID == uid) session.account().m_unPartnerUID = 0;
  }
}

// --- The cost ---

CItemSData* stackOf(Account& account, int cid) { return kv_FirstWith(account.m_vecStack, &CItemSData::m_cid, cid); }

int payAll(Session& session, const GrowthCost& cost) {
  Account& account = session.account();
  const auto held = [&](int cid) { return stackOf(account, cid) ? stackOf(account, cid)->m_nstack : 0; };
  if (const int code = checkPrice(account, UpdateStatusType::Brem, cost.brem)) return code;
  // Both checks stand before the first payment, so a code other than 0 means that neither Brem nor
  // items were taken.
  if (!cost.isPayable(cost.brem, held)) return NO_SUCH_ITEM;
  pay(session, UpdateStatusType::Brem, cost.brem);
  // Empty entries are skipped because stackOf gives null for a kind that is not held. The stack is
  // looked up anew for each entry.
  for (const auto& [cid, count] : cost.items)
    if (cid != 0 && count > 0) takeItem(session, stackOf(account, cid)->m_uid, count);
  return 0;
}

// --- The steps ---

// A big success wins a point of one of three stats.
int drawBonus(Session& session, double ratio) {
  const auto& dice = session.server().settings().dice;
  // The ratio is in percent. With a ratio of 30, dice of 0.25 give 25 and win; a second throw of
  // 0.7 gives int(2.1), so the result is 3, a point of DEF.
  if (dice() * 100 >= ratio) return 0;
  return 1 + std::min(int(dice() * 3), 2);
}

void reinforce(Session& session, const CPacket_FELLOW_CLASS_LEVEL_UP_REQ& request) {
  using Answer = CPacket_FELLOW_CLASS_LEVEL_UP_RES;
  Account& account = session.account();
  CFellowData* const fellow = findFellow(account, request.m_FellowUID);
  const auto materials = materialsOf(account, request.m_MaterialFellowUIDVec, request.m_FellowUID);
  const auto cost = fellow && isBelowClassLevelLimit(*fellow) ? reinforceCost(*fellow) : std::nullopt;
  if (!cost || materials.empty()) return session.send(Answer{NO_SUCH_FELLOW});
  if (const int code = payAll(session, *cost)) return session.send(Answer{code});

  const int bonus = drawBonus(session, reinforceSuccessRatio(materials));
  ++fellow->m_sClassLevel;
  if (bonus == 1) ++fellow->m_sBonusStatsHP;
  if (bonus == 2) ++fellow->m_sBonusStatsATK;
  if (bonus == 3) ++fellow->m_sBonusStatsDEF;
  // Filled before useUp, because removing fellows from the list may move the one that the pointer
  // refers to.
  const Answer answer{0,     request.m_FellowUID,           fellow->m_FellowCID, fellow->m_sClassLevel,
                      bonus, request.m_MaterialFellowUIDVec};
  useUp(session, request.m_MaterialFellowUIDVec);
  session.send(answer);
}

}  // namespace

void serveFellowGrowth(GameServer& server) { server.on(reinforce); }
