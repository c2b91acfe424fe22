// Friends and the guild.

#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "data/enums/screen_types.h"
#include "player/social/friend_model.h"
#include "player/social/friend_skill_table.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "protocol/messages/friend_messages.h"
#include "support/stages/player_stage.h"

namespace {

class Friends : public testing::Test, public PlayerStage {
 protected:
  Friends() { events.hear(kv_EventType_Friend::UPDATE_FRIEND_LIST); }
  // The wait is in seconds from the moment the list arrives.
  static CFriendData person(std::string name, std::uint32_t status, int wait = 0) {
    return {.m_usFriendStatus = status,
            .m_wstrUserName = name,
            .m_PCCID = 1,
            .m_nClass = ClassCID::names().value("swordsman"),
            .m_nSkillRemainTime = wait};
  }
  // Name, status, and the seconds until the skill can be borrowed.
  std::string list() const {
    std::string text;
    model.ForEach([&](const FriendDataEx& record) {
      // The model stores the time at which the skill is free again, in seconds, while the real
      // clock gives milliseconds. The difference is what is still to wait.
      const auto wait = record.GetFriendSkillReusedTime() - qd_TimeHelper::GetRealTickCount() / 1000;
      text += record.m_wstrUserName + std::to_string(record.m_usFriendStatus) + ":" + std::to_string(wait) + " ";
      // Returning true goes on to the next record.
      return true;
    });
    return text;
  }
  kv_FriendModel& model = kv_UserDB::FriendModel();
};

// The second field tells whether a list holds changes or everything.
TEST_F(Friends, ChangesAreMergedByNameAndAWholeListReplaces) {
  // The entry with status 0 and the one with a status but no name are both left out.
  model.InitFriendList({0, false, {person("a", 5, 100), person("b", 5, 100), person("c", 2), person("none", 0), {5}}});
  clock.advance(30000);
  // Friend a is not mentioned and stays, with 100 - 30 = 70 seconds left; b takes the new status
  // and wait; c is deleted by status 6, and d, unknown until now, is not added with it. The failed
  // answer after this changes nothing and is not announced.
  model.InitFriendList({0, true, {person("b", 4, 600), person("c", 6), person("d", 6), person("e", 2)}});
  model.InitFriendList({-1, false});
  EXPECT_EQ(list(), "a5:70 b4:600 e2:0 ");
  EXPECT_EQ(events.take(), "updatefriendlist updatefriendlist ");
  EXPECT_FALSE(model.IsExist("c"));
  EXPECT_FALSE(model.IsAcceptExist("e"));
  EXPECT_EQ(model.GetStatusCount(FriendStatusType::Deleted), 0);
  // Lowers the "new" variants to their seen ones: 4 becomes 5 and 2 becomes 3.
  model.RemoveNewMarkAll();
  EXPECT_EQ(list(), "a5:70 b5:600 e3:0 ");

  // Names can occur more than once, told apart here by their waits. Accepting takes the first x
  // and turns it from 2 to 4, rejecting removes the last one, and the middle one is left.
  model.InitFriendList({0, false, {person("x", 2, 1), person("x", 2, 2), person("x", 2, 3)}});
  model.AcceptContact("x");
  model.RejectContact("x");
  EXPECT_EQ(list(), "x4:1 x2:2 ");
  events.take();
  // Names are compared with their case, so "X" matches nobody and no event is raised.
  model.AcceptContact("X"), model.RejectContact("X"), model.RemoveFriend("X");
  EXPECT_EQ(events.take(), "");
}

TEST_F(Friends, AVisitorMayChangeTheLists) {
  model.InitFriendList({0, false, {person("a", 5), person("b", 5), person("c", 5)}});
  model.ForEach([&](const FriendDataEx& record) {
    // The record is removed before its name is read in the next line, so it has to stay valid
    // until the visitor returns. The false for b then ends the walk before c.
    model.RemoveFriend(record.m_wstrUserName);
    return record.m_wstrUserName != "b";
  });
  EXPECT_EQ(list(), "c5:0 ");

  model.RecvUpdateRandomUserList({0, {{.m_wstrOtherUserName = "r"}, {.m_wstrOtherUserName = "s"}}});
  model.ForEach_RandomUser([&](const COtherUserData& user) {
    // Choosing a random user takes them off the list being walked, so the walk must bear that and
    // still reach s.
    model.SetFriendSkillUser(user.m_wstrOtherUserName);
    return true;
  });
  EXPECT_FALSE(model.IsExist_RandomUser("s"));
}

// The calls come in this order: choose the lender, activate the data, mark the skill as activated,
// report it as used.
TEST_F(Friends, ASkillIsLentForOneUseAndThenItsLenderMustWait) {
  model.InitFriendList({0, false, {person("a", 5)}});
  // Here "a" is a friend and a random user at once; the skill follows from the friend's class,
  // swordsman. Class 9999 has no skill.
  model.RecvUpdateRandomUserList({0, {{.m_wstrOtherUserName = "a"}, {.m_nClass = 9999, .m_wstrOtherUserName = "r"}}});
  model.SetFriendSkillUser("a");
  EXPECT_FALSE(model.CanUseActiveFriendSkill());
  model.SetActivateFriendSkillData();
  EXPECT_TRUE(model.CanUseActiveFriendSkill());
  const int skill = model.GetActiveFriendSkillData()->skillcid;
  EXPECT_EQ(SkillCID::names().name(skill), FriendSkillTable::Skill_Swordman);
  EXPECT_TRUE(FriendSkillTable::IsFirendSkill(skill));
  EXPECT_EQ(FriendSkillTable::ConvSkillCID(0), -1);

  // One activation uses up the loan, even before the server has answered with the wait.
  model.SetFriendSkillActivated();
  EXPECT_FALSE(model.CanUseActiveFriendSkill());
  clock.advance(60000);
  // The 900 seconds count from this call, so the 60 that passed since the activation are not taken
  // off.
  model.SetFriendSkillUsed(900);
  EXPECT_EQ(list(), "a5:900 ");
  EXPECT_FALSE(model.IsExist_RandomUser("a"));

  // Choosing another lender drops the old data at once. For a class without a skill the activation
  // still yields data, but with skill -1 and not usable.
  model.SetFriendSkillUser("r");
  EXPECT_EQ(model.GetActiveFriendSkillData(), nullptr);
  model.SetActivateFriendSkillData();
  EXPECT_EQ(model.GetActiveFriendSkillData()->skillcid, -1);
  EXPECT_EQ(model.GetActiveFriendSkillData()->useflag, false);
}

class Guild : public testing::Test, public PlayerStage {
 protected:
  using Event = kv_EventType_Guild;
  Guild() {
    // The player's name has to be known before the member list comes, as it tells which member is
    // the player. Listening starts last, so that the events of this setup stay out of the tests.
    kv_UserDB::UserStatusModel().InitUserData({{.m_wstrUserName = "me"}});
    deliver(CPacket_GUILD_INFO_RES{0, "Otters", "Hello", 1, 3, 20});
    model.OnRecvMemberList({0, 6, {{1, 9, "me"}, {3, 9, "c"}, {4, 1, "d"}}});
    events.hear(Event::UPDATE_INFO, Event::UPDATE_MEMBER_LIST, Event::KICK, Event::DROPOUT, Event::DESTROY,
                Event::JOIN);
  }
  // The map goes by member id, so the text is in that order whatever order the server sent.
  std::string members() const {
    std::string text;
    for (const auto& [id, member] : model.MemberList())
      text += member.m_wstrUserName + std::to_string(member.m_sGuildMemberLevel) + " ";
    return text;
  }
  kv_GuildModel& model = kv_UserDB::GuildModel();
};

TEST_F(Guild, MembersAreMergedAndOnlyAListChangesThePlayersRank) {
  // The first list holds members to add or change, the second those to remove: c goes, and the
  // unknown 99 is ignored.
  model.OnRecvMemberList({0, 7, {{4, 2, "d"}, {2, 9, "b"}}, {{3}, {99}}});
  // This lowers the player's entry to level 2, but MemberLevel still answers 9, the level from the
  // last list.
  model.OnRecvSetMemberLevel({0, 1, 2});
  // This answer names its member instead of giving an id, so the member is looked up by name.
  model.OnRecvMemberInfo({0, false, {.m_sLevel = 30, .m_wstrOtherUserName = "b"}});
  EXPECT_EQ(members(), "me2 b9 d2 ");
  EXPECT_EQ(model.MemberList().at(2).m_sLevel, 30);
  EXPECT_EQ(std::tuple(model.MemberListRevision(), model.MemberID(), model.MemberLevel()), std::tuple(7u, 1u, 9));

  events.take();
  // A kick of an unknown member changes nothing but is announced like the real one after it.
  model.OnRecvKick({0, 99});
  model.OnRecvKick({0, 2});
  EXPECT_EQ(events.take(), "guildupdatememberlist guildupdatememberlist ");
  EXPECT_EQ(members(), "me2 d2 ");
}

TEST_F(Guild, RefusalsChangeNothing) {
  model.OnRecvDestroy({-1}), model.OnRecvDropOut({-1}), model.OnRecvKick({-1, 3}), model.OnRecvMemberList({-1, 9});
  model.OnRecvGuildMessage({-1, "Bye"}), model.OnRecvSetMemberLevel({-1, 3, 1}), model.OnRecvCreate({-1, "Voles"});
  // The last two carry no error code: an invitation that was declined, and a notice whose kick
  // flag is not set. They have to leave everything alone as well.
  model.OnRecvInviteResponse({-1, true}), model.OnRecvInviteResponse({0, false}), model.OnRecvKickNotify({});
  EXPECT_EQ(events.take(), "");
  EXPECT_EQ(model.GuildName() + model.GuildMsg() + members(), "OttersHellome9 c9 d1 ");
}

TEST_F(Guild, EveryWayOutForgetsTheMembersButNotAnInvitation) {
  const std::pair<std::function<void()>, const char*> ways[] = {
      {[&] { model.OnRecvKickNotify({.m_bisKick = true}); }, "guildkick "},
      {[&] { model.OnRecvDropOut({}); }, "guilddropout "},
      {[&] { model.OnRecvDestroy({}); }, "guilddestroy "},
      {[&] {
         // A failed answer clears the guild even though it carries a name.
         deliver(CPacket_GUILD_INFO_RES{-1, "Otters"});
       },
       "guildupdateinfo "},
      {[&] { deliver(CPacket_GUILD_INFO_RES{}); }, "guildupdateinfo "},  // after a reconnection
  };
  // Set once before the loop, so it has to outlast all five ways out.
  model.OnRecvInviteNotify({"Voles"});
  for (const auto& [leave, event] : ways) {
    // The members come before the guild here. The revision of 6 shows that an answer naming a
    // guild does not throw away a list that is already there.
    model.OnRecvMemberList({0, 6, {{1, 9, "me"}}});
    deliver(CPacket_GUILD_INFO_RES{0, "Otters"});
    EXPECT_EQ(model.MemberListRevision(), 6u);
    events.take();
    leave();
    // Each way out raises exactly one event, with no separate one for the emptied member list.
    EXPECT_EQ(events.take(), event);
    EXPECT_EQ(model.GuildName() + members(), "");
    EXPECT_EQ(model.MemberListRevision(), 0u);
  }
  EXPECT_TRUE(model.CheckInviteGuildName("Voles"));
}

}  // namespace
