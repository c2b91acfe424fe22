#include "ui/popups/dialog_closer.h"

#include "ui/ui_mgr.h"

bool kv_DialogCloser::isOpen() const {
  const auto window = dialog();
  return window && !window->IsGone() && !window->IsClosed() && !kv_UIMgr::INST->isLeaving(window->GetID());
}

void kv_DialogCloser::close() const {
  if (isOpen()) kv_PopupManager::INST->Close(dialog().get());
}

kv_DialogCloser kv_DialogCloser::tell(std::string_view title, std::string_view text, const std::string& button,
                                      kv_Call<> then) {
  kv_DialogCloser closer;
  if (!kv_PopupManager::INST) return closer;
  const kv_UIHandler goOn = closer.closing(std::move(then));
  const auto dialog = kv_PopupManager::INST->PopupCommonDialog_Style_1(
      title, text, button, goOn, {}, nullptr, {.options = title.empty() ? 0 : int(kv_PopupManager::E_OPT_SHOW_TITLE)});
  if (!dialog) return closer;
  closer.watch(dialog);
  closer.takeBackKey(goOn);
  return closer;
}

kv_DialogCloser kv_DialogCloser::ask(std::string_view text, const std::string& yes, kv_Call<> onYes,
                                     const std::string& no, kv_Call<> onNo) {
  kv_DialogCloser closer;
  if (!kv_PopupManager::INST) return closer;
  const kv_UIHandler refuse = closer.closing(onNo);
  closer.watch(
      kv_PopupManager::INST->PopupCommonDialog_Style_1("", text, yes, closer.closing(std::move(onYes)), no, refuse));
  if (onNo) closer.takeBackKey(refuse);
  return closer;
}

void kv_DialogCloser::takeBackKey(const kv_UIHandler& goOn) const {
  if (const auto window = dialog())
    window->SetBackKey(BackKeyHelper::BackKeyBreakFunction({window.get(), [goOn, own = window.get()] { goOn(*own); }}));
}
