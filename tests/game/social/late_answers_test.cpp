/*
 * Puts a function in the place of the social service that only collects the questions, together
 * with their callbacks. A test takes the questions it cares about, moves on to another tab,
 * ranking, page or conversation, and answers the old ones afterwards. The screen must ignore those
 * and show only what belongs to its present state. No network takes part, so the order of the
 * answers is exactly the order in the test.
 */
#include <nlohmann/json.hpp>

#include "game/social/chat_screen.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "support/journeys/social_town.h"

namespace {

using Json = nlohmann::json;
using Id = UIFileCID;

// The service answers when and in the order that a test says.
struct LateAnswers : testing::Test {
  // Keeps its own copy of the callbacks, so it can be answered long after the screen has moved on.
  struct Question {
    std::string api;
    Json fields;
    qd_DunnetHelper::Reply reply;
    void answer(const Json& members) const { reply.onSuccess(kv_WebValue(members.dump())); }
  };

  LateAnswers() {
    // The game has to run before the state is reset, so that whatever the start left in the helper
    // is gone when the collecting begins.
    robot.start();
    qd_DunnetHelper::reset();
    qd_DunnetHelper::standIn = [this](const std::string& api, const Json& fields, const auto& reply) {
      questions.push_back({api, fields, reply});
    };
  }
  // The function holds a pointer to this fixture and must be taken out before the members go, or a
  // later request would call into a destroyed object.
  ~LateAnswers() override { qd_DunnetHelper::standIn = nullptr, qd_DunnetHelper::reset(); }

  // The latest of that path.
  Question await(const std::string& api) {
    const auto find = [&] { return std::ranges::find(questions.rbegin(), questions.rend(), api, &Question::api); };
    robot.until([&] { return find() != questions.rend(); });
    const Question found = *find();
    // Drops the other open questions too, so a test must take each one it wants to answer late
    // before it awaits the next. The result was copied first, as clear() ends the life of what
    // find() points to.
    questions.clear();
    return found;
  }
  void open(Id screen) {
    kv_UIMgr::INST->ckey_active(screen);
    robot.until([&] { return robot.isOpen(screen); });
  }
  // Waits a moment before looking. Without that, a check that something is absent would pass just
  // because the screen was not drawn yet.
  bool shows(const std::string& text) { return robot.wait(100), robot.sees(text); }

  static Json user(const char* name) { return {{"unique_id", name}, {"nickname", name}}; }

  Robot robot;
  std::vector<Question> questions;
};

TEST_F(LateAnswers, OfAnotherTabAreDropped) {
  open(Id::DunTomo);
  const Question friends = await("/friend/list");
  robot.tap("Requests");
  const Question requests = await("/friend/request/receive/list");
  robot.tap("Invite");
  // The open tab gets its answer first and the two left behind come after it, so a late one that
  // was accepted would replace or join Tilda.
  await("/content/invite/available/list").answer({{"content_invites", {user("Tilda")}}});
  requests.answer({{"friend_request_receives", {user("Oswin")}}});
  friends.answer({{"friends", {user("Marigold")}}});
  EXPECT_TRUE(shows("Tilda"));
  EXPECT_FALSE(shows("Oswin") || shows("Marigold"));
}

TEST_F(LateAnswers, OfAnotherRankingOrPageAreDropped) {
  const auto rankings = [](int id, const char* name) {
    return Json{{"ranking_list",
                 {{{"ranking_id", id},
                   {"ranking_name", name},
                   {"category", 1},
                   {"start_at", "2019-3-7 8:05:33"},
                   {"end_at", "2019-03-08 18:05:33"}}}}};
  };
  open(Id::DunRanking);
  await("/ranking/master/holding/list").answer(rankings(1, "Fish"));
  const Question fish = await("/ranking/user/detail");
  robot.tap("Ended");
  const Question ended = await("/ranking/master/finished/list");
  // Returning to the first tab asks for its list again, so the answer for "Ended" and the detail
  // of the first ranking are both out of date.
  robot.tap("Now");
  await("/ranking/master/holding/list").answer(rankings(2, "Bread"));
  const Question bread = await("/ranking/user/detail");
  ended.answer(rankings(3, "Cheese"));
  bread.answer({{"order", 7}});
  fish.answer({{"order", 4}});  // the row shows another one by now
  EXPECT_TRUE(shows("Bread") && shows("7"));
  EXPECT_FALSE(shows("Cheese") || shows("4"));
  // The times appear as the service wrote them, short numbers included, only without their
  // seconds.
  EXPECT_TRUE(shows("2019-3-7 8:05 ~ 2019-03-08 18:05"));

  const auto page = [](const char* name) {
    // With a total of 250 and steps of 100 there are three pages, enough to turn twice.
    return Json{{"total", 250}, {"ranking", {{{"unique_id", name}, {"nickname", name}, {"order", 1}}}}};
  };
  robot.tap("Bread");
  const Question friends = await("/ranking/list/dunfriend");
  robot.tap("All players");
  await("/ranking/list").answer(page("first"));
  robot.tap(onTop("event_3"));
  const Question second = await("/ranking/list");
  EXPECT_EQ(second.fields["offset"], 100);
  // Turns on while the second page is still unanswered. Its answer then comes after the third
  // page's and must not replace it.
  robot.tap(onTop("event_3"));
  await("/ranking/list").answer(page("third"));
  second.answer(page("second"));
  friends.answer(page("friend"));
  EXPECT_TRUE(shows("third"));
  EXPECT_FALSE(shows("second") || shows("friend"));
}

TEST_F(LateAnswers, OfAnotherConversationAreDropped) {
  const auto chats = [](const char* text) {
    // Both conversations use the same chat id, so the id can't tell a late message from one that
    // belongs here.
    const Json chat = {{"chat_id", 1}, {"message", text}, {"created_at", "2019-3-7 8:05:33"}};
    return Json{{"chats", {chat}}};
  };
  DunTalkChat_UI::open({1, "A", "Ann", "", 1});
  const Question ann = await("/chat/list");
  // The same screen is closed and opened for somebody else, and Ann's answer finds it open again.
  kv_UIMgr::INST->ckey_deActive(Id::DunTalkChat);
  robot.until([this] { return !robot.isOpen(Id::DunTalkChat); });
  DunTalkChat_UI::open({1, "B", "Bert", "", 1});
  const Question bert = await("/chat/list");
  ann.answer(chats("I am Ann."));
  EXPECT_FALSE(shows("I am Ann."));
  bert.answer(chats("I am Bert."));
  // The time stands after 51 blanks, without year and seconds: "2019-3-7 8:05:33" becomes "3/7
  // 8:05".
  EXPECT_TRUE(shows("I am Bert.") && shows(std::string(51, ' ') + "3/7 8:05"));
}

}  // namespace
