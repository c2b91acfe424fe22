/*
 * Feeds server answers about presents straight to the client and checks the list it keeps, the
 * notices it shows and the text for the time left. The list grows with each answer and shrinks
 * when a present is accepted or is refused as gone. The last test needs no answers: it plays the
 * run that accepts all presents against a fixed list and a row of refusals.
 */
#include "game/mail/present_hooks.h"

#include <climits>

#include "data/enums/item_types.h"
#include "game/mail/accept_all_run.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/gift_tile.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mail_messages.h"
#include "support/sample_items.h"
#include "support/stages/answer_stage.h"

namespace {

struct Presents : AnswerStage {
  // Gives the UIDs in the order the client holds them, so one comparison covers both content and
  // order.
  std::string held() {
    std::string uids;
    for (const CPresentData& present : GiftBoxHelper::Presents()) uids += std::to_string(present.m_PresentUID) + ' ';
    return uids;
  }
  static kv_List<CPresentData> list(std::initializer_list<std::uint32_t> uids) {
    kv_List<CPresentData> presents;
    for (const std::uint32_t uid : uids) presents.push_back({.m_PresentUID = uid});
    return presents;
  }
};

TEST_F(Presents, TheNewestStandFirstAndAnAnswerOnlyAdds) {
  answer(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = list({1, 2, 3})});
  EXPECT_EQ(held(), "3 2 1 ");
  // 2 is known already and must not appear twice; 1 and 3 are absent and must stay. The empty
  // answer after it changes nothing either.
  answer(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = list({2, 4, 5})});
  answer(CPacket_PRESENT_INFO_RES{});
  EXPECT_EQ(held(), "5 4 3 2 1 ");
  answer(CPacket_PRESENT_ACCEPT_RES{.m_PresentUID = 4});
  // 77 was never in the list, and accepting it must leave the rest alone.
  answer(CPacket_PRESENT_ACCEPT_RES{.m_PresentUID = 77});
  EXPECT_EQ(held(), "5 3 2 1 ");
  answer(CPacket_PRESENT_INFO_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  answer(CPacket_PRESENT_ACCEPT_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
}

TEST_F(Presents, WhatTheServerNoLongerHasGoesWithItsRefusal) {
  answer(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = list({1, 2, 3})});
  // This refusal names present 2 as gone, so it leaves the list, whereas the plain refusals of the
  // test before took nothing away.
  answer(CPacket_PRESENT_ACCEPT_RES{-27780, 2});
  robot.wait(500);
  EXPECT_TRUE(robot.sees("Some presents have expired."));
  robot.back();
  robot.wait(300);
  EXPECT_EQ(held(), "3 1 ");
  answer(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = {{.m_PresentUID = 2, .m_bIsDelete = true}}});
  EXPECT_EQ(held(), "3 1 ") << "a server lists what has expired, too";
}

TEST_F(Presents, AFullMailboxIsToldOfWhenItFillsAndNotEachMinute) {
  kv_List<CPresentData> presents(195);
  for (std::uint32_t uid = 0; CPresentData & present : presents) present.m_PresentUID = ++uid;
  for (const bool isNew : {true, false}) {
    // The same 195 presents come in both rounds. The second adds nothing, so the notice must not
    // come again.
    answer(CPacket_PRESENT_INFO_RES{.m_PresentDataVec = presents});
    robot.wait(500);
    EXPECT_EQ(robot.sees("OK"), isNew);
    if (isNew) robot.tap("OK");
    robot.wait(500);
  }
}

TEST_F(Presents, TellHowLongTheyWillKeep) {
  constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
  // Units are rounded down: 365 days less an hour are 364 full days, and 3595 seconds are 59
  // minutes. Up to an hour past its end a present still counts as about to expire; a minute later
  // the text is gone. The spare minutes and seconds keep a case from tipping over while the clock
  // runs on.
  const std::pair<int, const char*> cases[] = {{3651 * DAY, "Keeps for ever"},
                                               {400 * DAY, "⏳ 1y"},
                                               {365 * DAY - HOUR, "⏳ 364d"},
                                               {DAY + MINUTE, "⏳ 1d"},
                                               {DAY - MINUTE, "⏳ 23 h"},
                                               {HOUR - 5, "⏳ 59m"},
                                               {30, "About to expire"},
                                               {-59 * MINUTE, "About to expire"},
                                               {-HOUR - MINUTE, ""}};
  setenv("TZ", "Asia/Tokyo", 1), tzset();  // whose clocks are nine hours ahead
  for (const auto& [left, text] : cases) EXPECT_EQ(timeLeftText(int(std::time(nullptr)) + 9 * HOUR + left), text);
  // Subtracting the current time from this in an int would overflow, so the lowest value gets a
  // case of its own.
  EXPECT_EQ(timeLeftText(INT_MIN), "");
  unsetenv("TZ"), tzset();
}

TEST_F(Presents, ARunAsksForNothingTwiceAndPassesOverWhatHasNoRoom) {
  using Type = PresentType;
  const std::deque<CPresentData> held = {
      {.m_PresentUID = 1, .m_sPresentType = Type::Fellow},
      {.m_PresentUID = 2, .m_sPresentType = Type::Fellow},
      {.m_PresentUID = 3, .m_sPresentType = Type::Brem},
      {.m_PresentUID = 4, .m_sPresentType = Type::Coupon},
      {.m_PresentUID = 5, .m_sPresentType = Type::Item, .m_PresentCID = int(itemNamed("honey_jar"))}};
  // Plays a whole run in which each request is refused, with the listed codes first and REFUSED
  // after them. Nothing is ever removed from held, so the run itself must remember what it has
  // asked for, or the loop would not end. The result is the UIDs in order, followed by the run's
  // closing code.
  const auto asked = [&](std::initializer_list<int> refusals) {
    AcceptAllRun run;
    run.begin();
    std::string uids;
    auto refusal = refusals.begin();
    while (const CPresentData* const next = run.next(held)) {
      uids += std::to_string(next->m_PresentUID) + ' ';
      run.noteRefusal(next->m_PresentUID, refusal == refusals.end() ? REFUSED : *refusal++);
    }
    return uids + std::to_string(run.end());
  };
  EXPECT_EQ(asked({}), "1 2 3 4 5 -29970");
  // The code is met at present 1, a Fellow, so present 2 of the same type is passed over.
  EXPECT_EQ(asked({-29170}), "1 3 4 5 -29970");
  // This one rules out more: after present 1 the run skips the Fellow, the Brem and the Coupon and
  // asks just for the Item.
  EXPECT_EQ(asked({-29972}), "1 5 -29970");
  // The third and fourth codes meet presents 3 and 4, and neither has another of its type behind
  // it to skip.
  EXPECT_EQ(asked({REFUSED, REFUSED, -31154, -29170}), "1 2 3 4 5 -29970");
}

}  // namespace
