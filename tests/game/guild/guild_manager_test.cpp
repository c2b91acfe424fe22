/*
 * Checks how the guild's members are sorted, and how they count as new until the player has seen
 * them. The first test hands rows straight to SortMemberList() and reads the names back as one
 * string. The second fills the guild model, has the server push member lists, and compares
 * NewCount() with the alarms on the navigation nodes. kv_RenewClientStates() plays the restart
 * there, so what was seen has to outlast it.
 */
#include "game/guild/guild_manager.h"

#include "data/enums/screen_types.h"
#include "game/guild/guild_member_row.h"
#include "game/menu/navi_manager.h"
#include "objects/client_state.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/guild_messages.h"
#include "support/journeys/town_robot.h"
#include "support/stages/player_stage.h"

namespace {

using Rank = GuildMemberLevelType;

CGuildMember member(std::uint32_t id, std::string name, int rank = Rank::Regular, bool isOnline = false, int level = 1,
                    int lastLogin = 0) {
  return {.m_GuildMemberId = id,
          .m_sGuildMemberLevel = rank,
          .m_wstrUserName = std::move(name),
          .m_sLevel = level,
          .m_bIsOnline = isOnline,
          .m_nLastLoginTime = lastLogin};
}

kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

TEST(GuildMembers, StandInTheirOrder) {
  const PlayerStage stage;
  // The model has to know the player's own row before the sorting, since that row goes to the
  // front whatever its rank.
  guild().OnRecvMemberList({.m_GuildMembersVec = {member(9, kv_UserDB::UserStatusModel().UserName())}});
  std::vector<kv_Ref<GuildMember_Data>> list;
  for (const CGuildMember& row :
       {member(1, "stranger", 5, true, 99), member(2, "earlier", Rank::Regular, true, 7, 100),
        member(3, "later", Rank::Regular, true, 7, 200), member(4, "high", Rank::Regular, true, 8),
        member(5, "away", Rank::Regular, false, 99), member(6, "manager", Rank::Manager),
        member(7, "master", Rank::Master), member(9, "player")})
    list.push_back(kv_Make<GuildMember_Data>(row));
  qd_GuildManager::SortMemberList(list);
  std::string order;
  for (const auto& row : list) order += row->DATA().m_wstrUserName + " ";
  // After the player's own row comes rank, then being online, then level, then the later login. So
  // "away" at level 99 stands behind "earlier" at level 7, and "stranger" with rank 5 comes last
  // although online at level 99.
  EXPECT_EQ(order, "player master manager high later earlier away stranger ");
}

TEST(GuildMembers, AreNewUntilTheyWereSeenAlsoAfterARestart) {
  TownRobot robot;
  robot.signIn("veteran");
  const auto arrive = [&](std::initializer_list<CGuildMember> members) {
    const std::string own = kv_UserDB::UserStatusModel().UserName();
    guild().OnRecvInfo({.m_wstrGuildName = "Herons", .m_sMemberCount = 3, .m_sMaxMemberCount = 20});
    CPacket_GUILD_MEMBER_LIST_RES list{.m_GuildMembersVec = members};
    // The player's own row is in the list too but does not count as new, so three rows give a
    // count of 2.
    list.m_GuildMembersVec.push_back(member(5001, own));
    robot.server.push("veteran", list);
    robot.server.settle();
  };
  const auto alarms = [] {
    std::string on;
    for (const int key :
         {NaviNodeId::HOME_GUILD, NaviNodeId::CITY_GUILD, NaviNodeId::WORLD_GUILD, NaviNodeId::GUILD_MENU})
      if (const NaviNode* const node = NaviManager::INSTANCE().GetNode(key); node && node->Alarm())
        on += std::to_string(key) + " ";
    return on;
  };
  guild().ClearAll();
  kv_RenewClientStates();
  arrive({member(5002, "Ivy"), member(5003, "Moss")});
  EXPECT_EQ(qd_GuildManager::NewCount(), 2u);
  EXPECT_EQ(alarms(), "172 173 174 179 ");

  guild().OnRecvKick({0, 5003});
  EXPECT_EQ(qd_GuildManager::NewCount(), 1u);
  guild().OnRecvDropOut({});
  EXPECT_EQ(qd_GuildManager::NewCount(), 0u);
  // The count drops at once, but the alarms are given a moment to follow.
  robot.wait(50);
  EXPECT_EQ(alarms(), "") << "the towns hear of it";

  kv_RenewClientStates();
  // Ivy was in the first list as well, but nothing has marked her as seen yet, so the restart
  // leaves her new.
  arrive({member(5002, "Ivy")});
  EXPECT_EQ(qd_GuildManager::NewCount(), 1u) << "not seen in the last run either";
  qd_GuildManager::UnMarkNewMemberNoti();
  EXPECT_EQ(qd_GuildManager::NewCount(), 0u);
  EXPECT_EQ(alarms(), "");
  kv_RenewClientStates();
  arrive({member(5002, "Ivy"), member(5004, "Wren")});
  EXPECT_EQ(qd_GuildManager::NewCount(), 1u) << "only Wren";
}

}  // namespace
