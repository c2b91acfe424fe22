#include <algorithm>

#include "game/battle/players/multiplayer/multi_user.h"
#include "game/battle/step_mission_play.h"

// The other users of a multi mission, their numbers, and everybody's partner.

void Step_MissionPlay::SetOtherUserNumber(const MultiUser& user) {
  SetOtherUser(user.ID(), user.m_userNumber, user.m_cUser.value_or(CUserData()),
               user.m_cEquipItem ? int(user.m_cEquipItem->m_cid) : 0);
}

void Step_MissionPlay::SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid) {
  m_multiInfo.push_back({id, number, data, weaponItemCid});
}

void Step_MissionPlay::ForEach_OtherUserInfo(const std::function<bool(const CUserData&, int)>& visit) const {
  for (const MultiUserInfo& user : m_multiInfo)
    if (!visit(user.UserData, user.WeaponItemCID)) return;
}

bool Step_MissionPlay::IsDisconnectUser(std::uint32_t id) const {
  return std::ranges::find(m_disconnectUserID, id) != m_disconnectUserID.end();
}

void Step_MissionPlay::SetOtherUserInfo(Net_User&) {}
void Step_MissionPlay::SetUserHeadUpNumber() {}
void Step_MissionPlay::CreatePlayerPartnerFellow() {}
void Step_MissionPlay::CreateMultiUserPartnerFellow(Net_User&) {}
void Step_MissionPlay::CreateFellowSwitchButton() {}
void Step_MissionPlay::SetVisibleSkillGroup(Net_User*, bool, bool) {}
