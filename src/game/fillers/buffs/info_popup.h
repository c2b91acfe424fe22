#pragma once

#include <string_view>

#include "ui/popups/dialog_closer.h"
#include "ui/popups/popup_manager.h"

// Watches a modal dialog without title or buttons, whose document confirms by its first event form. The back key
// only closes it. However the dialog ends, it is no longer open.
class InfoPopup {
 public:
  // Its content, to be filled; null when no dialog came. The function runs after the confirmation has closed it.
  kv_CoreLayerUI* open(std::string_view document, kv_Call<> onConfirm = nullptr,
                       int style = kv_PopupManager::E_POPUP_STYLE01);
  bool isOpen() const { return m_closer.isOpen(); }
  bool close();  // false when it was not open

 private:
  kv_DialogCloser m_closer;
};
