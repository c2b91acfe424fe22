/*
 * Opens dialogs with one or two buttons whose handlers close them, and tells whether such a dialog
 * still stands. The handlers are made before the dialog exists: they share one weak slot with the
 * closer, and watch() fills it once the manager has returned the window.
 */
#include "ui/popups/dialog_closer.h"

#include "ui/ui_mgr.h"

bool kv_DialogCloser::isOpen() const {
  const auto window = dialog();
  // IsClosed() covers a window that kv_PopupManager::Close has marked; isLeaving() is asked too
  // because a window's own close() sets no mark.
  return window && !window->IsGone() && !window->IsClosed() && !kv_UIMgr::INST->isLeaving(window->GetID());
}

void kv_DialogCloser::close() const {
  if (isOpen()) kv_PopupManager::INST->Close(dialog().get());
}

kv_DialogCloser kv_DialogCloser::tell(std::string_view title, std::string_view text, const std::string& button,
                                      kv_Call<> then) {
  kv_DialogCloser closer;
  if (!kv_PopupManager::INST) return closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(title, text, button, closer.closing(std::move(then)),
                                                                {}, nullptr,
                                                                {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
  return closer;
}

kv_DialogCloser kv_DialogCloser::ask(std::string_view text, const std::string& yes, kv_Call<> onYes,
                                     const std::string& no, kv_Call<> onNo) {
  kv_DialogCloser closer;
  if (!kv_PopupManager::INST) return closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1("", text, yes, closer.closing(std::move(onYes)), no,
                                                                closer.closing(std::move(onNo))));
  return closer;
}
