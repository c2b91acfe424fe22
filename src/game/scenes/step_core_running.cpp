/*
 * Gives running scenes their leaving state, their view rectangle and the exit question.
 */
#include "game/scenes/step_core_running.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/scenes/popup_helper.h"

void Step_CoreRunning::OnLeaving() {
  SetSceneState(STATE_LEAVING);
  kv_EngineINST->ResetAmbientColor();
  kv_CoreSceneOf::OnLeaving();
}

kv_Rectangle Step_CoreRunning::GetSceneViewPort() const {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // Only the size of the engine's view is passed on; the origin becomes 0, 0.
  return {0, 0, view.width, view.height};
}

void Step_CoreRunning::PopupConfirmExit() {
  PopupHelper::askToExit(kv_TextL10N::INST().Get(kv_ConstTIDs::APPLICATION_EXIT));
}
