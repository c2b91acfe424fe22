#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/fishing/fishing_helper.h"
#include "game/results/mission_requests.h"
#include "game/scenes/etc_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "rules/missions/mission_helper.h"

// The ways out of the home town. The scene that follows is made by the hook of the server's answer.

namespace {

void say(std::uint32_t textId) { EtcHelper::PrintIndicatingMessage(kv_TextL10N::INST().Get(textId)); }

void switchServer(int playType) {
  if (playType == MissionPlayType::Single) kv_NetworkUtil::SwitchVirtualServer();
  else kv_NetworkUtil::SwitchRealServer();
}

}  // namespace

bool Step_Hometown::OnStartMission(int missionCId) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCId);
  if (!mission || !kv_MissionHelper::CheckAPLack(missionCId)) return false;
  if (kv_UserDB::UserStatusModel().Brem() < mission->m_Condition.m_nEntering_Brem)
    return say(kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_BREM), false;
  if (kv_MissionHelper::CheckMissionEnteringCondition(*mission) != 0)
    return say(kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_CONDITION), false;
  const int playType = mission->m_eMultiPlay;
  if (playType != MissionPlayType::Single && playType != MissionPlayType::Multi) return false;

  kv_UserDB::FriendModel().SetActivateFriendSkillData();
  const auto ask = [missionCId, playType] {
    kv_MissionHelper::Send_CheckRequireMissionReq(std::uint32_t(missionCId), playType);
    switchServer(playType);
  };
  qd_LoadingBarHelper::StartLoading(ask, nullptr, false, missionCId);
  return true;
}

bool Step_Hometown::OnStartFishing(int fishingCId) {
  const kv_FishingPlaceInfoType* const place = kv_DataFactory::FishingPlaceInfo().Get(fishingCId);
  if (!place) return false;
  if (kv_FishingHelper::CheckFishingEnteringCondition(*place) != 0)
    return say(kv_ConstTIDs::STEPHOMETOWN_ERROR_ENTERING_CONDITION), false;
  const auto ask = [fishingCId] { kv_FishingHelper::Send_CheckRequireFishingReq(std::uint32_t(fishingCId)); };
  qd_LoadingBarHelper::StartLoading(ask, nullptr, false, fishingCId);
  return true;
}

bool Step_Hometown::OnGotoMetroPolis(int missionCId) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCId);
  if (!mission) return false;
  const auto ask = [playType = int(mission->m_eMultiPlay)] {
    kv_MissionHelper::Send_GotoMetropolis();
    switchServer(playType);
  };
  qd_LoadingBarHelper::StartLoading(ask, nullptr, false, missionCId);
  return true;
}

void Step_Hometown::PopupWarnningAPLack() { kv_MissionHelper::offerRecharge(); }
