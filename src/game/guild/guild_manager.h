#pragma once

#include <cstdint>
#include <vector>

#include "objects/call.h"
#include "objects/ref.h"

class GuildMember_Data;
struct CPacket_GUILD_INFO_RES;

// The guild beside the player's data: its requests, who of the members is new to the player, and the members' order.
namespace qd_GuildManager {

bool IsJoinedGuild();
bool isLeader();  // the player is its master or a manager

// The member counts come with the information, the player's own rank with the member list.
void SendGuildInfo(bool isSendMemberList = false);  // true: its answer is followed by the other request
void SendGuildMemberList();                         // what has changed since the last one
void OnRecvGuildInfo(const CPacket_GUILD_INFO_RES& answer);

// A member is new until the player has left the list of members, also in later runs. Whoever leaves the guild no longer
// counts.
void MarkNewMemberNoti();
void UnMarkNewMemberNoti();
std::uint32_t NewCount();
void UpdateNewMemberNoti();  // on the menu's buttons, and on the open guild menu

// The player first, then by rank, online before offline, by level and by the last login.
void SortMemberList(std::vector<kv_Ref<GuildMember_Data>>& list);

void tell(std::uint32_t textTid, kv_Call<> then = nullptr);  // in a dialog
void tellExpulsion();                                        // in a town: once, if the player was sent away

}  // namespace qd_GuildManager
