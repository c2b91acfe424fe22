#pragma once

#include <memory>

#include "ui/popups/popup_manager.h"

// Handlers for a dialog that nobody keeps. They belong to no screen or scene, so the buttons work whoever has gone.
//   kv_DialogCloser closer;
//   closer.watch(popups.PopupCommonDialog_Style_1(title, text, yes, closer.closing(quit), no, closer.closing()));
class kv_DialogCloser {
 public:
  // A dialog with one button, which closes it and goes on. An empty title does not show.
  static kv_DialogCloser tell(std::string_view title, std::string_view text, const std::string& button,
                              kv_Call<> then = nullptr);
  // One with two buttons and no title. Both close it.
  static kv_DialogCloser ask(std::string_view text, const std::string& yes, kv_Call<> onYes, const std::string& no,
                             kv_Call<> onNo = nullptr);

  void watch(const kv_PopupManager::Window& dialog) { *m_dialog = dialog.get(); }
  kv_PopupManager::Window dialog() const { return m_dialog->lock(); }  // null once it has gone
  bool isOpen() const;                                                 // and not on its way out
  void close() const;

  // Closes it and goes on; a second press while it closes does nothing.
  kv_UIHandler closing(kv_Call<> then = nullptr) const {
    return [held = m_dialog, then] {
      const auto dialog = held->lock();
      if (!dialog || dialog->IsClosed() || !kv_PopupManager::INST) return;
      kv_PopupManager::INST->Close(dialog.get());
      then();
    };
  }

 private:
  std::shared_ptr<kv_Weak<kv_PopupWindow>> m_dialog = std::make_shared<kv_Weak<kv_PopupWindow>>();
};
