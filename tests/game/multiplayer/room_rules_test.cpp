/*
 * Checks the rules of a waiting room without any screen or server: who sits where as users enter,
 * leave and take the lead, and how long the countdown and the leader's wait last. The times run on
 * a test clock that moves only when a test advances it.
 */
#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "game/multiplayer/room_clock.h"
#include "game/multiplayer/room_members.h"
#include "platform/clock.h"

namespace {

TEST(RoomMembers, HaveOneSeatEach) {
  RoomMembers members;
  const auto enter = [&](char user, bool leads = false) { return [&, user, leads] { members.enter(user, leads); }; };
  const auto leave = [&](char user) { return [&, user] { members.leave(user); }; };
  const auto lead = [&](char user) { return [&, user] { members.lead(user); }; };
  // Each text is the leader, a space and the three visitors. When "c" takes the lead, "b" gets the
  // seat that "c" had, so "b -cd" becomes "c -bd". A leader who enters as a visitor leaves the
  // lead empty.
  const std::pair<std::function<void()>, const char*> steps[] = {
      {enter('a'), "- a--"}, {enter('b', true), "b a--"}, {enter('c'), "b ac-"}, {enter('a'), "b ac-"},
      {enter('d'), "b acd"}, {enter('e'), "b acd"},  // the room is full
      {leave('a'), "b -cd"}, {lead('x'), "b -cd"},        {leave('x'), "b -cd"}, {lead('c'), "c -bd"},
      {leave('c'), "- -bd"}, {lead('d'), "d -b-"},        {enter('d'), "- db-"}, {enter('b', true), "b d--"},
  };
  for (const auto& [step, expected] : steps) {
    step();
    std::string seats{char(members.leader()), ' ', char(members.visitor(0)), char(members.visitor(1)),
                      char(members.visitor(2))};
    std::ranges::replace(seats, '\0', '-');
    EXPECT_EQ(seats, expected) << "step " << &step - &steps[0].first;
  }
}

struct RoomTimes : testing::Test {
  RoomTimes() { qd_TimeHelper::reset(); }
  int leftAfter(int seconds) {
    time.advance(seconds * 1000);
    return clock.secondsLeft();
  }
  platform::TestClock time;
  RoomClock clock;
};

TEST_F(RoomTimes, TheCountdownWaitsForWhoeverPicks) {
  clock.start();
  EXPECT_EQ(clock.secondsLeft(), 5);
  clock.beginPicking(1);
  EXPECT_EQ(leftAfter(1), 4) << "too late to make it longer";

  // Someone picking before the start makes it 15 seconds, so 12 are left after three. Ending for
  // user 3, who never began, changes nothing, and when the last picker is done the rest is cut to
  // 5.
  clock.beginPicking(2);
  clock.start();
  EXPECT_EQ(leftAfter(3), 12);
  clock.endPicking(1);
  clock.endPicking(3);
  EXPECT_EQ(clock.secondsLeft(), 12);
  clock.endPicking(2);
  EXPECT_EQ(clock.secondsLeft(), 5);

  clock.beginPicking(1);
  clock.start();
  EXPECT_EQ(leftAfter(11), 4);
  clock.endPicking(1);
  EXPECT_EQ(clock.secondsLeft(), 4) << "it never gets longer";
}

TEST_F(RoomTimes, TheLeaderHasFiveMinutesToStart) {
  clock.leaderWaits();
  time.advance(200000);
  clock.leaderWaits();  // as leader again, which gives no more time
  // 200000 and 99999 ms make one less than the five minutes, counted from the first call.
  time.advance(99999);
  EXPECT_FALSE(clock.isLeaderLate());
  time.advance(1);
  EXPECT_TRUE(clock.isLeaderLate());
  clock.start();
  // Once the countdown has started, the leader's wait cannot begin again.
  clock.leaderWaits();
  time.advance(300000);
  EXPECT_FALSE(clock.isLeaderLate() || clock.isLeaderWaiting());
}

}  // namespace
