/*
 * Connects the dragon's packets to the player's data and to the screens. A feeding blocks the
 * farm's input when it is sent; its answer updates the status model first and only then reaches
 * the farm. The same level-up answer also announces a tier rise, and E_PROMOTO_STATE tells the two
 * apart. Notices about a summoned dragon go to the running scene if it can show them, and
 * registerHooks enters all the handlers.
 */
#include "game/growth/dragon/dragon_hooks.h"

#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/party/leaving_fellow.h"
#include "game/scenes/popup_helper.h"
#include "platform/trace.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/dragon_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_DRAGON_INFO {
namespace {

constexpr int SUMMONING_BEGINS = 2;

DragonFarmReceiver* openFarm() { return kv_OpenScreen<DragonFarmReceiver>(UIFileCID::DragonFarm); }
// Null when the running scene is of another kind, so the callers have to test it.
SummoningScene* summoningScene() { return dynamic_cast<SummoningScene*>(kv_RunningScene()); }

// Allocated and never deleted, so it stays usable until the very end of the program. It keeps
// track of the fellows between a feeding's request and its answer.
LeavingFellows& fed = *new LeavingFellows;

void Send_DRAGON_LEVELUP_REQ(CPacket_DRAGON_LEVEL_UP_REQ& request) {
  fed.onSend(request.m_MaterialFellowUIDVec);
  if (DragonFarmReceiver* farm = openFarm()) farm->ChildrenEnable(false);
}

void Recv_DRAGON_LEVELUP_RES(const CPacket_DRAGON_LEVEL_UP_RES& answer) {
  const kv_Ref<DragonFarmReceiver> farm = kv_WakeScreen<DragonFarmReceiver>(UIFileCID::DragonFarm);
  const bool isRefused = PopupHelper::refused(answer.m_sErrorCode);
  // A tier rise takes no fellows, so its answer must not settle the list of a feeding. The initial
  // state 0 counts as a feeding.
  if (E_PROMOTO_STATE != TIER_UP) fed.onAnswer(isRefused);
  if (isRefused) {
    // Gives back the input that sending took away; after a success OnRecvPromote does it by ending
    // the wait.
    if (farm) farm->ChildrenEnable(true);
    return;
  }
  // Must come before the farm is told, because the cut-in works out the gain from the new total.
  kv_UserDB::UserStatusModel().UpdateDragonLevelUp(answer);
  if (E_PROMOTO_STATE == TIER_UP) {
    // Reset before the farm is called, so that the next answer is read as a feeding again.
    E_PROMOTO_STATE = LEVEL_UP;
    if (farm) farm->RecvSucessTierUp();
  } else if (farm && openFarm()) {
    farm->OnRecvPromote(answer);
  }
}

void Recv_DRAGON_TIERUP_RES(const CPacket_DRAGON_TIER_UPGRADE_RES& answer) {
  // Reset even for a refusal, since the request is over either way.
  E_PROMOTO_STATE = LEVEL_UP;
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  kv_UserDB::UserStatusModel().UpdateDragonTierUp(answer);
}

void Recv_SUMMON_DRAGON_RES(const CPacket_SUMMON_DRAGON_RES& answer) {
  platform::trace(" SUMMON_DRAGON_RES ");
  PopupHelper::refused(answer.m_sErrorCode);
}

void Recv_SUMMON_DRAGON_NOTIFY(const CPacket_SUMMON_DRAGON_NOTIFY& notice) {
  platform::trace(" SUMMON DRAGON_NOTIFY    {}", notice.m_sStatus);
  SummoningScene* scene = summoningScene();
  // Other statuses are only traced.
  if (scene && notice.m_sStatus == SUMMONING_BEGINS) scene->SummonDragonEFFECT();
}

void Recv_SUMMON_DRAGON_INFO_NOTIFY(const CPacket_SUMMON_DRAGON_INFO_NOTIFY& notice) {
  // The binding takes the fields by position, so it depends on their order and number in the
  // packet.
  const auto& [dragon, runeA, runeB, runeC] = notice;
  platform::trace(" SUMMON DRAGON INFO NOTIFY  :  {} {} {} {}", int(dragon), runeA, runeB, runeC);
  if (SummoningScene* scene = summoningScene()) scene->SetSummonDragonInfo(dragon, runeA, runeB, runeC);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_DRAGON_LEVELUP_REQ);
  packets.onAnswers(Recv_DRAGON_LEVELUP_RES, Recv_DRAGON_TIERUP_RES, Recv_SUMMON_DRAGON_RES, Recv_SUMMON_DRAGON_NOTIFY,
                    Recv_SUMMON_DRAGON_INFO_NOTIFY);
}

}  // namespace SOCKET_DRAGON_INFO
