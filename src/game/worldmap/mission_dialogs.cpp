/*
 * Checks a mission's energy cost and opens the dialogs that go with a refusal. CheckAPLack calls
 * offerRecharge on a lack, and accepting that dialog runs openRecharge.
 */
#include "game/worldmap/mission_dialogs.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/scenes/place.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace kv_MissionHelper {

static void openRecharge() {
  kv_CoreLayerUI* const gauge = kv_UIMgr::INST->ckey_active(UIFileCID::EnergyGauge);
  // Only an active gauge needs hiding; the popup is static and opens without one.
  if (gauge && GamePlace::here() == GamePlace::MISSION) gauge->SetVisible_NoAnim(false);  // it belongs to the towns
  EnergyGage_UI::PopupAPRecharge();
}

void offerRecharge() {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  kv_DialogCloser::ask(texts.Get(kv_ConstTIDs::STEPHOMETOWN_ERROR_APLACK),
                       texts.Get(kv_ConstTIDs::HOMETOWN_APWARNING_OK), openRecharge,
                       texts.Get(kv_ConstTIDs::HOMETOWN_APWARNING_CANCEL));
}

bool CheckAPLack(int missionCid) {
  const auto* mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (!mission) return false;
  // Having just enough counts: with a cost of 10, energy 10 passes and 9 opens the dialog. The
  // answer is then false whatever the player chooses, so after a recharge the caller has to ask
  // again.
  if (kv_UserDB::UserStatusModel().Energy() >= mission->m_Condition.m_nEntering_Ap) return true;
  offerRecharge();
  return false;
}

}  // namespace kv_MissionHelper

namespace GameEventHelper {

void PopupError(std::string_view title, std::string_view message) {
  kv_DialogCloser::tell(title, message, kv_TextL10N::INST().Get(kv_ConstTIDs::BTN_CLOSE));
}

}  // namespace GameEventHelper
