/*
 * Runs the options screen: it wires the tabs once, refreshes what may have changed at each
 * opening, and passes the pointer to the sound tab. Initialising binds the controls, which must
 * come before the refresh in ActivedCall(), since that one uses them. Pointer events also go to
 * the base class, whose result is what the caller gets.
 */
#include "game/options/options_screen.h"

#include "data/enums/screen_ids.h"
#include "engine/mouse.h"
#include "game/chat/chat_manager.h"
#include "game/options/link_tabs.h"
#include "game/scenes/place.h"
#include "platform/system/facts.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

Option_UI::Option_UI() : m_sound(kv_Make<SoundTab>(*this)) {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void Option_UI::dispose() {
  // The sound tab goes first, as it may still have a change to send.
  m_sound->dispose();
  kv_CoreLayerUI::dispose();
}

void Option_UI::InitializedCall() {
  m_render.bind(*this);
  m_sound->bind();
  fillPolicyPages(*this);
  fillCustomerPages(*this);

  // The order must be that of EOptionType, because shown() is compared with its values: btn_sound
  // is second, as TAB_SOUND is 1. The assertion below checks only the number of entries.
  constexpr std::pair<const char*, const char*> TABS[] = {{"btn_render", "group_render"},
                                                          {"btn_sound", "group_sound"},
                                                          {"btn_law", "group_policy"},
                                                          {"btn_notice", "group_service"},
                                                          {"btn_inputcode", "group_account"}};
  static_assert(std::size(TABS) == MAX);
  for (const auto& [button, page] : TABS) m_tabs.add(*this, button, page);
  m_tabs.show(TAB_USEAGREEMNET);

  onClick("btn_confirm", [this] { close(); });
  // A label that the layout lacks is passed over.
  for (const char* const id : {"version0", "version1", "version2"})
    if (auto* const label = FindCustomId<kv_TextLabel>(id))
      label->setText("Client Ver: " + platform::facts().versionNumber);
}

void Option_UI::ActivedCall() {
  Chatting_Mgr& chat = Chatting_Mgr::INST();
  // In the metropolis the chat goes back to its default window, in other known places it is
  // closed, and under OTHER it is left alone.
  const GamePlace::Kind here = GamePlace::here();
  if (here == GamePlace::METROPOLIS) chat.setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  else if (here != GamePlace::OTHER) chat.DeActiveCurrentChattingUI();
  fillAccountRows(*this);
  m_sound->refresh();
}

// --- Input ---

int Option_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  // The base class decides first; the sliders hear only of a press that it reports as a success.
  const int taken = kv_CoreLayerUI::OnMouseDown(point, mouse);
  if (kv_ReturnCodeType::SUCCESSED(taken) && m_tabs.shown() == TAB_SOUND) m_sound->press(mouse.CurPos());
  return taken;
}

int Option_UI::OnMouseMove(kv_Point point, kv_Mouse& mouse) {
  // Unlike a press, a move reaches the sliders whatever the base class makes of it.
  if (m_tabs.shown() == TAB_SOUND) m_sound->drag(mouse.CurPos());
  return kv_CoreLayerUI::OnMouseMove(point, mouse);
}

int Option_UI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  m_sound->release();  // on whatever tab
  return kv_CoreLayerUI::OnMouseUp(point, mouse);
}
