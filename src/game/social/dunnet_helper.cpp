/*
 * Shows the notice of the service's maintenance and remembers its window, so that calls from
 * several failing requests do not stack dialogs.
 */
#include "game/social/dunnet_helper.h"

#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "ui/popups/dialog_closer.h"

constexpr std::uint32_t TID_MAINTENANCE = 7120607, TID_OK = 7110038;

void qd_DunnetHelper::ShowDunnetMaintenanceDialog() {
  // Only a weak reference is kept: it does not hold the window, and once that is gone lock() gives
  // nothing and the next call opens a new one.
  static kv_Weak<kv_PopupWindow>& open = *new kv_Weak<kv_PopupWindow>;
  qd_LoadingBarHelper::EndSemiLoading();
  if (open.lock()) return;
  const auto& texts = kv_TextL10N::INST();
  kv_DialogCloser closer;
  const auto dialog =
      kv_PopupManager::INST->Popup(0, kv_ConstVars::DUNNETHELPER_MAINTENANCE_POPUP, "", UILayerGroup::TOP,
                                   {texts.Get(TID_MAINTENANCE)}, {}, true, {texts.Get(TID_OK)}, {closer.closing()});
  closer.watch(dialog);
  open = dialog.get();
}
