/*
 * Shows the server's channels in pages of slots and asks the server to move the player to the one
 * chosen. open sends for the list, SetChannelInfo takes it and fills the first page, and a press
 * on a slot selects its channel. The confirm button then leads through a question to the change
 * request. A slot's look is set in apply alone, from its load or its selection. The player's own
 * channel lives outside the window and is written only by SetCurrentChannel, so sending the
 * request does not alter it.
 */
#include "game/chat/channel_screen.h"

#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/chat/chat_box.h"
#include "game/menu/hud_manager.h"
#include "game/scenes/panel.h"
#include "objects/client_state.h"
#include "protocol/messages/channel_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using T = kv_ConstTIDs;

namespace {

constexpr double BUSY_SHARE = 0.5;  // of the room in a channel
constexpr int MOST_SLOTS = 9;       // their controls have one digit

int& currentChannel = kv_ClientState<int>();

}  // namespace

// --- The player's channel ---

int Channel_UI::CurrentChannel() { return currentChannel; }

// The number is kept even when neither the chat box nor the HUD item is there to show it.
void Channel_UI::SetCurrentChannel(int channel) {
  currentChannel = channel;
  if (auto* const chat = kv_AwakeScreen<ChattingDefault_UI>(UIFileCID::ChattingDefault))
    chat->SetChannelBtnIndex(channel);
  if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::CHANNEL)) item->Update();
}

// --- The window ---

void Channel_UI::open() {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CHANNEL_INFO_REQ{});
  kv_UIMgr::INST->ckey_active(UIFileCID::ChannelUI);
}

void Channel_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  bind("parentgroup", m_panel);
  bind("btn_prev_page_channel", m_previous);
  bind("btn_next_page_channel", m_next);
  bind("btn_confirm", m_confirm);
  // The slots get their final number before the loop binds them, and page turning counts with that
  // number from then on.
  m_slots.resize(std::size_t(std::clamp(kv_ConstVars::CHANNEL_NUM_SHOWCHANNEL_IN_PAGE, 1, MOST_SLOTS)));
  for (std::size_t i = 0; i < m_slots.size(); ++i) {
    const std::string name = fmt::format("0{}", i + 1);
    Slot& slot = m_slots[i];
    bind(name + "_channel_group", slot.group);
    bind(name + "_btn_normal", slot.normal);
    bind(name + "_btn_select", slot.select);
    bind(name + "_btn_cantchange", slot.cantChange);
    bind(name + "_close_chanel", slot.close);
    bind("label_" + name + "_channel_num", slot.number);
    bind("label_" + name + "_channel_status", slot.status);
    slot.cantChange->setVisible(false);
  }
  FindCustomId_Safety<kv_BitmapButton>("btn_close").setLabel(std::uint32_t(T::BTN_CANCEL));
  onClick("btn_close", [this] { close(); });
  onClick("btn_confirm", [this] { askToChange(); });
  onClick("btn_prev_page_channel", [this] { turnTo(m_nCurPage - 1); });
  onClick("btn_next_page_channel", [this] { turnTo(m_nCurPage + 1); });
  m_confirm->SetEnable(false);
  // An empty list hides every slot and turns off both page buttons until the server's answer is
  // in.
  SetChannelInfo({});
}

void Channel_UI::ActivatingCall() {
  m_nSelectChannel = 0;
  m_confirm->SetEnable(false);
  // Filling from the list at hand gives each used slot its load's look again, so no selection is
  // left from the last time the window was open.
  fillPage();
  kv_CoreLayerUI::ActivatingCall();
}

void Channel_UI::SetChannelInfo(const kv_List<CChannelData>& channels) {
  m_channels = channels;
  m_nCurPage = 0;
  fillPage();
  const bool hasPages = m_channels.size() > m_slots.size();
  SetEnableUI(m_previous.get(), hasPages);
  SetEnableUI(m_next.get(), hasPages);
}

void Channel_UI::turnTo(int page) {
  // With 6 slots and 12 channels, page 1 starts at index 6 and is shown; page 2 would start at 12,
  // past the last channel, and is refused. Both page buttons rely on this check at the ends.
  if (page < 0 || std::size_t(page) * m_slots.size() >= m_channels.size()) return;
  m_nCurPage = page;
  fillPage();
}

// --- A page ---

void Channel_UI::fillPage() {
  m_selectedSlot = NONE;
  for (int slot = 0; slot < int(m_slots.size()); ++slot) {
    const auto index = std::size_t(channelOf(slot) - 1);
    // Must precede fillSlot, because apply skips a slot whose group is hidden. On page 1 of 6
    // slots, slot 0 is channel 7 and so index 6 in the list.
    m_slots[std::size_t(slot)].group->setVisible(index < m_channels.size());
    if (index < m_channels.size()) fillSlot(slot, m_channels[index].m_nUserCount);
  }
}

void Channel_UI::fillSlot(int slot, int userCount) {
  const int room = kv_ConstVars::CHANNEL_MAX_ENTERPEOPLE;
  // With room for 100, a channel is normal up to 50 users, busy from 51 and full from 100.
  const State state = userCount >= room ? FULL : userCount > room * BUSY_SHARE ? BUSY : NORMAL;
  // Kept in the slot, since a selected slot still shows the word of its load and the SELECTED
  // state no longer tells which that was.
  m_slots[std::size_t(slot)].word = localText(state == FULL   ? T::CHANNEL_FULL_TID
                                              : state == BUSY ? T::CHANNEL_TRAFFIC_TID
                                                              : T::CHANNEL_RELAXED_TID);
  apply(slot, state);
}

void Channel_UI::apply(int number, State state) {
  Slot& slot = m_slots[std::size_t(number)];
  if (!slot.group->visible()) return;
  slot.state = state;
  slot.normal->setVisible(state != SELECTED);
  slot.select->setVisible(state == SELECTED);
  slot.close->setVisible(state == FULL);
  if (state == SELECTED) m_nSelectChannel = channelOf(number);
  const int color = state == BUSY ? 1 : state == FULL ? 2 : 0;
  // The doubled braces print as single ones: channel 7 under a normal load becomes {#0Ch.7#}. A
  // selected slot takes colour 0 too, whatever its load.
  slot.number->setText(fmt::format("{{#{}Ch.{}#}}", color, channelOf(number)));
  slot.status->setText(fmt::format("{{#{}{}#}}", color, slot.word));
}

// --- What the player does ---

int Channel_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  for (int slot = 0; slot < int(m_slots.size()); ++slot)
    if (isIn(m_slots[std::size_t(slot)], point)) press(slot);
  return kv_CoreLayerUI::OnMouseDown(point, mouse);
}

// The panel stands in the middle of the view.
bool Channel_UI::isIn(const Slot& slot, kv_Point point) const {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // In a view 1280 wide with a panel of 800, a group at 40 begins at 640 - 400 + 40 = 280. The
  // edges count as inside.
  const double left = view.width / 2 - m_panel->width() / 2.0 + slot.group->local_x();
  const double top = view.height / 2 - m_panel->height() / 2.0 + slot.group->local_y();
  return point.x >= left && point.x <= left + slot.group->width() && point.y >= top &&
         point.y <= top + slot.group->height();
}

void Channel_UI::press(int number) {
  const Slot& slot = m_slots[std::size_t(number)];
  const bool canChoose = slot.group->visible() && slot.state != FULL;
  // A second press on the selected slot must not get in here: its state is SELECTED by then, and
  // storing that as the state before would lose its load.
  if (canChoose && number != m_selectedSlot) {
    // The old slot gets its look back before m_stateBefore is overwritten with the new slot's
    // state.
    if (m_selectedSlot != NONE) apply(m_selectedSlot, m_stateBefore);
    m_selectedSlot = number;
    m_stateBefore = slot.state;
  }
  if (canChoose) apply(number, SELECTED);
  // A full slot leaves the earlier selection as it is but turns the button off. The channel the
  // player is in can be selected, though not confirmed.
  m_confirm->SetEnable(canChoose && channelOf(number) != currentChannel);
}

void Channel_UI::askToChange() {
  // Pressing confirm again while the question is open does not ask twice.
  if (m_nSelectChannel == 0 || m_question.isOpen()) return;
  m_question = kv_DialogCloser::ask(kv_TextL10N::INST().GetFormat(T::CHANNEL_CHANGE, m_nSelectChannel),
                                    localText(T::BTN_OK), {this, [this] { change(); }}, localText(T::BTN_CANCEL));
}

void Channel_UI::change() {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CHANNEL_CHANGE_REQ{m_nSelectChannel});
  close();
}
