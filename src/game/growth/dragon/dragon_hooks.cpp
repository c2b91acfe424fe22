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
SummoningScene* summoningScene() { return dynamic_cast<SummoningScene*>(kv_RunningScene()); }

LeavingFellows& fed = *new LeavingFellows;
// The server answers with the new level, as to a feeding, and with the new tier. Whichever comes first ends it.
kv_PendingRequest& tierUp = *new kv_PendingRequest;

void Send_DRAGON_LEVELUP_REQ(CPacket_DRAGON_LEVEL_UP_REQ& request) {
  fed.onSend(request.m_MaterialFellowUIDVec);
  if (DragonFarmReceiver* farm = openFarm()) farm->ChildrenEnable(false);
}

void Recv_DRAGON_LEVELUP_RES(const CPacket_DRAGON_LEVEL_UP_RES& answer) {
  const kv_Ref<DragonFarmReceiver> farm = kv_WakeScreen<DragonFarmReceiver>(UIFileCID::DragonFarm);
  const bool isRefused = PopupHelper::refused(answer.m_sErrorCode), isTierUp = tierUp.end();
  if (!isTierUp) fed.onAnswer(isRefused);
  if (isRefused) {
    if (farm) farm->ChildrenEnable(true);
    return;
  }
  kv_UserDB::UserStatusModel().UpdateDragonLevelUp(answer);
  if (!farm) return;
  if (isTierUp) farm->RecvSucessTierUp();
  else if (openFarm()) farm->OnRecvPromote(answer);
}

void Send_DRAGON_TIERUP_REQ(CPacket_DRAGON_TIER_UPGRADE_REQ&) { tierUp.begin(); }

void Recv_DRAGON_TIERUP_RES(const CPacket_DRAGON_TIER_UPGRADE_RES& answer) {
  tierUp.end();
  if (!PopupHelper::refused(answer.m_sErrorCode)) kv_UserDB::UserStatusModel().UpdateDragonTierUp(answer);
}

void Recv_SUMMON_DRAGON_RES(const CPacket_SUMMON_DRAGON_RES& answer) {
  platform::trace(" SUMMON_DRAGON_RES ");
  PopupHelper::refused(answer.m_sErrorCode);
}

void Recv_SUMMON_DRAGON_NOTIFY(const CPacket_SUMMON_DRAGON_NOTIFY& notice) {
  platform::trace(" SUMMON DRAGON_NOTIFY    {}", notice.m_sStatus);
  SummoningScene* scene = summoningScene();
  if (scene && notice.m_sStatus == SUMMONING_BEGINS) scene->SummonDragonEFFECT();
}

void Recv_SUMMON_DRAGON_INFO_NOTIFY(const CPacket_SUMMON_DRAGON_INFO_NOTIFY& notice) {
  const auto& [dragon, runeA, runeB, runeC] = notice;
  platform::trace(" SUMMON DRAGON INFO NOTIFY  :  {} {} {} {}", int(dragon), runeA, runeB, runeC);
  if (SummoningScene* scene = summoningScene()) scene->SetSummonDragonInfo(dragon, runeA, runeB, runeC);
}

}  // namespace

bool isTierUpUnderWay() { return tierUp.isUnderWay(); }

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_DRAGON_LEVELUP_REQ, Send_DRAGON_TIERUP_REQ);
  packets.onAnswers(Recv_DRAGON_LEVELUP_RES, Recv_DRAGON_TIERUP_RES, Recv_SUMMON_DRAGON_RES, Recv_SUMMON_DRAGON_NOTIFY,
                    Recv_SUMMON_DRAGON_INFO_NOTIFY);
}

}  // namespace SOCKET_DRAGON_INFO
