/*
 * Checks what a battle with several users keeps about its party: records and numbers of the
 * others, support after disconnections, partners who take turns, and the countdown on a portal.
 * The fixture puts the running scene into its mode for several users and then acts like the
 * network, by events, stored partner data or portal calls. Results are read from the party, from
 * the actors and from the ticker of system messages. Reading the ticker takes time and uses up
 * what it shows, so the order of these reads is part of each test.
 */
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/actors/players/player_field.h"
#include "player/monitors.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/speech_reader.h"
#include "world/entities/portal.h"

namespace {

struct MissionPartyTest : PlayerField {
  MissionPartyTest() {
    scene().SetMultiMode();
    party().SetPlayerUserNumber(2);
    // Reads away what the change of mode may have announced, so that the tests start with a silent
    // ticker.
    told();
  }
  // The storage is a singleton and outlives the scene. A partner left in it would appear in the
  // next test.
  ~MissionPartyTest() override { kv_SwitchingFellowStatStorage::INST().RemoveAllEntityStat(); }

  TickerReader ticker{robot};

  Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  MissionParty& party() { return scene().party(); }
  std::string told(int ms = 1500) { return ticker.read(ms); }  // the system messages
  void disconnect(std::uint32_t user) {
    kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_ActorMonitor::DISCONNECTED_USER_ACTOR, user);
    // One step lets the scene deal with the event before the test looks.
    robot.step();
  }
  void bring(std::uint32_t user, int hp) {
    const CPartnerData partner{.m_UserUID = user,
                               .m_PartnerUID = PARTNER,
                               .m_PartnerBasicInfo = {.m_nMaxHp = 500, .m_nHp = hp},
                               .m_PartnerData = fellow()};
    kv_SwitchingFellowStatStorage::INST().Store(user, &partner, false);
  }
};

TEST_F(MissionPartyTest, KeepsItsRecordsAndNumbersWhoeverIsThere) {
  CUserData data{.m_wstrUserName = "bo"};
  party().SetOtherUser(STRANGER, 1, data, 7);
  party().SetOtherUser(STRANGER + 1, 3, data, 0);
  // The party must have copied the record: a change to the caller's data may not reach it.
  data.m_wstrUserName = "changed";
  EXPECT_EQ(party().GetOtherData(0).m_wstrUserName, "bo");
  int visits = 0;
  // A visitor that returns false ends the walk. The first record has the weapon 7, so the walk
  // stops after one visit.
  party().ForEach_OtherUserInfo([&](const CUserData&, int weapon) { return ++visits, weapon == 0; });
  EXPECT_EQ(visits, 1);

  Net_User& user = add(makeUser(STRANGER, 1, "bo"), 100);
  party().SetOtherUserInfo(user);
  EXPECT_EQ(user.m_nHeadNum, 1);
  EXPECT_EQ(player->m_nHeadNum, 2);
  party().SetPlayerUserNumber(4);
  party().SetUserHeadUpNumber();  // the third user has no actor yet
  // The stranger's actor is numbered 1 and a user without an actor has 3. The player still gets 4,
  // so the gap does not stop the numbering.
  EXPECT_EQ(player->m_nHeadNum, 4);
}

TEST_F(MissionPartyTest, EachDisconnectionBringsTheNextSupportBuff) {
  disconnect(STRANGER);
  const std::string first = told();
  disconnect(STRANGER + 1);
  const std::string second = told();
  // The two messages must differ, since the support grows with the number of those who are gone.
  EXPECT_TRUE(!first.empty() && !second.empty() && first != second) << first << '\n' << second;
  EXPECT_TRUE(party().IsDisconnectUser(STRANGER) && !party().IsDisconnectUser(PARTNER));

  // After the end of the mission a disconnection is neither announced nor recorded.
  scene().OnMissionEnd(true);
  disconnect(PARTNER);
  EXPECT_EQ(told(), "");
  EXPECT_FALSE(party().IsDisconnectUser(PARTNER));
}

TEST_F(MissionPartyTest, APartnerComesWithItsLastTurnUnlessItIsDead) {
  party().CreatePlayerPartnerFellow();  // nobody has one yet
  EXPECT_FALSE(player->GetPartner());
  for (const int hp : {0, 400}) {
    bring(player->ID(), hp);
    // The table gives the turn to the partner. It takes it with 400 hit points; with 0 it comes
    // dead and the turn stays with the player.
    Step_MissionPlay::UserSwitchingTable = {{player->ID(), false}, {PARTNER, true}};
    party().CreatePlayerPartnerFellow();
    const auto* const partner = player->GetPartnerAsNetUser();
    ASSERT_TRUE(partner);
    EXPECT_EQ(partner->IsAlive(), hp > 0);
    EXPECT_EQ(partner->IsMyTurn(), hp > 0);
    EXPECT_EQ(player->IsMyTurn(), hp == 0);
    EXPECT_EQ(partner->CurPos(), player->CurPos());
    // A repeated announcement must keep the partner who is there and not make a second one.
    party().CreatePlayerPartnerFellow();  // it is announced again
    EXPECT_EQ(player->GetPartnerAsNetUser(), partner);
    // Clears the field for the next round: the partner leaves the world and the player has the
    // turn again.
    kv_SafeDispose(kv_EntityFactory::Running()->Remove(PARTNER).get());
    player->SetToMyTurn();
  }
}

TEST_F(MissionPartyTest, AStayOnAPortalIsCountedDown) {
  scene().ChangePortalState(Step_MissionPlay::PORTAL_STEP_ON);
  scene().OnPortal_RecvStepOn();
  // Six seconds of countdown fit into the 7.5 that are read. The digits must all be there, and the
  // 6 before the 1.
  const std::string all = told(7500);
  for (const char digit : std::string("654321")) EXPECT_NE(all.find(digit), std::string::npos) << digit;
  EXPECT_LT(all.find('6'), all.find('1'));

  scene().ChangePortalState(Step_MissionPlay::PORTAL_STEP_ON);
  scene().OnPortal_RecvStepOn();
  told();
  scene().ChangePortalState(Step_MissionPlay::PORTAL_STEP_OFF);
  scene().OnPortal_RecvStepOff();
  // The first two reads take up what is left of the count and of the stepping off; after that
  // three seconds must stay silent.
  told();
  EXPECT_EQ(told(3000), "");
  EXPECT_EQ(scene().PortalState(), Step_MissionPlay::PORTAL_NONE);
}

}  // namespace
