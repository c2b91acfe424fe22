/*
 * Shows the player's energy and counts down to the next point between two messages of the server.
 * The numbers and the start of the count live in known, outside the screen, so a reopened screen
 * goes on from them. Server messages set them; Update then moves the bar, rewrites the time about
 * once a second and asks for a point when one is due. The energy itself changes only with the
 * server's answer, not with the countdown.
 */
#include "game/worldmap/energy_gauge_screen.h"

#include <fmt/format.h>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/sound_list.h"
#include "game/menu/charge_prompt.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "game/scenes/popup_helper.h"
#include "game/worldmap/clear_time.h"
#include "objects/client_state.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/energy_messages.h"
#include "protocol/network_util.h"
#include "sound/effect_players.h"
#include "ui/documents/data_forms.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::GetNumberStringByComma;
using V = kv_ConstVars;

namespace {

constexpr int RISE_SOUND = 51;
constexpr double GLIDE_PER_SECOND = 0.03;  // of the whole gauge
constexpr const char *FULL_TEXT = "MAX", *NO_TIME_TEXT = "00:00";

struct Known {
  int current = 0, maximum = 0;
  double shownRate = 0;
  std::int64_t countStart = 0;  // of the real clock: the next point is due ENERGYGAUGE_REQ_TIME later
  double labelClock = 0;        // s of the game's clock since the time was written

  // A maximum of 0 means that nothing has been told yet, so the gauge is not full, and rate does
  // not divide by it.
  bool isFull() const { return maximum > 0 && current >= maximum; }
  double rate() const { return maximum > 0 ? std::clamp(double(current) / maximum, 0.0, 1.0) : 0; }
  // With 0 given, the new maximum is the current energy plus the old maximum, up to
  // ENERGYGAUGE_MAX: 5 and 20 give 25 if the cap allows. current therefore has to be set before
  // this is called.
  void setMaximum(int value) {
    maximum = value != 0 ? value : int(std::min<std::int64_t>(V::ENERGYGAUGE_MAX, std::int64_t(current) + maximum));
  }
  void setRemainingTime(std::int64_t seconds) {
    // The start is dated back by the time already waited, in milliseconds: with 300 s per point
    // and 100 s left it lies 200 s in the past, and secondsLeft gives 100 again.
    countStart = qd_TimeHelper::GetRealTickCount() - (V::ENERGYGAUGE_REQ_TIME - seconds) * 1000;
  }
  std::int64_t secondsLeft() const {
    return V::ENERGYGAUGE_REQ_TIME - (qd_TimeHelper::GetRealTickCount() - countStart) / 1000;
  }
};
Known& known = kv_ClientState<Known>();

void recharge() {
  if (kv_UserDB::UserStatusModel().Cash() >= V::ENERGYGAUGE_CHARGE_CASH) {
    kv_NetworkUtil::PhysicalSocket().Send(
        CPacket_RECOVER_ENERGY_REQ{SOCKET_ENERGY_GAGE::CostType_Cash, V::ENERGYGAUGE_CHARGE_CASH});
  } else if (GamePlace::here() == GamePlace::MISSION) {
    PopupHelper::OpenPopupStype1InputTextTID(0, V::MISSIONRESULT_RETRY_CRYSTAL_LACK_TID);
  } else {
    qd_UIDataSettingHelper::OpenChargeDragonStonePopup();
  }
}

}  // namespace

void EnergyGage_UI::PopupAPRecharge() {
  if (!NaviHandler::INSTANCE().beginCharge()) return;
  kv_DialogCloser closer;
  const auto popup = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, V::ENERGYGAUGE_RES_CHARGE,
      {.title = "12345", .handlers = {closer.closing(), closer.closing([] { recharge(); })}});
  if (!popup) return;
  closer.watch(popup);
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  // An energy of 30 with a maximum of 50 reads +50 (80/50), if the cap allows 80.
  const std::int64_t filled =
      std::min<std::int64_t>(V::ENERGYGAUGE_MAX, std::int64_t(status.Energy()) + status.MaxEnergy());
  popup->content().Set_UILabelText("label_ap_num", fmt::format("+{0} ({1}/{0})", status.MaxEnergy(), filled));
}

EnergyGage_UI::EnergyGage_UI() { belongToPlace(); }

void EnergyGage_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  // Only a screen that finds nothing known starts the count; later ones must not reset it.
  if (known.maximum == 0) known = {.countStart = qd_TimeHelper::GetRealTickCount()};
  bind("label_energychargetime", m_time);
  bind("label_energy", m_energy);
  bind("label_energymax", m_maximum);
  bind("group_ap_time", m_timeGroup);
  m_time->setText("");
}

// --- What the server tells ---

void EnergyGage_UI::SendDemandGageInfo() {
  m_hasAsked = true;
  m_status = {kv_UserDB::UserStatusModel().Energy(), kv_UserDB::UserStatusModel().MaxEnergy()};
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_ENERGY_INFO_REQ{});
}

// A new level, for one, may be told to the status alone. What is missing here is the time.
void EnergyGage_UI::redraw() {
  const std::pair now(kv_UserDB::UserStatusModel().Energy(), kv_UserDB::UserStatusModel().MaxEnergy());
  // Asks only for a change that the gauge's own messages have not brought: the status must differ
  // from its last value and from known.
  if (std::exchange(m_status, now) != now && now != std::pair(known.current, known.maximum)) SendDemandGageInfo();
}

void EnergyGage_UI::SetInitInfo(int, int current, int maximum, int remainingTime) {
  known.setRemainingTime(std::uint32_t(remainingTime));
  known.current = current;
  known.setMaximum(maximum);
  known.shownRate = known.rate();
  SetGaugeLabel();
}

void EnergyGage_UI::SetChangeApGage(int current, std::uint32_t remainingTime) {
  // An equal number counts as Min, so the sound is for a real rise.
  m_glide = std::exchange(known.current, current) < current ? Glide::Add : Glide::Min;
  known.setRemainingTime(remainingTime);
  if (m_glide == Glide::Add) kv_PlayerSe::PlayByCategorizedCid(kv_SoundFileCategoryType::Common, RISE_SOUND);
  SetGaugeLabel();
}

// --- What it shows ---

void EnergyGage_UI::SetGaugeLabel() {
  writeNumbers();
  qd_UIDataSettingHelper::Panel(this).bar("panel_energyGagefill", known.rate());
  if (known.isFull()) m_time->setText(m_remainText = FULL_TEXT), writeHud();
  else showCountdown();
}

void EnergyGage_UI::writeNumbers() {
  m_energy->setText(std::to_string(known.current));
  m_maximum->setText(std::to_string(known.maximum));
}

void EnergyGage_UI::writeHud() {
  const HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::ENERGY);
  if (kv_CoreLayerUI* const screen = item ? item->HUDItemUI() : nullptr)
    screen->DataFormContainer().SetDataFormProperty(
        0, fmt::format("({}) {}/{}", m_remainText, GetNumberStringByComma(known.current),
                       GetNumberStringByComma(known.maximum)));
}

void EnergyGage_UI::showFull() {
  if (m_timeGroup->visible()) m_timeGroup->SetVisible_NoAnim(false);
  // The text 00:00 marks that the full gauge has been written, so the frames that follow do not
  // write it again.
  if (m_time->text() == NO_TIME_TEXT) return;
  m_time->setText(NO_TIME_TEXT);
  m_remainText = FULL_TEXT;
  writeNumbers();
  writeHud();
}

void EnergyGage_UI::showCountdown() {
  // An overdue point shows as 00:00; a negative number would turn into a huge one in the unsigned
  // cast.
  const std::int64_t left = std::max<std::int64_t>(known.secondsLeft(), 0);
  m_time->setText(m_remainText = clearTimeText(std::uint32_t(left)));
  writeHud();
}

// --- The frame ---

void EnergyGage_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (known.isFull()) return showFull();
  if (!m_timeGroup->visible()) m_timeGroup->setVisible(true);
  ProcessAPTime(elapsed, IsActivated());
}

void EnergyGage_UI::ProcessAPTime(double elapsed, bool isActive) {
  if (known.isFull()) return;
  known.labelClock += elapsed;
  if (isActive) glide(elapsed);
  // Tested even while the screen is inactive, so the point is still asked for.
  if (known.secondsLeft() <= 0) askForPoint();
  if (known.labelClock < 1) return;
  known.labelClock = 0;
  if (isActive) showCountdown();
}

void EnergyGage_UI::glide(double elapsed) {
  if (m_glide == Glide::None) return;
  const double step = GLIDE_PER_SECOND * elapsed;
  const double next = std::clamp(known.shownRate + (m_glide == Glide::Add ? step : -step), 0.0, 1.0);
  // A step that would reach or pass the goal is dropped, so the glide stops just short of it. From
  // 0.40 towards 0.50, a frame of half a second leads to 0.415.
  if (m_glide == Glide::Add ? next >= known.rate() : next <= known.rate()) return;
  known.shownRate = next;
  qd_UIDataSettingHelper::Panel(this).bar("panel_energyGagefill", next);
}

// Before the player's data is complete it stays due.
void EnergyGage_UI::askForPoint() {
  if (kv_NetworkUtil::LoadingMask() != ELOAD_STATE::COMPLETE) return;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CHANGE_ENERGY_REQ{1});
  // The count starts anew at once, or the next frame would find the point still due and send the
  // request again.
  known.setRemainingTime(V::ENERGYGAUGE_REQ_TIME);
  showCountdown();
}
