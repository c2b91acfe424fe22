/*
 * Plays one logged-in player who arranges his party, extends the storage for fellows, chooses a
 * partner and changes class, each by packets. The small helpers of the fixture send a request and
 * return its error code, so a test reads as a row of calls with their expected answers. State is
 * then checked in the account itself, in the world written as text, or after a restart of the
 * server.
 */
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "server/game/belongings.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

constexpr std::uint32_t BRAM = 0x10000001, ODILE = 0x10000002, TAMSIN = 0x10000003;

struct ServedParty : testing::Test {
  // Asks the server at each call instead of keeping a reference.
  Account& account() { return server.account("bob"); }
  auto& status() { return account().m_User.m_StatusInfo; }
  std::string world() { return worldText(server->world()); }

  int join(std::uint32_t uid, int slot) {
    return bob.ask<CPacket_ADD_FELLOW_FORMATION_RES>(CPacket_ADD_FELLOW_FORMATION_REQ{uid, 1, slot}).m_sErrorCode;
  }
  int leave(std::uint32_t uid, int slot) {
    return bob.ask<CPacket_REMOVE_FELLOW_FORMATION_RES>(CPacket_REMOVE_FELLOW_FORMATION_REQ{uid, 1, slot}).m_sErrorCode;
  }
  int exchange(std::uint32_t one, std::uint32_t other) {
    return bob.ask<CPacket_REPLACE_FELLOW_FORMATION_RES>(CPacket_REPLACE_FELLOW_FORMATION_REQ{one, other, 1})
        .m_sErrorCode;
  }
  int extend() { return bob.ask<CPacket_UPGRADE_FELLOW_SLOT_RES>(CPacket_UPGRADE_FELLOW_SLOT_REQ{}).m_sErrorCode; }
  int choose(int command, std::uint32_t uid) {
    return bob.ask<CPacket_SELECT_PARTNER_RES>(CPacket_SELECT_PARTNER_REQ{command, uid}).m_sErrorCode;
  }
  auto partner() { return bob.ask<CPacket_SWITCH_PARTNER_INFO_RES>(CPacket_SWITCH_PARTNER_INFO_REQ{}).m_PartnerData; }
  // The leading colons reach the free function; without them the name would mean this member,
  // which takes other arguments.
  int held(const char* weapon) { return ::held(account(), ItemCID::names().value(weapon)); }
  CPacket_PC_CLASS_CHANGE_RES become(const char* name) {
    return bob.ask<CPacket_PC_CLASS_CHANGE_RES>(CPacket_PC_CLASS_CHANGE_REQ{ClassCID::names().value(name)});
  }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedParty, APlaceIsForOneFellowAndAFellowHasOnePlace) {
  // Compared after the refusals, to show that none of them moved a fellow.
  const std::string before = world();
  // Tamsin is refused because Bram stands in place 1, and Bram because he would then stand in two
  // places. Places 0 and 4 get the same answer as a taken one.
  for (const auto& [uid, slot, code] : {std::tuple{TAMSIN, 1, PARTY_PLACE_TAKEN},
                                        {BRAM, 3, PARTY_PLACE_TAKEN},
                                        {TAMSIN, 0, PARTY_PLACE_TAKEN},
                                        {TAMSIN, 4, PARTY_PLACE_TAKEN},
                                        {999u, 3, NO_SUCH_FELLOW}})
    EXPECT_EQ(join(uid, slot), code) << uid << ' ' << slot;
  EXPECT_EQ(leave(TAMSIN, 3), NO_SUCH_FELLOW);
  EXPECT_EQ(leave(BRAM, 2), NO_SUCH_FELLOW);
  // Both must be in the party, and Tamsin is not yet. The same request is accepted below, once she
  // has joined.
  EXPECT_EQ(exchange(TAMSIN, ODILE), NO_SUCH_FELLOW);
  EXPECT_EQ(world(), before);

  EXPECT_EQ(leave(BRAM, 1), 0);
  EXPECT_EQ(join(TAMSIN, 1), 0);
  EXPECT_EQ(exchange(TAMSIN, ODILE), 0);
  // The party is read back after a restart and by a new connection, so it must have been kept with
  // the account and not just in the running server.
  server.restart();
  Peer again(server, "bob");
  const auto places = again.ask<CPacket_FELLOW_INFO_RES>(CPacket_FELLOW_INFO_REQ{}).m_FormationDataVec;
  ASSERT_EQ(places.size(), 2u);
  EXPECT_EQ(places[0].m_FellowUID, TAMSIN);
  EXPECT_EQ(places[0].m_sSlot, 1);
  EXPECT_EQ(places[1].m_FellowUID, ODILE);
}

TEST_F(ServedParty, StorageGrowsByTheDifferenceOfItsLevelsUntilTheLast) {
  // Enough for the first extension, but what is left is less than the 20 that the second costs.
  status().m_nCash = 29;
  server.log();
  EXPECT_EQ(extend(), 0);
  EXPECT_EQ(server.log(), "UPGRADE_FELLOW_SLOT_REQ UPDATE_STATUS UPDATE_STATUS UPGRADE_FELLOW_SLOT_RES ");
  EXPECT_EQ(extend(), TOO_LITTLE_CASH);  // 20 for the next
  status().m_nCash = 20;
  EXPECT_EQ(extend(), 0);
  EXPECT_EQ(status().m_sMaxFellowSlotCount, 30);
  // At level 10 the answer is a refusal even with plenty of cash, and none of it is taken.
  status().m_sFellowSlotLevel = 10, status().m_nCash = 1000;
  EXPECT_EQ(extend(), LAST_STORAGE_LEVEL);
  EXPECT_EQ(status().m_nCash, 1000);
}

TEST_F(ServedParty, OnlyChoosingChangesThePartner) {
  EXPECT_EQ(partner().m_PartnerData.m_FellowUID, 0u);
  // Commands 1 and 3 are answered with 0 but choose nobody, not even when the uid is unknown.
  // Command 2 is the one that chooses, and it does check the uid.
  EXPECT_EQ(choose(1, 999) + choose(3, BRAM), 0);
  EXPECT_EQ(choose(2, 999), NO_SUCH_FELLOW);
  EXPECT_EQ(partner().m_PartnerData.m_FellowUID, 0u);
  server.log();
  EXPECT_EQ(choose(2, BRAM), 0);
  EXPECT_EQ(server.log(), "SELECT_PARTNER_REQ SELECT_PARTNER_NOTIFY SELECT_PARTNER_RES ");
  EXPECT_EQ(bob.await<CPacket_SELECT_PARTNER_NOTIFY>().m_PartnerData.m_PartnerData.m_FellowUID, BRAM);
  EXPECT_GT(partner().m_PartnerBasicInfo.m_nMaxHp, 300);
  // Bram is the first in the list. Once he is gone the answer names no partner, though nobody has
  // chosen anew.
  account().m_vecFellow.erase(account().m_vecFellow.begin());
  EXPECT_EQ(partner().m_PartnerData.m_FellowUID, 0u);
}

TEST_F(ServedParty, AClassKeepsItsLevelWhileThePlayerHasAnother) {
  // Set so that the value can be recognised again when the swordsman returns.
  status().m_nClassExp = 900;
  const auto pike = become("pikewoman");
  EXPECT_EQ(pike.m_sErrorCode, 0);
  EXPECT_EQ(pike.m_LoginUserData.m_UserBasicInfo.m_sClassLevel, 1);
  EXPECT_EQ(pike.m_LoginUserData.m_StatusInfo.m_nClassExp, 0);
  EXPECT_GT(pike.m_LoginUserData.m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp, 340);
  const std::string before = world();
  // The pikewoman is refused because she is the present class, although she was open a moment ago.
  for (const char* name : {"pikewoman", "wrestler", "nobody"})
    EXPECT_EQ(become(name).m_sErrorCode, CLASS_CLOSED) << name;
  EXPECT_EQ(world(), before);

  const CLoginUserData back = become("swordsman").m_LoginUserData;
  EXPECT_EQ(back.m_UserBasicInfo.m_sClassLevel, 3);
  EXPECT_EQ(back.m_StatusInfo.m_nClassExp, 900);
  // Which classes are open depends on the missions cleared: without them the pikewoman is refused,
  // though she has been played before.
  account().m_vecClearedMission.clear();
  EXPECT_EQ(become("pikewoman").m_sErrorCode, CLASS_CLOSED);
  EXPECT_EQ(bob.ask<CPacket_PC_PREV_CLASS_INFO_RES>(CPacket_PC_PREV_CLASS_INFO_REQ{}).m_PCPrevClassDataListVec.size(),
            3u);
}

TEST_F(ServedParty, AClassBringsItsPlainestWeaponTheFirstTime) {
  account().m_vecGear.clear();
  account().m_vecFormerClass.clear();
  // With no room at all the weapon still has to arrive, so the storage limit does not apply to it.
  status().m_sMaxItemSlotCount = 0;
  // The witch comes twice but brings one staff. The swordsman was the class at the start and
  // brings nothing, so the gear ends at a single piece.
  for (const char* const name : {"witch", "swordsman", "witch"}) EXPECT_EQ(become(name).m_sErrorCode, 0);
  EXPECT_EQ(held("hazel_staff"), 1);
  EXPECT_EQ(account().m_vecGear.size(), 1u);
}

}  // namespace
