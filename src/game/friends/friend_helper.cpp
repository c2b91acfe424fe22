#include "game/friends/friend_helper.h"

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/battle/players/net_user.h"
#include "game/fillers/panel.h"
#include "player/social/friend_model.h"
#include "player/social/friend_skill_table.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/network_util.h"
#include "world/entities/entity_factory.h"
#include "world/entities/entity_helper.h"
#include "world/entities/uid_range.h"

namespace FriendHelper {
namespace {

kv_Ref<Net_User> create(const CPacket_FRIEND_SKILL_BEGIN_RES& who) {
  if (!qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(who.m_ClassCID), who.m_Gender))
    return nullptr;
  const auto actor = kv_MakeEntity<Net_User>(who.m_UserUID, who.m_PcCID, who.m_ClassCID, who.m_BaseLevel,
                                             who.m_ClassLevel, who.m_Gender, who.m_wstrUserName);
  if (!actor) return nullptr;
  actor->SetShowHeadUpGauge(false);
  actor->setVisibleShadow(false);
  const auto* const looks = kv_DataFactory::VskillInfo().Get(who.m_SkillCID);
  if (looks && !looks->m_TotemModel.empty() && actor->Load(looks->m_TotemModel)) return actor;
  actor->dispose();
  return nullptr;
}

}  // namespace

bool ReqRandomUserList() { return kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_LIST_REQ{}); }

int pointsFor(bool isFriend, const kv_MissionExInfoType* mission) {
  const kv_ConstantTable& table = kv_ConstantTable::INST();
  if (!isFriend) return table.m_nFrined_Point_GiveSingleMission;
  return mission && mission->m_eMultiPlay == MissionPlayType::Multi ? table.m_nFriend_Point_MultiMission
                                                                    : table.m_nFriend_Point_SingleMission;
}

const std::string& skillNameOf(const kv_ClassInfoType& row) {
  const auto* const skill = kv_DataFactory::Skill().Get(FriendSkillTable::ConvSkillCID(row.m_Class_Info.m_eClass));
  return qd_UIDataSettingHelper::localText(skill ? skill->m_Text_Info.m_nName_TID : 0);
}

kv_Ref<Net_User> Create_FriendSkillUserFromPacket(const CPacket_FRIEND_SKILL_BEGIN_RES& answer) {
  return create(answer);
}

kv_Ref<Net_User> Create_FriendSkillUserFromUserDB() {
  const kv_FriendModel& friends = kv_UserDB::FriendModel();
  if (!friends.CanUseActiveFriendSkill()) return nullptr;
  const FriendSkillUserData& lender = *friends.GetActiveFriendSkillData();
  const auto* const row = kv_DataFactory::Class().Get(lender.classcid);
  if (!row) return nullptr;
  return create({.m_SkillCID = FriendSkillTable::ConvSkillCID(row->m_Class_Info.m_eClass),
                 .m_UserUID = kv_UID_RANGE::NewNextEmptyUID(EntityType::USER),
                 .m_PcCID = lender.pccid,
                 .m_ClassCID = lender.classcid,
                 .m_ClassLevel = lender.classlv,
                 .m_BaseLevel = lender.baselv,
                 .m_Gender = lender.gender,
                 .m_wstrUserName = "friendSkill_DummyUser"});
}

}  // namespace FriendHelper
