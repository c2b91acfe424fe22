#include "game/scenes/step_core_running.h"

#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "ui/popups/dialog_closer.h"

void Step_CoreRunning::OnLeaving() {
  SetSceneState(STATE_LEAVING);
  kv_EngineINST->ResetAmbientColor();
  kv_CoreSceneOf::OnLeaving();
}

kv_Rectangle Step_CoreRunning::GetSceneViewPort() const {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  return {0, 0, view.width, view.height};
}

void Step_CoreRunning::PopupConfirmExit() {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      "", texts.Get(kv_ConstTIDs::APPLICATION_EXIT), texts.Get(kv_ConstTIDs::BTN_OK),
      closer.closing([] { qd_Helper::exit(); }), texts.Get(kv_ConstTIDs::BTN_CANCEL), closer.closing(), true,
      kv_PopupManager::E_OPT_SHOW_TITLE));
}
