/*
 * Asks a player who is short of premium currency whether to get more, in a dialog with the present
 * balance. Both prompts go through ask(), which takes the two texts and the function that the yes
 * button runs.
 */
#include "game/menu/charge_prompt.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/menu/navi_handler.h"
#include "platform/network.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/popups/dialog_closer.h"

namespace {

constexpr int CASH_ICON = 57;
constexpr std::uint32_t LACKS_POINTS_TID = 7120739, CHARGE_POINTS_TID = 7110041;

void ask(std::uint32_t question, std::uint32_t yes, void (*charge)()) {
  // Without a popup manager nothing is asked, and charge does not run either.
  if (!kv_PopupManager::INST) return;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  kv_DialogCloser closer;
  // The callbacks are made before the dialog exists, and watch() then gives the closer the dialog.
  // Cancel gets a callback without charge.
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_2(
      "", texts.Get(question), "etc_64", CASH_ICON, kv_UserDB::UserStatusModel().Cash(), texts.Get(yes),
      closer.closing([charge] { charge(); }), texts.Get(kv_ConstTIDs::BTN_CANCEL), closer.closing()));
}

}  // namespace

void qd_UIDataSettingHelper::OpenChargeDragonStonePopup() {
  ask(kv_ConstTIDs::MISSIONREWARDRESULTITEM_CHARGE_CASH, kv_ConstTIDs::BTN_OK,
      [] { NaviHandler::INSTANCE().OnUI_DragonStoneStore(); });
}

void qd_UIDataSettingHelper::ChargeNUVPointPopup() { ask(LACKS_POINTS_TID, CHARGE_POINTS_TID, NUVPotinChargeBrowser); }

void qd_UIDataSettingHelper::NUVPotinChargeBrowser() {
  if (!kv_ConstVars::NUV_URL_POINT_CHARGE.empty()) platform::openUrl(kv_ConstVars::NUV_URL_POINT_CHARGE);
}
