/*
 * Changes the town of a veteran through requests and checks the answers, the order of messages and
 * the stored account. Buildings and decorations are reached by numbered commands, and decorations
 * also by requests of their own, so both ways are tried. Refusals are run from a table that starts
 * each time from the same account and compares the whole world before and after. The last test
 * calls the server's functions for growth directly, to see the town rise with quests and the
 * player's level.
 */
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/fellows/growth.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"

namespace {

// The numbers are those sent in the request, and the gaps are meant to stay: MOVE is 6, DESTROY 9
// and SHIFT 10. A test sends 7 as a command that does not exist.
enum : int { BUILD = 1, STOP, FINISH, REMOVE = 5, MOVE, WITHDRAW = 8, DESTROY, SHIFT };
// Ids of a building, of a decoration and of nothing at all. The refusals also use the first two
// for the wrong kind, since a decoration's id must not find a building.
constexpr std::uint32_t WHETSTONE_YARD = 5, FLOWER_BED = 1001, NOWHERE = 999;

BuildingLevelCID level(std::string_view key) { return BuildingLevelCID::names().value(key); }

// Both towns begin with every building at its first level and one decoration.
struct ServedTown : testing::Test {
  // Nine benches in the last stack, which is why the tests read their number from back(). The
  // account is there by now, because the peer is built before SetUp runs.
  void SetUp() override { account().m_vecStack.push_back({itemNamed("bench"), 90, 9}); }
  Account& account() { return server.account("bob"); }
  // Writes the town as "id:level " in stored order, with a space after the last one too, so one
  // comparison covers ids, levels and order.
  std::string buildings() {
    std::string text;
    for (const CHometownBuildingData& building : account().m_vecBuilding)
      text += std::to_string(building.m_PropUID) + ":" +
              std::string(BuildingLevelCID::names().name(building.m_BuildingLevelCID)) + " ";
    return text;
  }

  // The request wants the level before the id, unlike this helper, where the level is left out
  // more often.
  int command(int number, std::uint32_t uid, std::string_view key = "", kv_Point at = {}) {
    const CPacket_HOMETOWN_COMMAND_REQ request{number, level(key), uid, at};
    return bob.ask<CPacket_HOMETOWN_COMMAND_RES>(request).m_sErrorCode;
  }
  // The id is 0 because the level alone says what to build: "forge_2" finds the forge that stands
  // as number 3.
  int build(std::string_view key) { return command(BUILD, 0, key); }
  // Returns the whole answer, since the id of the new decoration is needed to move or remove it.
  auto place(std::string_view item, kv_Point at = {}) {
    return bob.ask<CPacket_HOMETOWN_ADORNMENT_SET_RES>(CPacket_HOMETOWN_ADORNMENT_SET_REQ{itemNamed(item), at});
  }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedTown, BuildingsComeGrowAndGo) {
  // The yard has to go first, because building what already stands is refused.
  EXPECT_EQ(command(REMOVE, WHETSTONE_YARD), 0);
  EXPECT_EQ(build("itemupgrade_1"), 0);
  EXPECT_EQ(bob.await<CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY>().m_BuildingUID, WHETSTONE_YARD);
  EXPECT_EQ(bob.await<CPacket_HOMETOWN_ADD_BUILDING_NOTIFY>().m_BuildingLevelCID, level("itemupgrade_1"));
  server.log();
  // The forge stands at level 1, so this is a rise in level and not a new building. It keeps its
  // id, and the notice comes before the answer.
  EXPECT_EQ(build("forge_2"), 0);
  EXPECT_EQ(server.log(), "HOMETOWN_COMMAND_REQ HOMETOWN_BUILDING_LEVELUP_NOTIFY HOMETOWN_COMMAND_RES ");
  // The new yard is number 9 at the end of the list: the freed 5 is not used again.
  EXPECT_EQ(buildings(),
            "1:town_hall_1 2:general_store_1 3:forge_2 4:alchemy_1 6:old_oak_1 7:millstones_1 "
            "8:HTown_Fishing_Trade_Lv1 9:itemupgrade_1 ");
}

TEST_F(ServedTown, DecorationsArePlacedMovedStoredAndDeleted) {
  // Index 1 is the place after the flower bed. The account is read at each call, so the same check
  // works before and after the move.
  const auto position = [this] { return account().m_vecDecoration.at(1).m_vPos; };
  server.log();
  const CHometownAdornmentData bench = place("bench", {700, 900}).m_AdornmentData;
  EXPECT_EQ(server.log(), "HOMETOWN_ADORNMENT_SET_REQ UPDATE_ITEM_S_NOTIFY HOMETOWN_ADORNMENT_SET_RES ");
  // Ids go on from the highest one, here 1001 + 1.
  EXPECT_EQ(bench.m_PropUID, FLOWER_BED + 1);
  EXPECT_EQ(bench.m_PropCID, PropCID::names().value("bench"));
  EXPECT_EQ(position(), (kv_Point{700, 900}));

  // A command on a decoration brings two answers, the decoration's own and then that of the
  // command.
  EXPECT_EQ(command(SHIFT, bench.m_PropUID, "", {710, 905}), 0);
  EXPECT_EQ(server.log(), "HOMETOWN_COMMAND_REQ HOMETOWN_ADORNMENT_MOVE_RES HOMETOWN_COMMAND_RES ");
  EXPECT_EQ(position(), (kv_Point{710, 905}));
  EXPECT_EQ(command(WITHDRAW, bench.m_PropUID), 0);
  EXPECT_EQ(server.log(),
            "HOMETOWN_COMMAND_REQ UPDATE_ITEM_S_NOTIFY HOMETOWN_ADORNMENT_WITHDRAW_RES HOMETOWN_COMMAND_RES ");
  // Placing took one of the nine and withdrawing gave it back.
  EXPECT_EQ(account().m_vecStack.back().m_nstack, 9);
  // Unlike withdrawing, this sends no item notice: a destroyed decoration is not returned to the
  // bag.
  EXPECT_EQ(command(DESTROY, FLOWER_BED), 0);
  EXPECT_EQ(server.log(), "HOMETOWN_COMMAND_REQ HOMETOWN_ADORNMENT_DELETE_RES HOMETOWN_COMMAND_RES ");
  EXPECT_TRUE(account().m_vecDecoration.empty());

  // The same without commands.
  const std::uint32_t uid = place("bench").m_AdornmentData.m_PropUID;
  const CPacket_HOMETOWN_ADORNMENT_MOVE_REQ shift{uid, {40, 50}};
  EXPECT_EQ(bob.ask<CPacket_HOMETOWN_ADORNMENT_MOVE_RES>(shift).m_sErrorCode, 0);
  const CPacket_HOMETOWN_ADORNMENT_WITHDRAW_REQ withdraw{uid};
  EXPECT_EQ(bob.ask<CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES>(withdraw).m_sErrorCode, 0);
  const CPacket_HOMETOWN_ADORNMENT_DELETE_REQ destroy{place("bench").m_AdornmentData.m_PropUID};
  // Left in the queue, this answer could be taken for that of the request below, before the server
  // had dealt with it.
  bob.await<CPacket_HOMETOWN_ADORNMENT_DELETE_RES>();  // the command's
  EXPECT_EQ(bob.ask<CPacket_HOMETOWN_ADORNMENT_DELETE_RES>(destroy).m_sErrorCode, 0);
  // From 9 the first bench goes out and comes back, and the second goes out and is destroyed,
  // which leaves 8.
  EXPECT_EQ(account().m_vecStack.back().m_nstack, 8);
}

TEST_F(ServedTown, ARefusalChangesNothing) {
  // Stays good through the loop, because the account is assigned to in place and not exchanged for
  // another object.
  auto& user = account().m_User;
  // The fifth building is the whetstone yard. Without it "itemupgrade_1" is no longer refused for
  // standing already.
  const auto withoutYard = [&] { account().m_vecBuilding.erase(account().m_vecBuilding.begin() + 4); };
  // Each row prepares the account so that the reason it names is the one that refuses. Where
  // nothing has to be prepared, the function is empty.
  const struct {
    const char* why;
    int code, command;
    std::uint32_t uid;
    const char* level;
    std::function<void()> spoil;
  } cases[] = {
      {"it stands", CANNOT_BUILD, BUILD, 0, "itemupgrade_1", [] {}},
      {"a level is left out", CANNOT_BUILD, BUILD, 0, "forge_3", [&] { user.m_UserBasicInfo.m_sLevel = 30; }},
      {"the quest is open", CANNOT_BUILD, BUILD, 0, "general_store_2", [] {}},
      {"the level is too low", CANNOT_BUILD, BUILD, 0, "itemupgrade_1",
       [&] { withoutYard(), user.m_UserBasicInfo.m_sLevel = 2; }},
      {"nobody could work there", CANNOT_BUILD, BUILD, 0, "forge_2", [&] { account().m_vecResident.clear(); }},
      {"it belongs to the city", CANNOT_BUILD, BUILD, 0, "lottery_1",
       [&] {
         // One more resident, so that it is not the lack of a worker that refuses the building.
         account().m_vecResident.push_back({70, NPCCID::names().value("mirelle")});
       }},
      {"no such level", CANNOT_BUILD, BUILD, 0, "palace_1", [] {}},
      {"it is ready", BUILDING_STANDS, STOP, WHETSTONE_YARD, "", [] {}},
      {"it is ready", BUILDING_STANDS, FINISH, WHETSTONE_YARD, "", [] {}},
      {"it stays", BUILDING_STANDS, MOVE, WHETSTONE_YARD, "", [] {}},
      {"no command", BUILDING_STANDS, 7, WHETSTONE_YARD, "", [] {}},
      {"no such building", NOT_IN_TOWN, REMOVE, FLOWER_BED, "", [] {}},
      {"no such decoration", NOT_IN_TOWN, WITHDRAW, WHETSTONE_YARD, "", [] {}},
      {"no such decoration", NOT_IN_TOWN, DESTROY, NOWHERE, "", [] {}},
      {"no such decoration", NOT_IN_TOWN, SHIFT, 0, "", [] {}},
      {"the bag is full", WAREHOUSE_FULL, WITHDRAW, FLOWER_BED, "", [&] { user.m_StatusInfo.m_sMaxItemSlotCount = 1; }},
  };
  const Account start = account();
  for (const auto& [why, code, number, uid, key, spoil] : cases) {
    SCOPED_TRACE(std::string(why) + ", command " + std::to_string(number));
    // Undoes what the row before has spoiled, or the reasons would pile up.
    account() = start;
    spoil();
    // Taken after the spoiling, so that a difference can only come from the request.
    const std::string before = worldText(server->world());
    server.log();
    EXPECT_EQ(command(number, uid, key), code);
    EXPECT_EQ(server.log(), "HOMETOWN_COMMAND_REQ HOMETOWN_COMMAND_RES ");
    EXPECT_EQ(worldText(server->world()), before);
  }
  // The last row left the bag with a single slot, which would follow into the checks below.
  account() = start;
  const std::string before = worldText(server->world());
  using Withdrawn = CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES;
  EXPECT_EQ(bob.ask<Withdrawn>(CPacket_HOMETOWN_ADORNMENT_WITHDRAW_REQ{NOWHERE}).m_sErrorCode, NOT_IN_TOWN);
  using Deleted = CPacket_HOMETOWN_ADORNMENT_DELETE_RES;
  EXPECT_EQ(bob.ask<Deleted>(CPacket_HOMETOWN_ADORNMENT_DELETE_REQ{NOWHERE}).m_sErrorCode, NOT_IN_TOWN);
  using Moved = CPacket_HOMETOWN_ADORNMENT_MOVE_RES;
  EXPECT_EQ(bob.ask<Moved>(CPacket_HOMETOWN_ADORNMENT_MOVE_REQ{NOWHERE}).m_sErrorCode, NOT_IN_TOWN);
  for (const char* item : {"street_lantern", "wolf_fang"})  // it is not held, it is no decoration
    EXPECT_EQ(place(item).m_sErrorCode, NO_SUCH_ITEM) << item;
  EXPECT_EQ(worldText(server->world()), before);
}

TEST_F(ServedTown, ItsLevelLimitsTheDecorationsAndFollowsThePlayer) {
  // The functions below are called on the server's side of the connection, without a request.
  Session& session = *server->sessionOf("bob");
  // The flower bed is the first, so four benches make five. Five more are left in the bag, and the
  // sixth decoration is therefore refused for the town's limit and not for want of a bench.
  for (int count = 2; count <= 5; ++count) EXPECT_EQ(place("bench").m_sErrorCode, 0) << count;
  EXPECT_EQ(place("bench").m_sErrorCode, DECORATIONS_FULL);

  const auto complete = [&](std::string_view quest) {
    account().m_vecQuest.push_back({QuestCID::names().value(quest), QuestStatusType::Complete});
  };
  // Unfinished quests are taken out first, or one of them could be listed twice when it is added
  // as complete.
  std::erase_if(account().m_vecQuest,
                [](const CQuestData& quest) { return quest.m_sStatus != QuestStatusType::Complete; });
  tellLevels(session);
  EXPECT_EQ(account().m_Town.m_sLevel, 1) << "its quest is open";
  complete("brook_2"), complete("brook_4");
  account().m_User.m_UserBasicInfo.m_sLevel = 4;
  tellLevels(session);
  EXPECT_EQ(account().m_Town.m_sLevel, 1) << "its player has still to learn";
  server.settle(), server.log();
  // The player's rise in level brings the town's with it, without another call of tellLevels. The
  // town's notice comes last.
  giveExperience(session, 1000);
  server.settle();
  EXPECT_EQ(server.log(), "UPDATE_STATUS LEVEL_UP HOMETOWN_LEVELUP_NOTIFY ");
  EXPECT_EQ(bob.await<CPacket_HOMETOWN_LEVELUP_NOTIFY>().m_nHometownLevel, 2);
  // The same bench was refused at level 1, so the higher level has made room.
  EXPECT_EQ(place("bench").m_sErrorCode, 0);
}

}  // namespace
