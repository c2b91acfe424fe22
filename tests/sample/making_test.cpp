/*
 * Creates a character on an account that has none and follows it through its first quests. A good
 * request for a witch serves as the pattern, which the tests send whole or with something wrong in
 * it. Names are checked both by the question beforehand and by the making itself. The last test
 * wins missions and ends story scenes in the order of the story, reading from the log which quests
 * they complete.
 */
#include "base/lists/lookup.h"
#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

struct ServedMaking : testing::Test {
  // The values go by position, so their order must follow the fields of the message.
  CPacket_CHARACTER_MAKING_REQ witch(const std::string& name) {
    return {GenderType::Female,   ClassCID::names().value("witch"),
            look("hair_plait"),   look("face_bold"),
            look("voice_female"), name};
  }
  static int look(std::string_view name) { return ItemAppearanceCID::names().value(name); }
  int make(const CPacket_CHARACTER_MAKING_REQ& request) {
    return ann.ask<CPacket_CHARACTER_MAKING_RES>(request).m_sErrorCode;
  }
  Account& account() { return server.account("ann"); }

  SampleServer server;
  Peer ann{server, "ann", "new"};
};

TEST_F(ServedMaking, NamesThatCannotBeHad) {
  // Her name is taken although she is not connected, and "rowan" shows that case does not matter.
  server.add("Rowan", "veteran");
  // The third value is the part of the name that offends, given in small letters. For "${me}" it
  // is the first forbidden sign alone. Blanks count as an empty name. The limit of twelve counts
  // characters and not bytes, as the flowers take three bytes each in UTF-8.
  const std::tuple<const char*, int, const char*> cases[] = {
      {"", NAME_EMPTY, ""},
      {" \t", NAME_EMPTY, ""},
      {"Thirteenchars", NAME_TOO_LONG, ""},
      {"rowan", NAME_TAKEN, ""},
      {"GameMaster1", NAME_FORBIDDEN, "gamemaster"},
      {"a#b", NAME_FORBIDDEN, "#"},
      {"${me}", NAME_FORBIDDEN, "$"},
      {"花花花花花花花花花花花花", 0, ""},
      {"Twelve chars", 0, ""},
  };
  for (const auto& [name, code, word] : cases) {
    const auto answer = ann.ask<CPacket_CHECK_CHARACTER_NAME_RES>(CPacket_CHECK_CHARACTER_NAME_REQ{name});
    EXPECT_EQ(answer.m_sErrorCode, code) << name;
    EXPECT_EQ(answer.m_wstrNGWord, word) << name;
    // A good name is only checked, since making it would create the character and spoil the rows
    // after it.
    if (code != 0) EXPECT_EQ(make(witch(name)), code) << name;
  }
  // An id of 0 means that there is still no character.
  EXPECT_EQ(account().uid(), 0u);
}

TEST_F(ServedMaking, ACharacterHasTheChosenLooksAndAWeaponOfItsClass) {
  auto bald = witch("Wilma"), man = witch("Wilma"), minstrel = witch("Wilma");
  // Each copy differs from a good request in one field, so that field must be what is refused.
  bald.m_sHair = 0, man.m_sGender = GenderType::Male, minstrel.m_nClass = ClassCID::names().value("minstrel");
  for (const auto& request : {bald, man, minstrel}) EXPECT_EQ(make(request), NO_SUCH_LOOKS);

  // Written before the character exists: making one has to fill in the account and not replace it.
  account().m_strSkipKey = "kept";
  EXPECT_EQ(make(witch("Wilma")), 0);
  EXPECT_EQ(make(witch("Wanda")), HAS_CHARACTER);
  EXPECT_EQ(account().m_strSkipKey, "kept");
  EXPECT_EQ(ItemCID::names().name(account().m_vecGear.at(0).m_cid), "hazel_staff");

  server.restart();
  // Only what was saved can be seen through this connection.
  Peer again(server, "ann");
  const CUserData user = again.ask<CPacket_USER_INFO_RES>(CPacket_USER_INFO_REQ{}).m_LoginUserData.m_UserBasicInfo;
  EXPECT_NE(user.m_ActorBasicInfo.m_uid, 0u);
  EXPECT_EQ(user.m_wstrUserName, "Wilma");
  EXPECT_EQ(user.m_sHairStyle, look("hair_plait"));
  EXPECT_GT(user.m_ActorBasicInfo.m_nHp, 0);
}

TEST_F(ServedMaking, ShadowQuestsLeadFromThePrologueToTheFirstRealOne) {
  make(witch("Wilma"));
  // Gives 0 for a quest that is not in the list.
  const auto statusOf = [&](std::string_view quest) {
    const auto* const found =
        kv_FirstWith(account().m_vecQuest, &CQuestData::m_QuestCID, QuestCID::names().value(quest));
    return found ? found->m_sStatus : 0;
  };
  // Empties the log just before the finish, so the text returned holds the finish and what it set
  // off.
  const auto win = [&](std::string_view name) {
    const MissionCID mission = MissionCID::names().value(name);
    ann.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{mission, ""});
    ann.ask<CPacket_MISSION_START_RES>(CPacket_MISSION_START_REQ{mission});
    server.log();
    EXPECT_EQ(ann.ask<CPacket_FINISH_MISSION_SINGLE_RES>(CPacket_FINISH_MISSION_SINGLE_REQ{mission}).m_sErrorCode, 0);
    return server.log();
  };
  // Kept from before the first run, to show that the three wins below cost nothing.
  const int energy = account().m_User.m_StatusInfo.m_sEnergy;
  const std::string finished = "COMPLETE_QUEST_RES UPDATE_QUEST_STATUS_NOTIFY FINISH_MISSION_SINGLE_RES ";
  // Only the end is compared, as notices of rewards may stand before it.
  EXPECT_TRUE(win("bridge_at_dusk").ends_with(finished));
  EXPECT_EQ(statusOf("Shadow_System_T00_M02"), QuestStatusType::Ongoing);
  EXPECT_TRUE(win("first_flames").ends_with(finished));
  // Winning it again moves no quest, as its quest is already complete.
  EXPECT_EQ(win("first_flames").find("QUEST"), std::string::npos);
  EXPECT_EQ(account().m_User.m_StatusInfo.m_sEnergy, energy);

  const auto end = [&](std::string_view scene) {
    server.log();
    ann.ask<CPacket_COMPLETE_STORY_SCENE_RES>(CPacket_COMPLETE_STORY_SCENE_REQ{StorySceneCID::names().value(scene)});
    return server.log();
  };
  // This scene belongs to no quest that is waiting, while the next one completes "arrival".
  EXPECT_EQ(end("who_drinks"), "COMPLETE_STORY_SCENE_REQ COMPLETE_STORY_SCENE_RES ");
  EXPECT_EQ(end("dry_brook"),
            "COMPLETE_STORY_SCENE_REQ COMPLETE_QUEST_RES UPDATE_QUEST_STATUS_NOTIFY COMPLETE_STORY_SCENE_RES ");
  EXPECT_EQ(statusOf("arrival"), QuestStatusType::Complete);
  // The following quest is open but not begun, unlike the shadow quest above, which was ongoing at
  // once.
  EXPECT_EQ(statusOf("brook_1"), QuestStatusType::Open);
}

}  // namespace
