/*
 * Lets the player fill a set of material slots with fellows from a list, working on a copy of the
 * choice. openSlotPicker leaves the choice in m_next, and ActivedCall takes it from there. Each
 * tap on a fellow changes the slots and moves the current slot, then redraw() refreshes list, info
 * panel and tabs. Only Confirmed() hands the slots to the receiving screen, so closing in another
 * way changes nothing there.
 */
#include "game/growth/slot_picker.h"

#include "game/scenes/panel.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/screens/screen_helper.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

// The callbacks read m_choice and m_kind, which are constructed after the base, so the base may
// store them here but must not call them in its constructor.
SlotPicker::SlotPicker(Kind kind)
    : Party_FellowSelect_UI(
          {.lists =
               [this](const CFellowData& fellow) {
                 return fellow.m_FellowUID != m_choice.target && (!m_kind.lists || m_kind.lists(fellow));
               },
           .badges = BOTH_BADGES,
           .startsWith = NOTHING,
           .mark =
               [this](db_FellowData& row) {
                 row.consume = m_choice.slots.slotOf(row.uid);
                 row.sacrifice = m_kind.marksSameKind && target() && target()->m_FellowCID == row.fellow()->m_FellowCID;
               }}),
      m_kind(std::move(kind)) {}

void SlotPicker::InitializedCall() {
  Party_FellowSelect_UI::InitializedCall();
  m_info.InitializedCall();
  for (unsigned slot = 0; slot < m_kind.tabs; ++slot) {
    const std::string number = std::to_string(slot);
    Tab& tab = m_tabs.emplace_back();
    bind("btn_tab_" + number, tab.button);
    bind("group_tab_disable_" + number, tab.emptyMark);
    onClick("btn_tab_" + number, [this, slot] { OnClickBtnSlot(int(slot)); });
    if (m_kind.numbersTabs) qd_UIHelper::SetTextAll(*tab.button, std::to_string(slot + 1));
    // Each pass overwrites this, so it ends up as the x of the last tab.
    m_SlotButtonOrgPos = tab.button->local_x();
  }
}

void SlotPicker::ActivedCall() {
  // Taking m_next also empties it, so a later opening without begin() starts with target 0 and
  // empty slots instead of an old choice.
  m_choice = std::exchange(m_next, std::nullopt).value_or(Choice{.slots = MaterialSlots(m_kind.tabs)});
  Party_FellowSelect_UI::ActivedCall();
  redraw();
}

void SlotPicker::DeActivatingCall() {
  Party_FellowSelect_UI::DeActivatingCall();
  m_choice = {};
}

const CFellowData* SlotPicker::target() const {
  return m_choice.target != 0 ? kv_UserDB::FellowModel().GetFellowData(m_choice.target) : nullptr;
}

void SlotPicker::Picked(const CFellowData& fellow) {
  // tap() gets the slot in use and returns the one to use next.
  m_choice.current = m_choice.slots.tap(fellow.m_FellowUID, m_choice.current);
  redraw();
}

void SlotPicker::redraw() {
  UpdateFellowList();
  UpdateForSelected();
  UpdatedForSlotChange();
  SlotsChanged();
}

void SlotPicker::Confirmed(const CFellowData*) {
  auto* const screen = kv_OpenScreen<MaterialReceiver>(m_kind.screen);
  if (!screen) return;
  screen->SetConsumeFellow(m_choice.slots);
  close();
}

// --- The slots ---

void SlotPicker::OnClickBtnSlot(int slot) {
  m_choice.current = slot;
  UpdateForSelected();
  UpdatedForSlotChange();
}

// The panel always opens one of its pages.
void SlotPicker::UpdateForSelected() {
  const CFellowData* const fellow = m_choice.slots.fellow(m_choice.current);
  SetEnableUI(&FindCustomId_Safety("group_fellow_input"), !fellow);
  const auto showInfo = [this](bool isShown) {
    for (const std::string& id : m_kind.info) {
      SetEnableUI(&FindCustomId_Safety(id), isShown);
      FindCustomId_Safety(id).inputenable = false;  // only what is in it takes taps
    }
  };
  if (fellow) showInfo(true);
  m_info.ChangeFellowSelection(fellow);
  // Hidden only after the panel has changed, because the panel opens a page even for no fellow.
  if (!fellow) showInfo(false);
}

// The tab of the current slot sticks out, and the others step back behind it.
void SlotPicker::UpdatedForSlotChange() {
  constexpr int STEP = 6;
  const int last = int(m_tabs.size()) - 1;
  // With four tabs, the current one 1 and an original x of 100, last is 3 and behind starts at 2.
  // Tabs 0, 2 and 3 land on 88, 94 and 100, and the current one on 82, a full step beyond the
  // others.
  for (int slot = 0, behind = last - 1; slot <= last; ++slot) {
    const auto& [button, emptyMark] = m_tabs[std::size_t(slot)];
    const bool isCurrent = slot == m_choice.current, isShown = isCurrent || m_choice.slots.fellow(slot);
    SetEnableUI(button.get(), isShown);
    SetEnableUI(emptyMark.get(), !isShown);
    // The current tab stays visible but takes no tap, as it is already chosen.
    button->SetEnable(!isCurrent);
    const int x = m_SlotButtonOrgPos - STEP * (isCurrent ? last : behind--);
    button->setLocal_x(x);
    emptyMark->setLocal_x(x);
  }
}

void openSlotPicker(UIFileCID id, SlotPicker::Choice choice) {
  auto* const picker = kv_WakeScreen<SlotPicker>(id);
  if (!picker) return;
  // Must come before the activation, since ActivedCall reads m_next. Closing resets only m_choice,
  // so a picker that is still closing keeps the new one.
  picker->begin(std::move(choice));
  kv_UIMgr::INST->ckey_active(id);
}
