/*
 * Runs one small screen of the HUD: makes it, shows and hides it, and marks it with a notice count
 * and an alarm. Activation is stored at once, while the showing waits until m_switch calls
 * refresh(). Taps and changes go out through HudManager with the row's id, and a change of a mark
 * is also raised by the item itself.
 */
#include "game/menu/hud_item.h"

#include "data/tables/client/menu_tables.h"
#include "game/menu/hud_manager.h"
#include "platform/trace.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using Event = kv_EventType_HUD;

void HudItem::Init() {
  if (m_Data.m_Layout.empty() || !kv_UIMgr::INST) return;
  m_HUDItemUI = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(m_Data.m_Layout, nullptr, m_Data.m_eLayoutGroup).get();
  if (kv_CoreLayerUI* const screen = HUDItemUI()) screen->belongToPlace(), m_switch.attach(*screen);
  if (kv_CoreControl* const button = control("btn_control"))
    button->addEventListener<&HudItem::onClick>(kv_EventType_UIEvent::CLICK, this);
  showNotices();
  showAlarm();
}

void HudItem::dispose() {
  kv_EventDispatcher::dispose();
  // The member is emptied first, so HUDItemUI() gives null from here on and a second dispose()
  // stops below. The local reference keeps the screen alive until Destroy().
  const auto screen = std::exchange(m_HUDItemUI, {}).lock();
  if (!screen) return;
  // Screens that others have put into it are theirs to end.
  const kv_CoreControl::List children = screen->Children();
  // Walks a copy of the list, because RemoveChild() changes the screen's own.
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    const auto* const guest = dynamic_cast<kv_CoreLayerUI*>(child->get());
    if (!guest) continue;
    platform::trace("[ HUD ] " + guest->GetRes() + " is taken out of " + screen->GetRes());
    screen->RemoveChild(child->get());
  }
  if (kv_UIMgr::INST) kv_UIMgr::INST->Destroy(screen.get());
}

// The lock ends with this call, so the pointer is good only while others hold the screen. Ask
// again rather than store it.
kv_CoreLayerUI* HudItem::HUDItemUI() const { return m_HUDItemUI.lock().get(); }

kv_CoreControl* HudItem::control(std::string_view id) const {
  return HUDItemUI() ? HUDItemUI()->FindCustomId(id) : nullptr;
}

void HudItem::raise(const kv_EventType<int>& event) const {
  HudManager::INSTANCE().dispatchEventWith(event, m_Data.m_cidKey);
}

void HudItem::Update() { raise(Event::UPDATE_HUD_ITEM); }

// --- Showing and hiding ---

void HudItem::setIsActivated(bool activated) {
  // An unchanged value is passed on too: HudManager::RestoreZOrder() activates active items again
  // to bring them to the top.
  m_bActivated = activated;
  OnChangeActivate();
}

void HudItem::OnChangeActivate() { m_switch.turn(m_bActivated); }

void HudItem::refresh() {
  if (m_bActivated) m_switch.showOnTop();
  else m_switch.hide();
  if (kv_CoreControl* const button = control("btn_control")) button->SetInputEnable(m_bActivated);
  raise(m_bActivated ? Event::ACTIVE_HUD_ITEM : Event::INACTIVE_HUD_ITEM);
}

void HudItem::onClick() {
  // m_bActivated changes before refresh() runs, so a tap that comes in between is dropped here.
  if (m_bActivated) raise(Event::BUTTON_FUNC);
}

// --- Marks ---

void HudItem::setNotiCount(std::uint32_t count) {
  // Setting 3 over 3 raises nothing, but 120 to 130 raises the events although the label says 99
  // both times.
  if (std::exchange(m_NotiCount, count) != count) OnChangeNotiCount();
}

void HudItem::setAlarm(bool on) {
  if (std::exchange(m_Alarm, on) != on) OnChangeAlarm();
}

void HudItem::OnChangeNotiCount() {
  showNotices();
  Update();
  dispatchEventWith(Event::CHANGE_NOTI_HUD_ITEM);
}

void HudItem::OnChangeAlarm() {
  showAlarm();
  Update();
  dispatchEventWith(Event::CHANGE_ALARM_HUD_ITEM);
}

void HudItem::showNotices() const {
  for (const char* id : {"group_noti", "btn_on_0", "btn_on_1", "btn_on_2", "btn_on_3"})
    if (kv_CoreControl* const mark = control(id)) mark->setVisible(m_NotiCount > 0);
  if (auto* const label = dynamic_cast<kv_TextLabel*>(control("label_noti")))
    label->setText(std::to_string(std::min(m_NotiCount, 99u)));
}

void HudItem::showAlarm() const {
  if (kv_CoreControl* const mark = control("group_alarm")) mark->setVisible(m_Alarm);
}
