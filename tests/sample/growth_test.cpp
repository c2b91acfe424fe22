/*
 * Tests how fellows and the dragon grow: reinforcing, combining, breaking through, grinding,
 * feeding and raising the tier. Most of these use up other fellows, named by uid, along with money
 * or items, so the tests check the answer, the messages sent and what is left in bob's account.
 * The fixture controls the random source and starts with a value at which no bonus is drawn.
 * Refused requests are checked by comparing the text of the whole world before and after.
 */
#include "data/enums/character_types.h"
#include "platform/clock.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"

namespace {

constexpr std::uint32_t BRAM = 0x10000001, ODILE = 0x10000002, TAMSIN = 0x10000003, SECOND_BRAM = 0x10000004;

kv_List<CFellowUIDData> uids(std::initializer_list<std::uint32_t> fellows) {
  kv_List<CFellowUIDData> list;
  for (const std::uint32_t uid : fellows) list.push_back({uid});
  return list;
}

struct ServedGrowth : testing::Test {
  // With a draw of 1 no bonus comes, and with 0 it does. The messages of the login are cleared
  // away, so that sent() begins with the test's own request.
  ServedGrowth() { dice(1), server.log(); }
  ~ServedGrowth() override { platform::setRandom(nullptr); }

  static void dice(double value) {
    // The lambda can read next without a capture because it is static; a later call of dice
    // replaces the value.
    next = value, platform::setRandom([] { return next; });
  }
  static inline double next;
  Account& account() { return server.account("bob"); }
  auto& status() { return account().m_User.m_StatusInfo; }
  auto& user() { return account().m_User.m_UserBasicInfo; }
  CFellowData& fellow(std::uint32_t uid) {
    // The uid must be in the list, for the result is dereferenced without a check. Do not ask for
    // a fellow that has been used up.
    return *std::ranges::find(account().m_vecFellow, uid, &CFellowData::m_FellowUID);
  }
  int held(const char* item) {
    // Looks at the first stack of that item and does not add up several.
    const auto stack = std::ranges::find(account().m_vecStack, itemNamed(item), &CItemSData::m_cid);
    return stack == account().m_vecStack.end() ? 0 : stack->m_nstack;
  }
  // The stack's number is fixed, so a second call in one test would put two stacks with the same
  // number into the account.
  void give(const char* item, int count) { account().m_vecStack.push_back({itemNamed(item), 77, count}); }
  std::string world() { return worldText(server->world()); }
  // Waits for the server to finish first, so that messages still under way are in the log.
  std::string sent() { return server.settle(), server.log(); }

  template <class Answer>
  Answer ask(kv_MessageView request) {
    return bob.ask<Answer>(request);
  }
  auto reinforce(std::initializer_list<std::uint32_t> materials, std::uint32_t uid = BRAM) {
    return ask<CPacket_FELLOW_CLASS_LEVEL_UP_RES>(CPacket_FELLOW_CLASS_LEVEL_UP_REQ{uid, 0, uids(materials)});
  }
  auto combine(std::initializer_list<std::uint32_t> materials) {
    return ask<CPacket_FELLOW_BASE_LEVEL_UP_RES>(CPacket_FELLOW_BASE_LEVEL_UP_REQ{BRAM, 0, uids(materials)});
  }
  auto breakThrough() { return ask<CPacket_FELLOW_CLASS_UPGRADE_RES>(CPacket_FELLOW_CLASS_UPGRADE_REQ{BRAM}); }
  auto grind(std::initializer_list<std::uint32_t> fellows) {
    return ask<CPacket_FELLOW_GRIND_RES>(CPacket_FELLOW_GRIND_REQ{uids(fellows)});
  }
  auto feed(std::initializer_list<std::uint32_t> fellows) {
    return ask<CPacket_DRAGON_LEVEL_UP_RES>(CPacket_DRAGON_LEVEL_UP_REQ{uids(fellows)});
  }
  auto raiseTier() { return ask<CPacket_DRAGON_TIER_UPGRADE_RES>(CPacket_DRAGON_TIER_UPGRADE_REQ{}); }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedGrowth, MaterialsThatAreNotTheirsOrNamedTwiceChangeNothing) {
  const std::string before = world();
  // No material at all, an unknown uid, the same one twice, and the fellow that is to grow among
  // its own materials.
  for (const auto& materials : {std::initializer_list<std::uint32_t>{}, {999}, {ODILE, ODILE}, {ODILE, BRAM}}) {
    EXPECT_EQ(reinforce(materials).m_sErrorCode, NO_SUCH_FELLOW);
    EXPECT_EQ(combine(materials).m_sErrorCode, NO_SUCH_FELLOW);
  }
  EXPECT_EQ(reinforce({ODILE}, 999).m_sErrorCode, NO_SUCH_FELLOW);
  EXPECT_EQ(grind({TAMSIN, TAMSIN}).m_sErrorCode, NO_SUCH_FELLOW);
  EXPECT_EQ(feed({TAMSIN}).m_sErrorCode, NO_SUCH_FELLOW);  // not grown up
  EXPECT_EQ(breakThrough().m_sErrorCode, CANNOT_GROW);
  EXPECT_EQ(raiseTier().m_sErrorCode, CANNOT_GROW);
  // One comparison covers the refusals above, since a change by one of them would still show here.
  EXPECT_EQ(world(), before);

  // One short of the price of 100, which the next test shows as 5000 going down to 4900.
  status().m_nBrem = 99;
  // Taken again because the test has just changed the money itself.
  const std::string poor = world();
  EXPECT_EQ(reinforce({ODILE}).m_sErrorCode, TOO_LITTLE_BREM);
  EXPECT_EQ(world(), poor);
}

TEST_F(ServedGrowth, ReinforcingUsesUpAPartyMemberAndThePartner) {
  account().m_unPartnerUID = ODILE;
  EXPECT_EQ(reinforce({ODILE}).m_sBonusStats, 0);
  EXPECT_EQ(sent(), "FELLOW_CLASS_LEVEL_UP_REQ UPDATE_STATUS FELLOW_CLASS_LEVEL_UP_RES ");
  EXPECT_EQ(status().m_nBrem, 4900);
  // ODILE was in the party and the partner too; using her up must clear both places, or they would
  // refer to a fellow that is gone.
  EXPECT_EQ(account().m_vecFormation.size(), 1u);
  EXPECT_EQ(account().m_unPartnerUID, 0u);
  dice(0);
  EXPECT_EQ(reinforce({TAMSIN}).m_sBonusStats, FellowBonusStatsType::HP);
  // Two reinforcements, one class level each, have brought BRAM from 1 to 3.
  EXPECT_EQ(fellow(BRAM).m_sClassLevel, 3);
  EXPECT_EQ(fellow(BRAM).m_sBonusStatsHP, 2);
}

TEST_F(ServedGrowth, CombiningAddsExperienceAndTheLevelFollows) {
  const int before = int(fellow(BRAM).m_unExp);
  const auto answer = combine({ODILE, SECOND_BRAM});
  EXPECT_FALSE(answer.m_bbBonusExp);
  // The two materials give 325 and 150, so 475 is added, with no bonus at this draw.
  EXPECT_EQ(answer.m_nBaseExp, before + (200 + 125) + (100 + 50));
  EXPECT_EQ(fellow(BRAM).m_sLevel, answer.m_nBaseLevel);
  // Five fellows less the two materials.
  EXPECT_EQ(account().m_vecFellow.size(), 3u);
}

TEST_F(ServedGrowth, ABreakthroughMakesANewFellowOfTheSameUid) {
  fellow(BRAM).m_sLevel = 15, fellow(BRAM).m_sClassLevel = 3;
  EXPECT_EQ(breakThrough().m_sErrorCode, NO_SUCH_ITEM);
  // The refusal for the missing item comes without taking the money.
  EXPECT_EQ(status().m_nBrem, 5000);
  account().m_vecStack.clear(), give("millstone_grit", 11);
  EXPECT_EQ(breakThrough().m_NewFellowCID, FellowCID::names().value("bram_foreman"));
  // Eleven were given and one is left, so the breakthrough takes ten.
  EXPECT_EQ(held("millstone_grit"), 1);
  // Found under the old uid: the fellow has a new kind and begins again at level 1, while the
  // origin still names the first kind.
  EXPECT_EQ(fellow(BRAM).m_sLevel, 1);
  EXPECT_EQ(fellow(BRAM).m_FellowOriginCID, FellowCID::names().value("bram"));
}

TEST_F(ServedGrowth, GrindingPaysUpToTheLimit) {
  EXPECT_EQ(grind({BRAM}).m_nAddedFellowPoint, 11);
  EXPECT_EQ(sent(), "FELLOW_GRIND_REQ DEL_FELLOW_RES UPDATE_STATUS FELLOW_GRIND_RES ");
  EXPECT_EQ(status().m_nFellowPoint, 71);
}

TEST_F(ServedGrowth, ADragonEatsItsWayToTheNextTier) {
  // Just short of level 20, so that one fellow is enough to reach it.
  user().m_sDragonLv = 19, user().m_nDragonExp = 7130;
  // A fellow must be grown up to be eaten; one that is not is refused like an unknown uid, as
  // ODILE is below.
  fellow(BRAM).m_sLevel = 20;
  EXPECT_EQ(feed({BRAM}).m_sLevel, 20);
  EXPECT_EQ(sent(), "DRAGON_LEVEL_UP_REQ UPDATE_STATUS DEL_FELLOW_RES DRAGON_LEVEL_UP_RES ");
  EXPECT_EQ(feed({ODILE}).m_sErrorCode, NO_SUCH_FELLOW);

  status().m_nBrem = 10000;
  EXPECT_EQ(raiseTier().m_sErrorCode, NO_SUCH_ITEM);
  give("dragon_scale", 5);
  // Drops the messages of the refused attempts, which would otherwise stand before those of the
  // successful one.
  server.log();
  EXPECT_EQ(raiseTier().m_sTier, 2);
  EXPECT_EQ(sent(),
            "DRAGON_TIER_UPGRADE_REQ UPDATE_STATUS UPDATE_ITEM_S_NOTIFY DRAGON_LEVEL_UP_RES DRAGON_TIER_UPGRADE_RES ");
  EXPECT_EQ(user().m_sDragonTier, 2);
  EXPECT_EQ(held("dragon_scale"), 0);
}

TEST(Trainer, HasAllThatItTakesToGrow) {
  // Uses no fixture: the trainer account must have what growing needs from the start, without
  // gifts or a fixed draw.
  SampleServer server;
  Peer player(server, "linden", "trainer");
  for (const std::uint32_t fellow : {0x10000011, 0x10000012})
    EXPECT_EQ(player.ask<CPacket_FELLOW_CLASS_UPGRADE_RES>(CPacket_FELLOW_CLASS_UPGRADE_REQ{fellow}).m_sErrorCode, 0);
  // The feeding has to come first, because it brings the dragon to level 20 before its tier is
  // raised.
  const CPacket_DRAGON_LEVEL_UP_REQ feeding{uids({0x10000015, 0x10000016})};
  EXPECT_EQ(player.ask<CPacket_DRAGON_LEVEL_UP_RES>(feeding).m_sLevel, 20);
  EXPECT_EQ(player.ask<CPacket_DRAGON_TIER_UPGRADE_RES>(CPacket_DRAGON_TIER_UPGRADE_REQ{}).m_sTier, 2);
}

}  // namespace
