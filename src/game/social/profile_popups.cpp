/*
 * Changes the player's picture and name at the social service. The picture popup lists the cached
 * icons, and a click on a tile starts a chain of requests that ends with the hub's picture being
 * reset. The name popup edits the nickname through kv_CaretManager, shortens it while it is typed
 * and once more before sending, and passes the session's name to the hub when it closes.
 */
#include "game/social/profile_popups.h"

#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "engine/keyboard.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_profile.h"
#include "game/social/hub_screen.h"
#include "platform/display/edit_field.h"
#include "ui/controls/image_loadable.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"

using DunnetStruct::DunnetResource;

// --- Pictures ---

void DunnetMenuIcon_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("list_item", m_list);
  m_list->setItemRendererClass<kv_TileDunIcon>();
  DataFormContainer().setEventFormSource({{this, [this] { close(); }}});
}

void DunnetMenuIcon_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_list->DataProvider().Set(qd_DunnetHelper::caches().IconList[qd_DunnetHelper::RESOURCE_PROFILE_ICONS]);
}

void kv_TileDunIcon::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("image_icon", m_picture);
  onClick("btn_icon", [this] { choose(); });
}

// A tile without a resource is hidden and drops its former id and picture, so it cannot offer an
// old choice.
void kv_TileDunIcon::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const resource = kv_ListItemAs<DunnetResource>(item.get());
  setVisible(resource != nullptr);
  m_id = resource ? resource->resource_id : 0;
  m_picture->setImage(resource ? resource->url : "None");
}

// Three steps, each begun by the answer to the one before: save the icon, read the profile again,
// reset the hub's picture. Resetting it earlier could show the old picture. The callbacks capture
// nothing of the tile, so they do not depend on its still being there.
void kv_TileDunIcon::choose() const {
  const auto show = [](const kv_WebValue&) { DunnetMenu_UI::resetImgUserProfile(); };
  const auto readProfile = [show](const kv_WebValue&) { qd_DunnetHelper::RequestProfile_GetPlayer({show}); };
  qd_DunnetHelper::RequestProfile_Modify({.iconId = m_id}, {readProfile});
}

// --- The name ---

void DunNameInput_UI::SetDunnetMenu(DunnetMenu_UI& hub) { m_hub = &hub; }

void DunNameInput_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("input_msg", m_input);
  // The field counts characters, so wide ones could still exceed the limit; cut() applies the same
  // number with its own count.
  m_input->maxcharacterlength = kv_ConstVars::DUNNAME_CHAR_MAX;
  m_input->SetEventFormHandler(kv_EventType_UIEvent::INPUT_CHANGE, {this, [this] { cut(); }});
  DataFormContainer().setEventFormSource({{this, [this] { close(); }}, {this, [this] { send(); }}});
}

void DunNameInput_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_input->setText(qd_DunnetHelper::session().PlayerNickName);
  kv_CaretManager::BeginEdit(*m_input);
}

void DunNameInput_UI::DeActivatingCall() {
  kv_CaretManager::EndEdit();
  kv_CoreLayerUI::DeActivatingCall();
  // The hub gets the session's name, not the typed text, so a cancelled edit leaves the old name
  // in place. The hub may already be gone.
  if (const auto hub = m_hub.lock()) hub->SetDunName(qd_DunnetHelper::session().PlayerNickName);
}

int DunNameInput_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int ENTER = 13;
  // Enter ends the editing but does not send the name.
  if (keyboard.IsKeyUpOnce(ENTER)) kv_CaretManager::EndEdit();
  return kv_CoreLayerUI::OnKeyboardEventProc(keyboard, device);
}

// Wide characters count two.
void DunNameInput_UI::cut() {
  // While the field is being edited, the text is read from and written to the caret's field;
  // otherwise the control's own text is used.
  const bool isEdited = kv_CaretManager::Target() == m_input.get();
  const std::string text = isEdited ? kv_CaretManager::Field().text() : m_input->text();
  // With a limit of 12, seven wide characters count 14, and the first six stay. Fewer than two
  // pieces means that the text fits.
  const auto pieces = qd_StringHelper::SplitByByteSize(text, kv_ConstVars::DUNNAME_CHAR_MAX);
  if (pieces.size() < 2) return;
  isEdited ? kv_CaretManager::setCaretText(pieces.front()) : m_input->setText(pieces.front());
}

void DunNameInput_UI::send() {
  cut();
  // Editing must end before the name is read from m_input below. The popup then closes on the
  // answer, not on the click.
  kv_CaretManager::EndEdit();
  qd_DunnetHelper::RequestProfile_Modify({.nickName = m_input->text()},
                                         {{this, [this](const kv_WebValue&) { close(); }}});
}
