/*
 * Holds back an action until the question of a partner is settled. With a partner goOn runs before
 * the function returns; otherwise a dialog keeps it until the player answers.
 */
#include "game/multiplayer/partner_check.h"

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "game/party/partner_screen.h"
#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using TID = kv_ConstTIDs;

void enterWithPartner(kv_Call<> goOn, kv_Call<> onNoPartner) {
  const kv_FellowModel& fellows = kv_UserDB::FellowModel();
  if (fellows.HasPartnerData()) return goOn();
  if (fellows.GetFellowNum() <= 0) {
    kv_DialogCloser::ask(localText(TID::MULTIMATCH_WARNING_HAS_NO_FELLOW_DESC), localText(TID::CONFIRM_OK), goOn,
                         localText(TID::MULTIMATCH_WARNING_HAS_NO_FELLOW_NO));
    return;
  }
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::FellowSwitching)) return;
  // goOn is captured by value because the answer can come after this function has returned. The
  // partner screen then receives it through ActivateSelectFellowUI.
  const auto choose = [goOn] {
    if (auto* const partners = kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching))
      partners->ActivateSelectFellowUI(goOn);
  };
  kv_DialogCloser::ask(localText(TID::MULTIMATCH_WARNING_SET_NO_PARTNER_DESC), localText(TID::CONFIRM_OK), choose,
                       localText(TID::MULTIMATCH_WARNING_SET_NO_PARTNER_NO), std::move(onNoPartner));
}
