/*
 * Shows one conversation, takes in its messages and sends new ones. Both sources, the answer to
 * ResetChatList and the live message given to takeLive, go through merge, which keeps m_chats
 * sorted and schedules one show() for the rows. m_info.lastChatId is the shared mark: it filters
 * live messages, reveals gaps, sets where the next request starts and is what sendReadMark
 * reports. open() fills m_info in a callback handed to ckey_active, and ActivedCall relies on it.
 * The text itself is written in a second layer, which the conversation creates, owns and gives its
 * ids.
 */
#include "game/social/chat_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "engine/keyboard.h"
#include "game/fillers/calendar.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/dunnet/dunnet_channel.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "game/social/dunnet/service_time.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/screens/owned_screen.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DuntalkChat;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;

namespace {

constexpr int PAGE = 100, LINE_WIDTH = 60;
constexpr std::ptrdiff_t MOST_CHATS = 5 * PAGE;  // of which each makes many rows

}  // namespace

void DunTalkChat_UI::open(const Info& info) {
  // Info is copied into the callback, so the caller's own may be gone when it runs. The messages
  // are cleared with it, or show() in ActivedCall would bring up those of the conversation before.
  const auto prepare = [info](int, kv_CoreLayerUI* layer) {
    auto* const screen = dynamic_cast<DunTalkChat_UI*>(layer);
    if (!screen) return;
    screen->m_info = info;
    screen->m_chats.clear();
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::DunTalkChat, prepare);
}

DunTalkChat_UI::DunTalkChat_UI() {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { leave(); }}));
}

void DunTalkChat_UI::dispose() {
  // InitializedCall created the input layer separately, so it is taken down here together with its
  // owner.
  kv_DestroyOwned(m_input);
  kv_CoreLayerUI::dispose();
}

void DunTalkChat_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_chat", m_list);
  m_list->setItemRendererClass<kv_TileDunTalkChat>();
  m_input =
      kv_UIMgr::INST->CreateUI_Immediately<DunTalkChatInput_UI>(kv_ConstVars::DUNTALK_RES_CHATINPUT, UILayerGroup::TOP);
  // The handlers carry no names, so their order alone ties them to the layout: menu, write,
  // delete, web page, leave.
  DataFormContainer().setEventFormSource(
      {{this, [this] { showMenu(!Is_UIControlVisible("group_menu")); }},
       {this, [this] { write(); }},
       {this, [this] { askToDelete(); }},
       {this, [] { WebViewHelper::LoadUrlViewWebPage(kv_ConstVars::DUNTALK_URL_WEBVIEW); }},
       {this, [this] { leave(); }}});
}

void DunTalkChat_UI::ActivedCall() {
  m_chatList = kv_Make<LiveQuestion>(), m_readMark = kv_Make<LiveQuestion>();
  show();
  ResetChatList();
  showMenu(false);
  Panel(this).foreignText("label_chat_title", m_info.nickname);
  SetWsReceiveCallback({this, [this](const kv_WebValue& message) { takeLive(message); }});
  sendReadMark();
}

void DunTalkChat_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  SetWsReceiveCallback(nullptr);
}

void DunTalkChat_UI::leave() {
  m_readMark->askNext();  // or what was read last would count as new
  SetNotiCount();
  close();
  if (m_info.backToTalkList) kv_UIMgr::INST->ckey_active(UIFileCID::DunTalk);
}

// --- Messages ---

// The answer may come after a live message, or after another conversation was opened.
void DunTalkChat_UI::ResetChatList(bool bUseLoadingUI) {
  // The ids are copied when the list is asked for and compared when it arrives, so an answer for
  // another conversation is dropped.
  const auto take = [this, id = m_info.uniqueId, idType = m_info.idType](const kv_WebValue& answer) {
    if (id != m_info.uniqueId || idType != m_info.idType) return;
    Chats chats;
    for (const kv_WebValue& entry : answer["chats"].items()) chats.emplace_back(entry);
    merge(chats);
    if (m_chats.empty() || m_chats.back().chat_id <= m_info.lastChatId) return;
    m_info.lastChatId = m_chats.back().chat_id;  // newer ones than the list knew
    sendReadMark();
  };
  const auto ask = [=, this](const Reply& ends) {
    // The start is worked out when the question is put, from the newest id known then: 250 gives
    // 150, and 40 gives 1 rather than -60. take runs before ends, so the messages are merged by
    // the time the question is told of its end.
    Request_ChatList(m_info.idType, m_info.uniqueId, after(kv_Call<const kv_WebValue&>(this, take), ends),
                     std::max(m_info.lastChatId - PAGE, 1), PAGE, bUseLoadingUI);
  };
  m_chatList->ask({this, ask});
}

void DunTalkChat_UI::takeLive(const kv_WebValue& message) {
  if (!message.isPresent()) return ResetChatList(false);
  Chats chats;
  for (const kv_WebValue& entry : message["chats"].items())
    if (entry["id"].text() == m_info.uniqueId && entry["id_type"].integer() == m_info.idType &&
        entry["chat_id"].integer() > m_info.lastChatId)
      chats.emplace_back(entry);
  if (chats.empty()) return;
  // Checked before lastChatId moves on: with 40 as the last id, 41 follows on, while 42 means that
  // 41 is missing and the list is asked for again. min needs at least one entry, which the return
  // above ensures.
  const bool isAnyLost = std::ranges::min(chats, {}, &DuntalkChat::chat_id).chat_id > m_info.lastChatId + 1;
  for (const DuntalkChat& chat : chats) m_info.lastChatId = std::max(m_info.lastChatId, chat.chat_id);
  merge(chats);
  sendReadMark();
  if (isAnyLost) ResetChatList(false);
}

void DunTalkChat_UI::merge(const Chats& chats) {
  m_chats.insert(m_chats.end(), chats.begin(), chats.end());
  // The sort is stable and known messages stand in front, so of two with the same id the one
  // already held stays and the newcomer is erased.
  std::ranges::stable_sort(m_chats, {}, &DuntalkChat::chat_id);
  const auto known = std::ranges::unique(m_chats, {}, &DuntalkChat::chat_id);
  m_chats.erase(known.begin(), known.end());
  if (std::ssize(m_chats) > MOST_CHATS) m_chats.erase(m_chats.begin(), m_chats.end() - MOST_CHATS);
  // The first merge schedules the event and later ones return until it has run, so three merges in
  // a row make one show().
  if (std::exchange(m_isShowDue, true)) return;  // many may come at once
  qd_EventHelper::DispatchEvent(0, {this, [this] {
                                      m_isShowDue = false;
                                      show();
                                    }});
}

void DunTalkChat_UI::show() {
  const Chats rows = LongChatTextSplit(m_chats, LINE_WIDTH);
  m_list->DataProvider().Set(rows);
  if (!rows.empty()) m_list->scrollToIndex(int(rows.size()) - 1);
}

void DunTalkChat_UI::sendReadMark() {
  m_readMark->ask({this, [this](const Reply& ends) {
                     Request_ChatRead(m_info.idType, m_info.uniqueId, m_info.lastChatId, ends, false);
                   }});
}

// --- The menu ---

void DunTalkChat_UI::showMenu(bool on) { Panel(this).enable("group_menu", on); }

void DunTalkChat_UI::write() {
  if (!m_input) return;
  m_input->SetInfo(m_info.idType, m_info.uniqueId);
  kv_UIMgr::INST->Active(m_input->GetID());
}

void DunTalkChat_UI::askToDelete() {
  if (m_question.isOpen()) return;
  const auto remove = [this] {
    const auto onRemoved = [this](const kv_WebValue&) {
      if (IsActivated()) leave();
    };
    RequestChat_RemoveGroup(m_info.uniqueId, {{this, onRemoved}});
  };
  m_question = kv_DialogCloser();
  // The first button only closes the question, the second closes it and runs remove.
  m_question.watch(
      kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::DUNNET_COMMON_CONFIRM_POPUP,
                                   {.data = {localText(kv_ConstTIDs::DUNTALK_DELETE_CONFIRM)},
                                    .handlers = {m_question.closing(), m_question.closing({this, remove})}}));
}

// --- Writing ---

void DunTalkChatInput_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("input_msg", m_input);
  m_input->maxcharacterlength = MAX_LEN;
  for (const auto* const event :
       {&kv_EventType_UIEvent::FOCUS_IN, &kv_EventType_UIEvent::FOCUS_OUT, &kv_EventType_UIEvent::INPUT_CHANGE})
    on("input_msg", *event, [this] { showCount(); });
  Set_UIControlInputEnable("label_MessageInputGuide", false, false);  // a tap on it reaches the input
  DataFormContainer().setEventFormSource({{this, [this] { close(); }}});
}

void DunTalkChatInput_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  kv_CaretManager::BeginEdit(*m_input);
  showCount();
}

void DunTalkChatInput_UI::DeActivatingCall() {
  // Another input may hold the caret by now, and its edit must go on.
  if (kv_CaretManager::Target() == m_input.get()) kv_CaretManager::EndEdit();
  kv_CoreLayerUI::DeActivatingCall();
}

void DunTalkChatInput_UI::showCount() {
  const bool isEdited = kv_CaretManager::Target() == m_input.get();
  const int length = isEdited ? kv_CaretManager::CaretLength() : int(qd_StringHelper::unitLength(m_input->text()));
  // A length of 12 gives {#012/128#} and the full 128 gives {#1128/128#}: the digit after the
  // first # is 1 only once the limit is reached.
  Set_UILabelText("label_MessageInputCount", fmt::format("{{#{}{}/{}#}}", length < MAX_LEN ? 0 : 1, length, MAX_LEN));
  Set_UIControlVisible("label_MessageInputGuide", !isEdited && length == 0);
}

int DunTalkChatInput_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int ENTER = 13;
  if (keyboard.IsKeyUpOnce(ENTER)) send();
  return kv_CoreLayerUI::OnKeyboardEventProc(keyboard, device);
}

void DunTalkChatInput_UI::send() {
  // The edit ends before text() is read. After a text of nothing but blanks it begins again and
  // nothing is sent.
  if (kv_CaretManager::Target() == m_input.get()) kv_CaretManager::EndEdit();
  const std::string text = m_input->text();
  if (text.find_first_not_of(" \t\r\n\f") == text.npos) return kv_CaretManager::BeginEdit(*m_input);
  // The input is emptied only after a success, so a message that did not get through is still
  // there. The caret returns only if the layer is still open.
  const auto onSent = [this](const kv_WebValue&) {
    m_input->setText("");
    if (kv_UIMgr::INST->FindActivated(GetID())) kv_CaretManager::BeginEdit(*m_input);
    showCount();
  };
  Request_ChatSend(m_idType, m_id, text, "", {{this, onSent}});
}

// --- A line ---

namespace {

enum ColourFormat : int { OWN, FRIEND, TIME = 4 };

void colour(kv_CoreLayerUI& row, const char* label, ColourFormat format) {
  takeFormatColor(row.FindCustomId_Safety<kv_TextLabel>(label), format);
}

// "2026-12-27 18:05:33" as "12/27 18:05", and only the clock for today.
std::string timeText(std::string_view createdAt) {
  if (createdAt.empty()) return "";
  const std::string_view moment = ServiceTime::toMinutes(createdAt);
  const auto blank = moment.find(' ');
  const std::string_view date = moment.substr(0, blank);
  const std::string_view clock = blank == moment.npos ? "" : moment.substr(blank + 1);
  // For 2026-03-05 the hyphens stand at 4 and 7, and atoi drops the leading zeros, which gives
  // 3/5. Without two hyphens month and day stay 0, which is never today.
  const auto first = date.find('-'), second = date.find('-', first + 1);
  int month = 0, day = 0;
  if (second != date.npos) {
    month = std::atoi(std::string(date.substr(first + 1, second - first - 1)).c_str());
    day = std::atoi(std::string(date.substr(second + 1)).c_str());
  }
  const std::tm today = localCalendar(std::time(nullptr));
  const bool isToday = month == today.tm_mon + 1 && day == today.tm_mday;
  return isToday ? fmt::format(" {}", clock) : fmt::format("{}/{} {}", month, day, clock);
}

// Lines are cut by the number of their letters, so the letters of a wide one are narrowed until all of it shows.
void squeeze(kv_TextLabel& label) {
  constexpr int ENOUGH = 4000, MARGIN = 4;
  const int room = label.width();
  // The scale is put back to 1 first, since a tile that was squeezed for an earlier row would be
  // measured too narrow. The label is widened for the same measurement and gets its own width back
  // after it.
  label.textGraphic().setTextScaleX(1);
  label.setWidth(ENOUGH);
  const double needed = label.Field().textWidth() + MARGIN;
  label.setWidth(room);
  // A room of 300 and a text of 396 give 300 / 400 = 0.75; short texts stay at 1 and are not
  // stretched.
  label.textGraphic().setTextScaleX(std::min(room / needed, 1.0));
}

}  // namespace

void kv_TileDunTalkChat::setData(kv_ListItem item) {
  const auto* const chat = takeItem<DuntalkChat>(*this, std::move(item));
  if (!chat) return;
  const Panel panel = this;
  for (const char* const part : {"panel_id_bg", "label_userid", "label_:"}) panel.show(part, !chat->nickname.empty());
  panel.foreignText("label_userid", chat->nickname);
  if (chat->created_at) {
    colour(*this, "label_usermsg", TIME);
    panel.text("label_usermsg", qd_StringHelper::PadCharUntilFullBytes(timeText(*chat->created_at), LINE_WIDTH, false));
  } else {
    const ColourFormat own = chat->unique_id == session().PlayerUniqueId ? OWN : FRIEND;
    colour(*this, "label_usermsg", own);
    colour(*this, "label_userid", own);
    panel.foreignText("label_usermsg", chat->message);
  }
  // Comes last, as it measures the text set above.
  squeeze(FindCustomId_Safety<kv_TextLabel>("label_usermsg"));
}
