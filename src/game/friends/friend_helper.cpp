#include "game/friends/friend_helper.h"

#include "base/time/utc_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/client/message_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/actors/players/net_user.h"
#include "game/menu/hud_manager.h"
#include "game/scenes/popup_helper.h"
#include "player/social/friend_model.h"
#include "player/social/friend_skill_table.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "resource/resource_factory.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"
#include "world/entities/entity_factory.h"
#include "world/entities/entity_helper.h"
#include "world/entities/uid_range.h"

namespace FriendHelper {
namespace {

// Whoever has loaded asks for clothes, so these have come by the second event.
void showOnceDressed(Net_User& actor) {
  actor.setVisible(false);
  kv_ResourceFactory::ReserveEvent({&actor, [&actor] {
                                      kv_ResourceFactory::ReserveEvent({&actor, [&actor] { actor.setVisible(true); }});
                                    }});
}

constexpr int UNTOLD = -27195;

const kv_TextL10N& texts() { return kv_TextL10N::INST(); }

std::string unknownError(int code) { return texts().GetFormat(kv_ConstTIDs::FRIENDHELPER_ERR_UNKNOWN, code); }

}  // namespace

// The HUD is made by the first place, which asks for this, too.
void UpdateAlarmDisplay() {
  if (!HudManager::exists()) return;
  const kv_FriendModel& friends = kv_UserDB::FriendModel();
  const int news = friends.GetStatusCount(FriendStatusType::Accept_Request_New) +
                   friends.GetStatusCount(FriendStatusType::Receive_Request_New);
  if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::FRIENDS))
    item->setNotiCount(std::uint32_t(news));
}

bool TryRefreshFriendList(bool bUpdate) {
  const std::int64_t age = qd_TimeHelper::GetRealTickCount() - kv_UserDB::FriendModel().GetBeforeRefreshTick();
  if (age <= kv_ConstVars::FRIENDHELPER_TIME_REFRESH_FRLIST) return false;
  if (kv_NetSendLocker::INST().IsLock<CPacket_FRIEND_INFO_REQ>()) return false;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_INFO_REQ{bUpdate});
  return true;
}

bool ReqRandomUserList() { return kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_LIST_REQ{}); }

// --- What a refusal says ---

bool PopupError(int sErrorCode, const std::string& friendName) {
  if (sErrorCode == 0 || sErrorCode == UNTOLD) return false;
  if (PopupHelper::OpenErrorMsgPopup(sErrorCode) || !kv_PopupManager::INST) return true;
  kv_DialogCloser closer;
  const bool looksPositive = false;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1("", ConvErrorMessage(sErrorCode, friendName),
                                                                texts().Get(kv_ConstTIDs::BTN_CLOSE), closer.closing(),
                                                                {}, nullptr, {.buttonType = looksPositive}));
  return true;
}

std::string ConvErrorMessage(int sErrorCode, const std::string& friendName) {
  using TID = kv_ConstTIDs;
  const std::string name = kv_TextMarkup::plain(friendName);
  switch (sErrorCode) {
    case 0:
      return {};
    case UNTOLD:
      return std::to_string(sErrorCode);
    case -27198:
    case -27196:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_NOTFOUND, name);
    case -27197:
      return texts().Get(TID::FRIENDHELPER_ERR_LIMITOVER);
    case -27193:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_ALREADY_EXIST, name);
    case -27191:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_RECV_CONTACT_REQUEST, name);
    case -31992:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_ALREADY_CONTACT_REQUEST, name);
    case -31991:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_CONTACT_RESULT_FULL, name);
    case -31989:
      return texts().GetFormat(TID::FRIENDHELPER_ERR_FRIEND_REQUEST_FULL, name);
    case OWN_CODE:
      if (const auto* const row = kv_DataFactory::ErrorMessgeInfo().Get(OWN_CODE))
        return texts().GetFormat(std::uint32_t(row->m_nError_TID), name);
      return unknownError(sErrorCode);
    case -27188:
      return texts().Get(TID::FRIENDHELPER_ERR_NOT_REMOVE_ACCEPT_DAY);
    case -27189:
      return texts().Get(TID::FRIENDHELPER_ERR_NOT_CONTACT_SELF);
    default:
      return unknownError(sErrorCode);
  }
}

std::string GetLastLoginTimeString(int nLastLoginTime) {
  using TID = kv_ConstTIDs;
  constexpr double TWELVE_MONTHS = 12.0 * qd_UTCHelper::MONTH;
  const double span = std::floor(qd_UTCHelper::RemoteHowlongUTCSeconds(nLastLoginTime));
  if (span < qd_UTCHelper::DAY) return texts().Get(TID::FRIENDLASTLOGIN_DAY);
  const auto ago = [](std::uint32_t text, int count) { return texts().GetFormat(text, std::to_string(count)); };
  if (span < qd_UTCHelper::MONTH) return ago(TID::FRIENDHELPER_BEFORE_DAYS, qd_UTCHelper::GetDayFromUTCSeconds(span));
  if (span <= TWELVE_MONTHS) return ago(TID::FRIENDHELPER_BEFORE_MONTH, qd_UTCHelper::GetMonthFromUTCSeconds(span));
  // A year has some days more than twelve months.
  return ago(TID::FRIENDHELPER_BEFORE_YEARS, std::max(qd_UTCHelper::GetYearFromUTCSeconds(span), 1));
}

int pointsFor(bool isFriend, const kv_MissionExInfoType* mission) {
  const kv_ConstantTable& table = kv_ConstantTable::INST();
  if (!isFriend) return table.m_nFrined_Point_GiveSingleMission;
  return mission && mission->m_eMultiPlay == MissionPlayType::Multi ? table.m_nFriend_Point_MultiMission
                                                                    : table.m_nFriend_Point_SingleMission;
}

COtherUserData profileOf(const CUserData& user, int weaponCid) {
  return {.m_nClass = user.m_nClass,
          .m_sClassLevel = user.m_sClassLevel,
          .m_sLevel = user.m_sLevel,
          .m_sGender = user.m_sGender,
          .m_wstrOtherUserName = user.m_wstrUserName,
          .m_wstrComment = user.m_wstrComment,
          .m_nEquipWeaponItemCID = ItemCID(weaponCid),
          .m_sDragonLv = user.m_sDragonLv,
          .m_sDragonTier = user.m_sDragonTier};
}

COtherUserData profileOf(const CFriendData& user) {
  COtherUserData profile{.m_wstrOtherUserName = user.m_wstrUserName,
                         .m_wstrComment = user.m_wstrComment,
                         .m_bIsPYX_User = user.m_bIsPYX_User,
                         .m_bIsOnline = user.m_bIsOnline};
  kv_CopyProfile(profile, user);
  return profile;
}

kv_Ref<Net_User> Create_FriendSkillUserFromPacket(const CPacket_FRIEND_SKILL_BEGIN_RES& who) {
  if (!qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(who.m_ClassCID), who.m_Gender))
    return nullptr;
  const auto actor = kv_MakeEntity<Net_User>(who.m_UserUID, who.m_PcCID, who.m_ClassCID, who.m_BaseLevel,
                                             who.m_ClassLevel, who.m_Gender, who.m_wstrUserName);
  if (!actor) return nullptr;
  actor->SetShowHeadUpGauge(false);
  actor->setVisibleShadow(false);
  const auto* const looks = kv_DataFactory::VskillInfo().Get(who.m_SkillCID);
  if (looks && !looks->m_TotemModel.empty() && actor->Load(looks->m_TotemModel)) {
    showOnceDressed(*actor);
    return actor;
  }
  actor->dispose();
  return nullptr;
}

kv_Ref<Net_User> Create_FriendSkillUserFromUserDB() {
  const kv_FriendModel& friends = kv_UserDB::FriendModel();
  if (!friends.CanUseActiveFriendSkill()) return nullptr;
  const FriendSkillUserData& lender = *friends.GetActiveFriendSkillData();
  const auto* const row = kv_DataFactory::Class().Get(lender.classcid);
  if (!row) return nullptr;
  return Create_FriendSkillUserFromPacket({.m_SkillCID = FriendSkillTable::ConvSkillCID(row->m_Class_Info.m_eClass),
                                           .m_UserUID = kv_UID_RANGE::NewNextEmptyUID(EntityType::USER),
                                           .m_PcCID = lender.pccid,
                                           .m_ClassCID = lender.classcid,
                                           .m_ClassLevel = lender.classlv,
                                           .m_BaseLevel = lender.baselv,
                                           .m_Gender = lender.gender,
                                           .m_wstrUserName = "friendSkill_DummyUser"});
}

}  // namespace FriendHelper
