#pragma once

#include "player/social/guild_model.h"
#include "player/user_db.h"

// What the client keeps about the guild beside the player's data. So far it keeps nothing.
namespace qd_GuildManager {

inline bool IsJoinedGuild() {
  const kv_GuildModel& guild = kv_UserDB::GuildModel();
  return !guild.GuildName().empty() && guild.MemberCount() != 0 && guild.MemberCountMax() != 0;
}

inline void UpdateNewMemberNoti() {}  // the marks on the guild's navigation buttons

}  // namespace qd_GuildManager
