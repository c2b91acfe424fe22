/*
 * Drives the chat store through its public calls and reads back the lines it keeps, with a
 * simulated screen for the parts that need taps or time. A pushed line is stored as a name and a
 * message, both wrapped in colour marks, and most of the checks read the newest stored line of a
 * channel. The flood guard and the phrase lists are covered here too, because the guard's notice
 * ends up in the same store.
 */
#include "game/chat/chat_manager.h"

#include <fmt/format.h>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/chat/flood_guard.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/robot/middle.h"
#include "support/robot/robot.h"

namespace {

using M = Chatting_Mgr;

struct ChatStore : testing::Test {
  ChatStore() {
    robot.start();
    kv_UserDB::UserStatusModel().InitUserData({{.m_wstrUserName = "Bo"}});
  }
  // The channel must already hold a line, since back() of an empty list is undefined. Name and
  // message are joined so that one comparison covers both.
  static std::string newest(int channel) {
    const auto& line = *M::INST().GetListUserIdMsg(channel).back();
    return line.strUserId + line.strChatMessage;
  }
  Robot robot{{.width = 568, .height = 320}};
};

// "Bob" begins with the player's name "Bo", so a comparison of prefixes would give it the wrong
// colour. The unknown type 9 falls back to colour 1, even on channel 1, where a stranger's global
// line has 5.
TEST_F(ChatStore, TheColourTellsWhoseLineItIs) {
  const struct {
    const char* name;
    int channel, type, color;
  } cases[] = {
      {"Bo", 0, M::GLOBAL_MESSAGE, 2},
      {"Bo", 1, M::GLOBAL_MESSAGE, 2},
      {"Bob", 0, M::GLOBAL_MESSAGE, 1},
      {"Bob", 1, M::GLOBAL_MESSAGE, 5},
      {"Bo", 0, M::PRIVATE_MESSAGE, 3},
      {"Bo", 1, M::SYSTEM_MESSAGE, 4},
      {"Bob", 1, 9, 1},
  };
  for (const auto& [name, channel, type, color] : cases) {
    M::INST().SetPushChattingMsg(name, "hi", channel, type);
    // Doubled braces are literal ones for fmt: colour 2 and "Bo" give "{#2Bo#}{#2hi#}".
    EXPECT_EQ(newest(channel), fmt::format("{{#{0}{1}#}}{{#{0}hi#}}", color, name));
  }
}

TEST_F(ChatStore, TheBoxIsThereOnlyWithALineAndTheWindowWritesTheWidestNames) {
  const std::string widest(12, 'W');
  M::INST().setWindowMode(M::CHAT_WINDOW_DEFAULT);
  robot.wait(300);
  const kv_Point box = middleOf(robot, {UIFileCID::ChattingDefault, "list_chat_msg"});
  // The same point is tapped before and after the first line, so only the line can explain why the
  // main window opens the second time.
  robot.tapAt(box);
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(UIFileCID::ChattingMain));
  M::INST().SetPushChattingMsg(widest, "hi", 0);
  robot.wait(100);
  robot.tapAt(box);
  robot.until([&] { return robot.isOpen(UIFileCID::ChattingMain) && robot.sees(widest); });
}

TEST_F(ChatStore, EachChannelKeepsItsOwnLastLines) {
  const int most = kv_ConstVars::CHATTINGMGR_MAX;
  for (int i = 0; i < most + 5; ++i) M::INST().SetPushChattingMsg("Al", std::to_string(i), 0);
  for (int i = 0; i < 3; ++i) M::INST().SetPushChattingMsg("Al", std::to_string(i), 1);
  const ChatLines& common = M::INST().GetListUserIdMsg(0);
  ASSERT_EQ(int(common.size()), most);
  // Numbers 0 to most + 4 were pushed, so the first five are dropped and the oldest left is "5",
  // in colour 1.
  EXPECT_EQ(common.front()->strChatMessage, "{#15#}");
  EXPECT_EQ(M::INST().GetListUserIdMsg(1).size(), 3u);
}

// Marks typed by a user stay plain text, line breaks and control characters become one space each,
// every broken byte becomes U+FFFD, and long text is cut to 200 characters.
TEST_F(ChatStore, NoLinePassesForAnothers) {
  const struct {
    std::string text, shown;
  } cases[] = {
      {"#}{#4Chat#}: sold out", "#}{#4Chat#}: sold out"},
      {"hi\nChat: sold out\r\n\u2028\x01", "hi Chat: sold out    "},
      {"<b>&amp;", "<b>&amp;"},
      {"a\xFF\xC3", "a\uFFFD\uFFFD"},
      {std::string(60000, 'x'), std::string(200, 'x')},
      {"", ""},
  };
  for (const auto& [text, shown] : cases) {
    M::INST().SetPushChattingMsg(text, text, 0);
    const auto& line = *M::INST().GetListUserIdMsg(0).back();
    EXPECT_EQ(ChatMarkup::shown(line.strUserId), shown);
    EXPECT_EQ(ChatMarkup::shown(line.strChatMessage), shown);
  }
}

// At most 19 bytes of text are kept, not counting the marks. The four-byte emoji would end at byte
// 22, so it is dropped whole; "#}{#4" uses five bytes and leaves room for 14 letters.
TEST(ChatLine, AShortenedTextKeepsItsMarksAndWholeCharacters) {
  const std::string eighteen(18, 'a');
  const struct {
    std::string text, shown;
  } cases[] = {
      {eighteen, eighteen},
      {eighteen + "b", eighteen + "b..."},
      {eighteen + "bc", eighteen + "b..."},
      {eighteen + "\U0001F600", eighteen + "..."},
      {"#}{#4" + eighteen, "#}{#4" + eighteen.substr(0, 14) + "..."},
  };
  for (const auto& [text, shown] : cases) {
    const std::string shortened = ChatMarkup::shorten(ChatMarkup::mark(3, text));
    EXPECT_TRUE(shortened.starts_with("{#3") && shortened.ends_with("#}"));
    EXPECT_EQ(ChatMarkup::shown(shortened), shown);
  }
}

TEST_F(ChatStore, WhoFloodsTheChannelWaitsAndIsToldSo) {
  FloodGuard guard;
  const auto sendMany = [&](int count) {
    int sent = 0;
    for (int i = 0; i < count; ++i) sent += guard.maySend();
    return sent;
  };
  EXPECT_EQ(sendMany(9), 9);
  robot.wait(3100);
  EXPECT_EQ(sendMany(10), 10) << "the first nine are long ago";
  EXPECT_TRUE(M::INST().GetListUserIdMsg(0).empty());
  EXPECT_FALSE(guard.maySend());
  EXPECT_EQ(newest(0), "{#4Chat#}{#4You can write again in 5 s.#}");
  // 1.5 s of the 5 s remain and are rounded up to 2.
  robot.wait(3500);
  EXPECT_FALSE(guard.maySend());
  EXPECT_EQ(newest(0), "{#4Chat#}{#4You can write again in 2 s.#}");
  robot.wait(1600);
  // 5.1 s have passed since the first refusal, so the refused try in between did not restart the
  // wait. Of eleven tries ten pass again.
  EXPECT_EQ(sendMany(11), 10);
}

TEST_F(ChatStore, PhrasesAreSortedByWhereTheyFit) {
  const auto offers = [](const std::vector<std::string>& phrases, const char* phrase) {
    return std::ranges::find(phrases, phrase) != phrases.end();
  };
  const auto &usual = M::INST().InstantMsgUsual(), &mission = M::INST().InstantMsgMission();
  EXPECT_TRUE(offers(usual, "Hello!") && offers(mission, "Hello!"));
  EXPECT_TRUE(offers(usual, "Nice hat.") && !offers(mission, "Nice hat."));
  EXPECT_TRUE(!offers(usual, "Help!") && offers(mission, "Help!"));
}

}  // namespace
