/*
 * Opens a dialog through the popup manager and has a fresh closer follow it, so that confirming,
 * refusing and close() are all tracked in one place.
 */
#include "game/fillers/buffs/info_popup.h"

kv_CoreLayerUI* InfoPopup::open(std::string_view document, kv_Call<> onConfirm, int style) {
  if (!kv_PopupManager::INST) return nullptr;
  m_closer = {};  // one that is still leaving keeps its own
  const auto window = kv_PopupManager::INST->Popup(
      style, document, {.handlers = {m_closer.closing(std::move(onConfirm))}, .refusal = m_closer.closing()});
  m_closer.watch(window);
  return window ? &window->content() : nullptr;
}

bool InfoPopup::close() {
  if (!isOpen()) return false;
  kv_PopupManager::INST->Close(m_closer.dialog().get());
  return true;
}
