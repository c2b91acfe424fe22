/*
 * Takes the server's fishing answers and hands each to whoever keeps its result. Catches, records
 * and the lure go into the player's models, whether or not the fishing scene runs. The answer to
 * the place check decides between opening that scene and going home, and the answers to a cast and
 * a catch go to the running Step_Fishing.
 */
#include "game/fishing/fishing_hooks.h"

#include "game/fishing/step_fishing.h"
#include "game/places/mission_requests.h"
#include "game/scenes/popup_helper.h"
#include "game/town/way_home.h"
#include "player/pastimes/fishing_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fishing_messages.h"

namespace SOCKET_FISHING {
namespace {

// --- What the player has caught, and with which lure. Nobody has asked for the first two by hand, so a refusal of them
// is silent. ---

void Recv_FISHING_INFO_RES(const CPacket_FISHING_INFO_RES& answer) {
  if (answer.m_sErrorCode == 0) kv_UserDB::FishingModel().UpdateFishInfoList(answer);
}

void Recv_FISHING_FISH_BEST_RECORD_INFO_RES(const CPacket_FISHING_FISH_BEST_RECORD_INFO_RES& answer) {
  if (answer.m_sErrorCode == 0) kv_UserDB::FishingModel().UpdateBestRecordInfo(answer);
}

void Recv_FISHING_UPDATE_FISH_NOTIFY(const CPacket_FISHING_UPDATE_FISH_NOTIFY& notice) {
  kv_UserDB::FishingModel().UpdateFishInfo(notice.m_FishData);
}

// The model changes only once the server has agreed, so a refused lure leaves the present one in
// place.
void Recv_FISHING_CHANGE_LURE_RES(const CPacket_FISHING_CHANGE_LURE_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) kv_UserDB::UserStatusModel().UpdateEquipLure(answer);
}

// --- The play ---

void Recv_FISHING_PLACE_CHECK_REQUIRE_RES(const CPacket_FISHING_PLACE_CHECK_REQUIRE_RES& answer) {
  // The result of end() decides whether the answer still counts, so a late one neither leads home
  // nor opens the place.
  if (!kv_MissionHelper::wayOut().end()) return;  // the player has given it up
  if (answer.m_sErrorCode != 0) leadHome(answer.m_sErrorCode, false);
  else Step_Fishing::SwitchStepToFishing(answer.m_FishingPlaceCID);
}

void Recv_FISHING_CASTING_RES(const CPacket_FISHING_CASTING_RES& answer) {
  // The player may have left the water before the answer comes; running() is then null and the
  // answer is dropped.
  if (Step_Fishing* const play = Step_Fishing::running()) play->OnRecvCasting(answer);
}

void Recv_FISHING_CATCH_FISH_RES(const CPacket_FISHING_CATCH_FISH_RES& answer) {
  if (Step_Fishing* const play = Step_Fishing::running()) play->OnRecvCatchFish(answer);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_FISHING_INFO_RES, Recv_FISHING_FISH_BEST_RECORD_INFO_RES, Recv_FISHING_UPDATE_FISH_NOTIFY,
                    Recv_FISHING_CHANGE_LURE_RES, Recv_FISHING_PLACE_CHECK_REQUIRE_RES, Recv_FISHING_CASTING_RES,
                    Recv_FISHING_CATCH_FISH_RES);
}

}  // namespace SOCKET_FISHING
