/*
 * Writes in the chat as a player does, by keys and taps, and checks what leaves and what is shown.
 * The Writing tests note outgoing packets as text in a log; the tests in the town and in a mission
 * read the sample server's log instead. Chatting_Mgr is shared by all of this: its window mode
 * opens the input, and its current chat decides who gets a line. The later tests are about
 * precedence: pages, dialogs and stories come before the chat.
 */
#include "game/chat/chat_input.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/story_tables.h"
#include "game/chat/chat_hooks.h"
#include "game/chat/chat_manager.h"
#include "game/menu/hud_manager.h"
#include "game/story/portrait_manager.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/guild_messages.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/party_hand.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/stages/answer_stage.h"
#include "support/wire.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/caret_manager.h"
#include "world/entities/core_entity.h"

namespace {

using Id = UIFileCID;

struct Writing : AnswerStage {
  Writing() {
    kv_DefClientPacket& packets = kv_DefClientPacket::INST();
    // The comma expression adds the line to the log and then returns false. The semicolon marks
    // where a line ends, so that several can be told apart or counted.
    packets.onSend<CPacket_CHAT_MESSAGE_REQ>([](auto& line) { return log += line.m_wstrMessage + ";", false; });
    packets.onSend<CPacket_OTHER_USER_INFO_REQ>(
        [](auto& who) { return log += "?" + who.m_wstrOtherUserName + ";", false; });
    kv_UserDB::UserStatusModel().InitUserData({{.m_wstrUserName = "me"}});
    Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
    robot.wait(300);
  }

  // What goes to the server at Enter: lines, and "?" with whoever is looked up.
  std::string enter(std::string_view text) {
    if (!text.empty()) robot.type(text);
    // Cleared after the typing and right before Enter (key 13), so the result holds only what
    // Enter itself caused.
    log.clear();
    robot.key(13);
    robot.wait(300);
    return log;
  }
  std::string shown(const char* control) { return robot.text(Id::ChattingInput, control); }
};

TEST_F(Writing, LinesLeaveAtEnterAndTypingGoesOn) {
  robot.picture("empty");
  EXPECT_EQ(enter(""), "");
  EXPECT_EQ(enter("Good morning"), "Good morning;");
  robot.type("again");
  robot.step();
  EXPECT_EQ(shown("label_MessageInputCount"), "5/30");
  robot.picture("typed");
  // The field takes 30 characters: the 5 of "again" are still there, so 25 of the 40 go in and the
  // rest is lost.
  EXPECT_EQ(enter(std::string(40, 'x')), "again" + std::string(25, 'x') + ";");
}

TEST_F(Writing, AForbiddenWordIsRefusedAndEnterGoesOn) {
  EXPECT_EQ(enter("You grobble"), "");
  EXPECT_TRUE(robot.sees("This word is not allowed:\nｇｒｏｂｂｌｅ"));
  robot.picture("refused");
  // This Enter answers the dialog and sends nothing. The next line then leaves alone, without the
  // refused one in front of it.
  EXPECT_EQ(enter(""), "");
  EXPECT_EQ(enter("You marble"), "You marble;");
}

TEST_F(Writing, ALongLineIsCutAndLeavesAtTheNextEnter) {
  // Lets the field take more than the 30 characters of a line, so that the cut happens at Enter
  // and not while typing.
  dynamic_cast<kv_TextInput&>(robot.control({Id::ChattingInput, "input_msg"})).maxcharacterlength = 40;
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
  // The emoji takes two UTF-16 units, so the text has 29 + 2 + 1 = 32. A cut at 30 would go
  // through the middle of the emoji, so only the 29 letters stay.
  const std::string most(29, 'x');
  EXPECT_EQ(enter(most + "\U0001F600!"), "");
  robot.picture("too long");
  robot.tap("OK");
  robot.wait(300);
  EXPECT_EQ(shown("input_msg"), most);
  // The shortened line has not been sent yet; it takes an Enter of its own.
  EXPECT_EQ(enter(""), most + ";");
}

TEST_F(Writing, ADoubleTapOpensThePhrases) {
  // The point is kept so that the second tap hits the same spot, whatever the first one has put
  // there. The list must be open afterwards, not closed again.
  const kv_Point button = robot.press({Id::ChattingInput, "btn_instant_chat"});
  robot.release(), robot.tapAt(button);
  robot.wait(300);
  EXPECT_TRUE(robot.sees(Id::ChattingInput, "group_instant_chat_list"));
}

TEST_F(Writing, ADoubleTapWhispersAndSaysAPhraseOnce) {
  // Both taps go to one point, 80 ms apart. The first may already have changed what lies there,
  // and the second must not set off the new control.
  const auto tapTwice = [&](const Target& target) {
    const kv_Point spot = robot.press(target);
    robot.release(), robot.wait(80), robot.tapAt(spot), robot.wait(400);
  };
  tapTwice({Id::ChattingInput, "btn_chat_change_private"});
  EXPECT_TRUE(robot.sees(Id::ChattingInput, "btn_chat_change_global")) << "it would go to all";
  robot.tap(Id::ChattingInput, "btn_chat_change_global");
  robot.tap(Id::ChattingInput, "btn_instant_chat");
  const Target phrase = ListHand(robot, {Id::ChattingInput, "list_instant_chat"}).row(0);
  // The second round shows that a phrase can be said again: what swallows the extra tap must not
  // last.
  for (int time = 1; time <= 2; ++time) {
    log.clear();
    tapTwice(phrase);
    EXPECT_EQ(std::ranges::count(log, ';'), 1) << log;
  }
}

TEST_F(Writing, AWhisperAsksForSomebodyElsesName) {
  const Wire gameServer;
  robot.tap(Id::ChattingInput, "btn_chat_change_private");
  robot.wait(300);
  robot.picture("to whom");
  // One's own name is not even looked up.
  EXPECT_EQ(enter("me"), "");
  EXPECT_EQ(enter("bob"), "?bob;");
  robot.picture("named");
  // Enter does not send the whisper itself: it looks the name up again, and the line waits in
  // WHISPER_MY_MESSAGE.
  EXPECT_EQ(enter("psst"), "?bob;");
  EXPECT_EQ(SOCKET_CHAT::WHISPER_MY_MESSAGE.back(), "psst");
  EXPECT_EQ(shown("talkwhisperuser_id"), "bob");

  // Changes the name while a line is half written, then returns to the line.
  robot.type("hey");
  robot.tap(Id::ChattingInput, "talkwhisperuser_id");
  robot.wait(300);
  robot.type("eve");
  robot.tap(Id::ChattingInput, "input_msg");
  robot.wait(300);
  robot.picture("named anew");
  EXPECT_EQ(enter(" you"), "?eve;");
  EXPECT_EQ(SOCKET_CHAT::WHISPER_MY_MESSAGE.back(), " you") << "what was written is selected when the typing goes on";

  // The refusal belongs to the oldest whisper waiting, "psst", and not to " you", which was
  // written last. That line comes back into the empty field and the name is cleared.
  answer(CPacket_WHISPER_MESSAGE_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  EXPECT_EQ(shown("talkwhisperuser_id"), "");
  EXPECT_EQ(shown("input_msg"), "psst") << "so that it can go to another name";
  EXPECT_EQ(shown("label_MessageInputCount"), "4/30");
  EXPECT_TRUE(robot.sees("To whom?"));
  robot.picture("refused");
  robot.tap(Id::ChattingInput, "talkwhisperuser_id");
  robot.wait(300);
  EXPECT_EQ(enter("bob"), "");
  robot.type("more");
  // Now something is already written, and the refused line must not replace it.
  answer(CPacket_WHISPER_MESSAGE_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  EXPECT_EQ(shown("input_msg"), "more");
}

// --- In the town ---

TEST(ChatAtHome, WhispersCountWhileAPageHasClosedTheChat) {
  TownRobot robot;
  robot.signIn();
  robot.tapHud(HudItemId::CHAT);
  robot.wait(300);
  robot.tap(Id::ChattingMain, "btn_chat_input");
  // The page has closed the chat input, so the whisper arrives while no chat is open and has to be
  // counted as unread.
  robot.tapNavi(NaviNodeId::HOME_HERO);
  robot.server.push("veteran", CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY{"neighbour", "Are you there?"});
  robot.wait(300);
  robot.goToRoot();
  robot.wait(300);
  robot.picture("at the root");
  EXPECT_EQ(robot.text(TownRobot::hudItem(HudItemId::CHAT, "label_noti")), "1");
  EXPECT_TRUE(robot.sees("Are you there?"));
  // Turning to the sender's private chat takes the whisper off the count.
  Chatting_Mgr::INST().SetPrivateChattingMode("neighbour");
  EXPECT_EQ(HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT)->NotiCount(), 0u) << "who answers has read it";
}

TEST(ChatAtHome, WhoeverLeavesTheGuildSpeaksToEverybody) {
  TownRobot robot;
  robot.signIn();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
  robot.wait(300);
  robot.tap(Id::ChattingInput, "btn_tab_guild");
  robot.tap(Id::ChattingInput, "input_msg");
  robot.type("Our secret");
  // The guild is left while a line for it is still in the field. The tab disappears and the chat
  // falls back to everybody, who must not get to see that line.
  robot.server.push("veteran", CPacket_GUILD_LEAVE_RES{});
  robot.until([&] { return !robot.sees(Id::ChattingInput, "btn_tab_guild"); });
  EXPECT_EQ(Chatting_Mgr::INST().CurrentChat(), Chatting_Mgr::E_CHAT_TYPE_COMMON);
  // Empties the log, so that the check below sees only what Enter sends.
  robot.server.log();
  robot.key(13);
  robot.wait(300);
  // Waits for requests still on their way; without it the log could be empty merely because it was
  // read too early.
  robot.server.settle();
  EXPECT_EQ(robot.server.log(), "") << "what was written for the guild";
  robot.type("Good morning");
  robot.key(13);
  robot.until([&] { return robot.sees("Good morning"); });
}

TEST(ChatInAMission, OpensForEverybodyAndThenThePlayerChooses) {
  MissionRobot robot;
  robot.signIn();
  // Set before the mission begins: opening the input there must go back to the chat for everybody.
  Chatting_Mgr::INST().setCurrentChat(Chatting_Mgr::E_CHAT_TYPE_GUILD);
  robot.begin("forest_01");
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
  robot.wait(300);
  EXPECT_EQ(Chatting_Mgr::INST().CurrentChat(), Chatting_Mgr::E_CHAT_TYPE_COMMON);
  robot.tap(Id::ChattingInput, "btn_tab_guild");
  robot.tap(Id::ChattingInput, "input_msg");
  robot.type("Wolves");
  // A change of the status in the middle of a line. It must neither undo the choice of the guild
  // nor lose the text, so "Wolves" and "!" still leave as one line to the guild.
  kv_UserDB::UserStatusModel().changed();
  robot.wait(100);
  robot.type("!");
  robot.picture("to the guild");
  robot.server.log();
  robot.key(13);
  robot.wait(300);
  robot.server.settle();
  EXPECT_NE(robot.server.log().find("GUILD_CHAT_REQ"), std::string::npos);
  robot.until([&] { return robot.sees("Wolves!"); });
}

TEST(ChatAtHome, TheNewestLineGivesWayToButtons) {
  TownRobot robot;
  robot.signIn();
  // Waits before it looks, so that the screen has settled after the step before.
  const auto says = [&] { return robot.wait(300), robot.sees("Good morning"); };
  robot.server.push("veteran", CPacket_CHAT_MESSAGE_RES{0, 0, "neighbour", "Good morning"});
  EXPECT_TRUE(says());
  robot.back();
  robot.until([&] { return robot.sees("Leave the game?"); });
  EXPECT_TRUE(says()) << "it is as dark as the buttons beside it";
  robot.tap("Cancel");
  robot.until([&] { return !robot.sees("Leave the game?"); });
  robot.tapHud(HudItemId::BUILDINGS);
  EXPECT_FALSE(says());
  robot.picture("the lower bar");
  // A second tap puts the lower bar away before the list of buildings is opened.
  robot.tapHud(HudItemId::BUILDINGS);
  robot.tapHud(HudItemId::BUILD);
  EXPECT_FALSE(says());
  robot.picture("the list of buildings");
  robot.tapHud(HudItemId::BACK);
  EXPECT_TRUE(says());
  for (const Id screen : {Id::Reinforce, Id::FriendMain}) {
    robot.open(screen);
    Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
    robot.wait(300);
    robot.tap(Id::ChattingInput, "btn_close");
    // Asks whether something that wants an answer lies over the line. If so the line may stay
    // visible beneath it, otherwise it has to be gone while the screen is open.
    const bool isCovered = kv_UIMgr::INST->isAnswerWanted(kv_AwakeScreen<kv_CoreLayerUI>(Id::ChattingDefault));
    EXPECT_TRUE(isCovered || !says()) << int(screen);
    robot.picture("a screen");
    robot.goToRoot();
    EXPECT_TRUE(says()) << int(screen);
  }
  robot.open(Id::Formation);
  PartyHand(robot).output(2);  // its button lies where the line was
}

TEST(ChatAtHome, WhateverWantsAnAnswerIsAnsweredFirst) {
  constexpr int CHAT_KEY = 192;
  TownRobot robot;
  robot.signIn();
  // Presses the key and tells whether the input is open afterwards. A true result leaves it open
  // for the steps that follow.
  const auto writesByKey = [&] { return robot.key(CHAT_KEY), robot.wait(300), robot.isOpen(Id::ChattingInput); };
  // These points are taken while nothing covers the HUD, because the taps below go to bare
  // positions and not to controls.
  const kv_Point chatButton = middleOf(robot, TownRobot::hudItem(HudItemId::CHAT)),
                 buildingsButton = middleOf(robot, TownRobot::hudItem(HudItemId::BUILDINGS)), ground{130, 400};
  robot.back();
  robot.until([&] { return robot.sees("Leave the game?"); });
  EXPECT_FALSE(writesByKey());
  HudManager::INSTANCE().ActiveHUDItem(HudItemId::CHAT);  // as at a change of the HUD
  robot.wait(300);
  robot.tapAt(chatButton);
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::ChattingMain));
  robot.tap("Cancel");
  robot.until([&] { return !robot.sees("Leave the game?"); });

  robot.open(Id::Postbox);
  EXPECT_FALSE(writesByKey());
  // Each of the three taps past the postbox has its own trace: the chat would open, the lower
  // container would change its node, or the player would walk away from here.
  const kv_Vector3D place = Step_Hometown::running()->Player()->CurPos();
  for (const kv_Point beside : {chatButton, buildingsButton, ground}) robot.tapAt(beside);
  robot.wait(500);
  EXPECT_TRUE(robot.isOpen(Id::Postbox) && !robot.isOpen(Id::ChattingMain));
  EXPECT_EQ(TownRobot::activeNode(NaviNodeType::BottomContainer), 0);
  EXPECT_EQ(Step_Hometown::running()->Player()->CurPos(), place);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Postbox); });

  // A story scene takes precedence over the key as well. Once it is skipped the key works and
  // opens the input used below.
  PortraitMgr::INST->PlayStoryScene(&*kv_DataFactory::StorySceneInfo().begin());
  robot.wait(300);
  EXPECT_FALSE(writesByKey());
  robot.skipStory();
  EXPECT_TRUE(writesByKey());

  // The line waits with its Enter.
  robot.type("Good morning");
  kv_DialogCloser::tell("", "The shop is open.", "OK");
  robot.wait(300);
  robot.server.log();
  robot.key(13);
  robot.wait(300);
  // Enter sends nothing while the dialog is up, and the field has lost the caret.
  EXPECT_TRUE(robot.server.log().empty() && !kv_CaretManager::IsEditing());
  robot.tap("OK");
  robot.wait(300);
  robot.key(13);
  robot.wait(300);
  // Exactly one request and its answer: the line outlived the dialog, and the earlier Enter did
  // not send it a second time.
  EXPECT_EQ(robot.server.log(), "CHAT_MESSAGE_REQ CHAT_MESSAGE_RES ");
}

}  // namespace
