/*
 * Takes three energy answers from the server and passes them on to what is on screen. A handler
 * first shows the error code to PopupHelper::refused and stops there if the answer was refused.
 * The first two then hand the numbers to the gauge, if findGauge returns one, and update the HUD
 * item last.
 */
#include "game/worldmap/energy_hooks.h"

#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/menu/hud_manager.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/energy_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_ENERGY_GAGE {
namespace {

EnergyGaugeReceiver* findGauge() { return kv_AwakeScreen<EnergyGaugeReceiver>(UIFileCID::EnergyGauge); }

void refreshHud() {
  if (HudItem* item = HudManager::INSTANCE().GetHUDItem(HudItemId::ENERGY)) item->Update();
}

void Recv_ENERGY_GAGE(const CPacket_ENERGY_INFO_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  if (EnergyGaugeReceiver* gauge = findGauge())
    gauge->SetInitInfo(answer.m_nCoolTime, answer.m_nCurrentValue, answer.m_nMaxValue, answer.m_nRemainTime);
  refreshHud();
}

void Recv_Change_ENERGY_GAGE(const CPacket_CHANGE_ENERGY_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  if (EnergyGaugeReceiver* gauge = findGauge())
    gauge->SetChangeApGage(answer.m_nCurrentValue, std::uint32_t(answer.m_nRemainTime));
  refreshHud();
}

// No numbers reach the gauge from here; the HUD item and the retry layer are only told to update.
void Recv_Recover_ENERGY_GAGE(const CPacket_RECOVER_ENERGY_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  refreshHud();
  // Both the engine and the layer may be absent.
  if (auto* retry = kv_EngineINST ? kv_EngineINST->FindFromClass<MissionRetryScene>() : nullptr) retry->UpdateAPLabel();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ENERGY_GAGE, Recv_Change_ENERGY_GAGE, Recv_Recover_ENERGY_GAGE);
}

}  // namespace SOCKET_ENERGY_GAGE
