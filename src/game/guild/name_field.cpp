/*
 * Keeps a name input free of blanks while it is edited and reports the name to the function given
 * to bind(). An INPUT_CHANGE starts a repeating check that rewrites the caret's text, and the
 * check ends itself once the caret is elsewhere. Focus events clean the text of an input that is
 * no longer edited. The events count between open() and close().
 */
#include "game/guild/name_field.h"

#include "game/scenes/panel.h"
#include "platform/display/edit_field.h"
#include "ui/text/caret_manager.h"

using qd_UIDataSettingHelper::SetEnableUI;

// Blanks inside the name go too, so "Red Fox" becomes "RedFox". Text of blanks alone becomes
// empty.
std::string NameField::ValidateInputName(std::string text) {
  std::erase_if(text, [](char c) { return c == ' ' || c == '\t' || c == '\n'; });
  return text;
}

void NameField::bind(kv_CoreLayerUI& screen, std::string_view input, std::string_view hint,
                     kv_Call<const std::string&> onName) {
  screen.bind(input, m_input);
  screen.bind(hint, m_hint);
  m_onName = std::move(onName);
  m_input->maxcharacterlength = MAX_LENGTH;
  for (const auto* const event : {&kv_EventType_UIEvent::FOCUS_IN, &kv_EventType_UIEvent::FOCUS_OUT})
    m_input->SetEventFormHandler(*event, {this, [this] { onFocus(); }});
  m_input->SetEventFormHandler(kv_EventType_UIEvent::INPUT_CHANGE, {this, [this] { onChange(); }});
}

void NameField::dispose() {
  stopChecks();
  kv_IBase::dispose();
}

void NameField::open() {
  m_isOpen = true;
  m_input->setText("");
  SetEnableUI(m_input.get(), true);
  m_hint->setVisible(true);
}

void NameField::close() {
  // Cleared first, so that an event that arrives after closing is ignored.
  m_isOpen = false;
  stopChecks();
  if (kv_CaretManager::Target() == m_input.get()) kv_CaretManager::EndEdit();
  m_input->SetInputEnable(false);
  m_hint->setVisible(false);
}

std::string NameField::name() const {
  // Ends the edit before reading, so a caller may find the input no longer being edited.
  if (kv_CaretManager::Target() == m_input.get()) kv_CaretManager::EndEdit();
  return ValidateInputName(m_input->text());
}

// Both events come late: by now the input may be edited or left.
void NameField::onFocus() {
  if (!m_isOpen) return;
  if (kv_CaretManager::Target() == m_input.get()) return onChange();
  const std::string name = ValidateInputName(m_input->text());
  m_input->setText(name);
  m_hint->setVisible(name.empty());
  m_onName(name);
}

void NameField::onChange() {
  if (!m_isOpen) return;
  // One schedule serves the whole edit. The direct check() spares the player the first wait of 0.1
  // seconds.
  if (!m_checks) m_checks = kv_EventScheduleMgr::INST->RegistInterval(CHECK_SECONDS, {this, [this] { check(); }});
  check();
}

void NameField::check() {
  if (kv_CaretManager::Target() != m_input.get()) return stopChecks();
  const std::string name = ValidateInputName(kv_CaretManager::Field().text());
  kv_CaretManager::setCaretText(name);
  // While a character is still being composed the hint stays hidden, though the name may be empty.
  m_hint->setVisible(name.empty() && !kv_CaretManager::Field().isComposing());
  m_onName(name);
}

void NameField::stopChecks() {
  if (m_checks && kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(m_checks);
  m_checks = nullptr;
}
