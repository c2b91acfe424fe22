/*
 * Checks in a running town when NPCs speak, what their bubbles say and how long they stay. The
 * fixture signs a robot in and clears the town of NPCs and talks; the tests then add a few NPCs
 * near the player and let time pass. speechBubbles() is read between the waits as a map from
 * entity ID to shown text, so a missing speaker and a wrong text fail alike. The bubble manager,
 * the talk list and the data tables are shared, so the tests build on the state that the fixture
 * has set up.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/text_l10n.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/quests/interaction_manager.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/town_entities.h"
#include "game/town/step_hometown.h"
#include "protocol/records/quest_records.h"
#include "sound/sound_manager.h"
#include "support/changed_row.h"
#include "support/journeys/speech_reader.h"
#include "support/journeys/town_robot.h"
#include "world/entities/entity_factory.h"

namespace {

using Texts = std::map<std::uint32_t, std::string>;

enum Situation : int { STORE_OPENS = 26, REWARD = 37, TALK = 38 };

TEST(SpeechBubble, BreaksALongLineOnceAndNeverACharacter) {
  // A line holds 15 units and a wolf counts as two, so 14 digits and a wolf are too long and the
  // break comes before it, while 13 digits and a wolf just fit. A text that already has a break
  // gets no other.
  const struct {
    std::string text, broken;
  } cases[] = {{"123456789012345", "123456789012345"},
               {"1234567890123456", "123456789012345\n6"},
               {"1234567890123456\n7", "1234567890123456\n7"},
               {"12345678901234🐺🐺", "12345678901234\n🐺🐺"},
               {"1234567890123🐺🐺", "1234567890123🐺\n🐺"}};
  for (const auto& [text, broken] : cases) EXPECT_EQ(kv_BreakSpeech(text), broken);
}

// In the veteran's town, with nobody else in it, and no talks to be had.
struct InTown : testing::Test {
  // Signing in comes first, since town() needs a running town. The old NPCs go before their places
  // and the collected bubble data are cleared, so that nothing of them is left for the NPCs a test
  // adds.
  InTown() {
    robot.signIn();
    forgetTalks();
    bubbles().CreateSpeechBubbleUITypePool();
    const auto isNpc = [](kv_CoreEntity& entity) { return entity.EType() == EntityType::NPC; };
    for (const auto& npc : town().EntityFactory()->Find_All(isNpc)) take(*npc);
    ActorCreateHelper::FreeHomeNpcPlaces();
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(town());
    robot.step();
  }

  void forgetTalks() {
    InteractionMgr& talks = InteractionMgr::INST();
    robot.until([&] { return talks.IsCompleteInteraction(NpcInterractionCID::names().value("maud_asks")); });
    std::vector<CNPCInteractionData> all;
    // With all known interactions in the list, no NPC has one left to offer, so it greets instead.
    for (const int cid : kv_DataFactory::NpcInterractiveInfo().Keys()) all.push_back({cid});
    talks.SetInteractionInfo(all);
  }
  static kv_SpeechBubbleMgr& bubbles() { return kv_SpeechBubbleMgr::INST(); }
  static Step_Hometown& town() { return *Step_Hometown::running(); }
  static void take(kv_CoreEntity& entity) { kv_SafeDispose(town().EntityFactory()->Remove(entity.ID()).get()); }
  // Places the NPC by its distance from the player, who must already be in the town. Collecting
  // its bubble data makes it a possible speaker. The returned reference must not be used after
  // take().
  static Home_Npc& add(const char* key, double dx, double dy = 0) {
    const auto npc = ActorCreateHelper::CreateHomeNpc(0, NPCCID::names().value(key));
    npc->ResetPos(town().Player()->CurPos() + kv_Vector3D{dx, dy, 0});
    town().EntityFactory()->Register(npc, true);
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(town(), npc.get());
    return *npc;
  }
  void say(Home_Npc& npc, int situation) {
    qd_SpeechBubbleHelper::DispatchEventSpeechBubbleDrawSituation(town(), &npc, situation);
    robot.wait(100);
  }

  TownRobot robot;
};

TEST_F(InTown, NeighboursGreetTogetherAndRestBeforeTheySpeakAgain) {
  Home_Npc &maud = add("maud", -150, 30), &bo = add("bo", 150, -20);
  // Wren is too far off at 900 to greet, and so is missing from the expected texts.
  add("wren", 900);
  const Texts both{{maud.ID(), "Good day!"}, {bo.ID(), "Good day!"}};
  robot.wait(700);
  EXPECT_EQ(speechBubbles(), both);
  robot.picture("greeting");
  robot.wait(8500);
  // The greetings still stand after 9.2 seconds and are gone by 10.7; about ten seconds later bo
  // greets again.
  EXPECT_EQ(speechBubbles(), both);
  robot.wait(1500);
  EXPECT_EQ(speechBubbles(), Texts{});

  say(maud, REWARD);  // the game need not wait
  EXPECT_EQ(speechBubbles(), (Texts{{maud.ID(), "There you are! |I have something for you."}}));
  robot.wait(700);
  robot.picture("reward");
  robot.wait(9500);
  EXPECT_EQ(speechBubbles()[bo.ID()], "Good day!");
}

TEST_F(InTown, AnNpcSpeaksOfWhatItOffersWithoutBeginningIt) {
  Home_Npc& maud = add("maud", 100);
  // An empty list undoes what forgetTalks() did, so maud has something to offer again.
  InteractionMgr::INST().SetInteractionInfo({});
  const int running = InteractionMgr::INST().RunningInteractionCID();
  robot.wait(200);
  EXPECT_EQ(speechBubbles()[maud.ID()], "Any news yet?");
  EXPECT_EQ(InteractionMgr::INST().RunningInteractionCID(), running);
}

TEST_F(InTown, WhoeverHasNoTextIsNotHeardEither) {
  constexpr int GOOD_DAY_VOICE = 65537;
  const auto isHeard = [] { return kv_SoundManager::INST->GetActiveIdBySoundCID(GOOD_DAY_VOICE) != -1; };
  {
    const auto* const talk =
        kv_DataFactory::CharSituationAct().Get(CharSituationActCID::names().value("villager_talk"));
    const auto& goodDay = talk->m_ActSituation.m_ActNoneCondition.m_vecActBubbleResource_nc.front();
    // The row gets its text back at the end of this block, after which the voice is heard with no
    // NPC added anew.
    const ChangedRow text(kv_TextL10N::INST().GetInfo(std::uint32_t(goodDay.m_nTextID)));
    text->m_Text.clear();
    add("maud", 100);
    robot.wait(300);
    EXPECT_FALSE(isHeard());
  }
  robot.wait(100);
  EXPECT_TRUE(isHeard());
}

TEST_F(InTown, OfACrowdAsManySpeakAsThereAreBubblesAndTheOthersWait) {
  std::vector<Home_Npc*> crowd;
  // crowd.size() is read before the NPC is added, so they stand from -240 to 240 in steps of 80,
  // in two rows by turns.
  for (const char* name : {"maud", "gerrit", "ilse", "tobias", "wren", "jasper", "bo"})
    crowd.push_back(&add(name, -240 + 80.0 * double(crowd.size()), crowd.size() % 2 ? 90 : -40));
  robot.wait(200);
  const Texts first = speechBubbles();
  EXPECT_EQ(first.size(), std::size_t(kv_ConstVars::SPEECHBUBBLETYPE_SPEECHBUBBLETYPE_MAX));
  robot.wait(5000);
  EXPECT_EQ(speechBubbles(), first);
  robot.picture("crowd");

  say(*crowd.back(), TALK);  // one that must speak takes over the first bubble
  EXPECT_TRUE(speechBubbles().contains(crowd.back()->ID()) && !speechBubbles().contains(crowd.front()->ID()));
  robot.wait(5500);
  // Nearly eleven seconds have passed, the first greetings are over, and jasper gets a bubble.
  EXPECT_TRUE(speechBubbles().contains(crowd[5]->ID()));
}

TEST_F(InTown, ABubbleGoesWithItsSpeakerAndWithThePlace) {
  Home_Npc &maud = add("maud", -100), &bo = add("bo", 100);
  robot.wait(200);
  ASSERT_EQ(speechBubbles().size(), 2u);
  take(maud);
  robot.wait(100);
  EXPECT_EQ(speechBubbles(), (Texts{{bo.ID(), "Good day!"}}));

  bubbles().setStop(true);
  robot.wait(500);
  EXPECT_EQ(speechBubbles(), Texts{});
  bubbles().setStop(false);
  robot.wait(100);
  EXPECT_EQ(speechBubbles().size(), 1u);

  bubbles().setStop(false);
  // Update(0) starts the next text without letting time pass, so the town is left while the text
  // is under way, and it must not show up afterwards.
  bubbles().Update(0);  // the next text is on its way
  robot.client().LeaveRunning();
  robot.wait(300);
  EXPECT_EQ(speechBubbles(), Texts{});
}

TEST_F(InTown, TheLineOfAStoreShowsForSomeSecondsAndFades) {
  const int act = kv_DataFactory::NPC().Get(NPCCID::names().value("ilse"))->m_cidActCID;
  qd_SpeechBubbleHelper::PlayStoreNpcMessage_SpeechBubbleUI(act, STORE_OPENS, {600, 300});
  robot.wait(2900);
  robot.picture("store");
  EXPECT_TRUE(isKeeperSpeaking());
  robot.wait(800);
  EXPECT_TRUE(isKeeperSpeaking());
  robot.wait(500);
  EXPECT_FALSE(isKeeperSpeaking());
}

}  // namespace
