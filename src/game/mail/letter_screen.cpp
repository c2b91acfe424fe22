/*
 * Serves as one window with two modes, writing a letter and reading one, and showMode switches
 * between their controls. The three inputs hold the draft and keep it while a letter is being
 * read, so an answer or an older draft can go on afterwards. The static entry points hand
 * ckey_active a callback that fills the screen. Drafts for other receivers move between the inputs
 * and m_waiting through begin. A sent letter is copied to m_sent and the lock is held until
 * OnRecvSend brings the result, which may come after the window has closed.
 */
#include "game/mail/letter_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/lists/list_control.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

namespace {

std::vector<std::string> friends() {
  std::vector<std::string> names;
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& each) {
    if (each.isFriend()) names.push_back(each.m_wstrUserName);
    return true;
  });
  return names;
}

// A row of the list holds a line of the letter, which may be longer than the list is high.
std::vector<kv_Ref<kv_FormItem>> linesOf(const std::string& letter, const platform::TextField& like, int width) {
  // This field is never shown: it only wraps the text. It needs the same format and width as the
  // real one, or the rows would break in other places than the list has room for.
  const auto field = kv_Make<platform::TextField>();
  field->setFormat(like.format());
  field->setMultiline(true);
  field->setWordWrap(true);
  field->setSize(width, 0);
  field->setText(letter);
  std::vector<kv_Ref<kv_FormItem>> rows;
  for (int i = 0; i < field->numLines(); ++i) {
    const auto [offset, length, height, top] = field->line(i);
    std::string line = field->text().substr(offset, length);
    // The slice of a line can include the newline that ended it, which would add a second line to
    // a row meant for one.
    std::erase(line, '\n');
    rows.push_back(kv_Make<kv_FormItem>(std::vector<kv_UIValue>{kv_TextMarkup::plain(line)}));
  }
  return rows;
}

}  // namespace

// --- Ways in ---

void Postbox_Write_UI::write(const std::string& receiver) {
  const auto prepare = [receiver](int, kv_CoreLayerUI* layer) {
    auto* const screen = dynamic_cast<Postbox_Write_UI*>(layer);
    if (!screen) return;
    // Without a receiver, begin runs only when all three inputs are empty. With one, it runs only
    // when the name differs from the input, so opening the window again for the same person keeps
    // the text. A draft to "Ann" is set aside by write("Bob"), and a later write("Ann") brings it
    // back.
    if (receiver.empty() ? screen->isEmpty() : receiver != screen->m_receiver->text()) screen->begin(receiver);
    // Cleared before showMode, which reads it to decide on the friend buttons.
    screen->m_isAnswering = false;
    screen->showMode(false);
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::Postbox_Write, prepare);
}

void Postbox_Write_UI::read(const CMsgData& letter, const std::string& contents) {
  const auto prepare = [letter, contents](int, kv_CoreLayerUI* layer) {
    auto* const screen = dynamic_cast<Postbox_Write_UI*>(layer);
    if (!screen) return;
    // Kept for reply and leave, which need the sender and title after this callback is done.
    screen->m_sender = letter.m_wstrName, screen->m_readTitle = letter.m_wstrTitle;
    const Panel panel = screen;
    panel.foreignText("label_readmailsenduser", letter.m_wstrName);
    panel.foreignText("label_title", letter.m_wstrTitle);
    screen->m_read->DataProvider().Set(linesOf(contents, screen->m_contents->Field(), screen->m_read->width()));
    screen->showMode(true);
    // Must follow showMode, which enables the reply button for reading whoever the sender is.
    screen->FindCustomId_Safety("btn_reply").SetEnable(!letter.m_bIsGM);
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::Postbox_Write, prepare);
}

// --- The screen ---

Postbox_Write_UI::Postbox_Write_UI() {
  // The back key closes an open friend list first, and only then leaves. It passes false, so an
  // answer that has a text is kept.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] {
                                                    if (Is_UIControlVisible("group_friend_list")) showFriends(false);
                                                    else leave(false);
                                                  }}));
}

void Postbox_Write_UI::InitializedCall() {
  bind("input_receiver", m_receiver);
  bind("label_letter_title", m_title);
  bind("label_letter_input", m_contents);
  m_receiver->maxcharacterlength = m_title->maxcharacterlength = 15;
  m_contents->Field().setMultiline(true);
  m_contents->maxcharacterlength = 138;
  m_contents->maxLineNum = 7;
  bind("list_friend", m_friendList);
  bind("list_ReadMessage", m_read);
  for (const auto& list : {m_friendList, m_read}) list->setItemRendererClass<kv_ItemRenderer>();

  on("input_receiver", kv_EventType_UIEvent::FOCUS_IN, [this] { m_isAnswering = false; });  // it is another's now
  onClick("btn_sendmessage", [this] { send(); });
  onClick("btn_reply", [this] { reply(); });
  onClick("btn_return", [this] { leave(true); });
  for (const char* const button : {"btn_friend_list", "btn_friend_list_2"})
    onClick(button, [this] { showFriends(!Is_UIControlVisible("group_friend_list")); });
  onClick("btn_friend_prev", [this] { showFriendPage(m_page - 1); });
  onClick("btn_friend_next", [this] { showFriendPage(m_page + 1); });
  for (const char* const arrow : {"btn_friend_prev", "btn_friend_next"})
    FindCustomId_Safety(arrow).countsEachTap = true;
}

// The names must be fetched before the first page is laid out from them. They stay as they are
// until the next activation.
void Postbox_Write_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  m_friends = friends();
  showFriends(false);
  showFriendPage(0);
}

// What was begun stays for the next time, but not what is on its way.
void Postbox_Write_UI::DeActivedCall() {
  kv_CaretManager::EndEdit();
  // With the lock held the letter is still under way, so the inputs are emptied. The copy in
  // m_sent remains, and OnRecvSend can put it back if the server refuses it.
  if (m_lock->isHeld()) setLetter({});
  Popup_UI::DeActivedCall();
}

// Set m_isAnswering before calling this: an answer has a fixed receiver, so the friend buttons are
// off for it as well as for reading. The friend list is closed on each change of mode.
void Postbox_Write_UI::showMode(bool isReading) {
  m_isReading = isReading;
  const Panel panel = this;
  for (const char* const part : {"title_send", "group_send_mail", "group_mail_input", "btn_sendmessage"})
    panel.enable(part, !isReading);
  for (const char* const button : {"btn_friend_list", "btn_friend_list_2"})
    panel.enable(button, !isReading && !m_isAnswering);
  for (const char* const part : {"title_read", "group_read_mail", "group_readmail_userid", "btn_reply"})
    panel.enable(part, isReading);
  showFriends(false);
}

CPacket_MSG_SEND_REQ Postbox_Write_UI::letter() const {
  return {m_receiver->text(), m_title->text(), m_contents->text()};
}

void Postbox_Write_UI::setLetter(const CPacket_MSG_SEND_REQ& letter) {
  kv_CaretManager::EndEdit();
  m_receiver->setText(letter.m_wstrReceiveUserName);
  m_title->setText(letter.m_wstrTitle);
  m_contents->setText(letter.m_wstrContent);
}

bool Postbox_Write_UI::isEmpty() const {
  return m_receiver->text().empty() && m_title->text().empty() && m_contents->text().empty();
}

// What was begun for somebody else waits until the player next writes to them, or to nobody in particular.
void Postbox_Write_UI::begin(const std::string& receiver) {
  // Only a draft with a text is set aside; one with just a receiver or a title is dropped. It goes
  // to the front, so the search below meets the latest one first, and an empty receiver matches
  // whatever is there.
  if (!m_contents->text().empty()) m_waiting.push_front(letter());
  const auto next = std::ranges::find_if(m_waiting, [&](const CPacket_MSG_SEND_REQ& letter) {
    return receiver.empty() || letter.m_wstrReceiveUserName == receiver;
  });
  if (next == m_waiting.end()) return setLetter({receiver});
  setLetter(*next);
  // Erased only now, because setLetter was given a reference into the list.
  m_waiting.erase(next);
}

std::string Postbox_Write_UI::answerTitle() const {
  // A title with "RE:" anywhere in it is left alone, so "Hello" becomes "RE:Hello" and stays that
  // through further answers.
  return m_readTitle.find("RE:") != std::string::npos ? m_readTitle : "RE:" + m_readTitle;
}

// The text that was begun before stays, unless it was for somebody else.
void Postbox_Write_UI::reply() {
  // With a draft to "Ann" and a letter from "Bob", begin sets Ann's aside and fetches one waiting
  // for Bob, if there is any. The next step then replaces receiver and title, but keeps the text
  // that begin has left in the input.
  if (!m_receiver->text().empty() && m_receiver->text() != m_sender) begin(m_sender);
  setLetter({m_sender, answerTitle(), m_contents->text()});
  m_isAnswering = true;
  showMode(false);
}

// Gives the text for the first gap, in the order receiver, title, contents, or 0 when the letter
// is complete. The caller uses that 0 as false.
std::uint32_t Postbox_Write_UI::whatIsMissing() const {
  if (m_receiver->text().empty()) return TID::RECEIVER_EMPTY;
  if (m_title->text().empty()) return TID::TITLE_EMPTY;
  return m_contents->text().empty() ? TID::LETTER_EMPTY : 0;
}

void Postbox_Write_UI::send() {
  kv_CaretManager::EndEdit();
  if (const std::uint32_t reason = whatIsMissing()) return PopupHelper::OpenPopupStype1InputTextTID(0, reason);
  if (EtcHelper::FilterChat(m_title->text()) || EtcHelper::FilterChat(m_contents->text()))
    return PopupHelper::OpenPopupStype1InputTextTID(0, TID::SLANG);
  // Copied before sending, as the inputs may be empty or hold another draft by the time the answer
  // comes. The lock begins only if the socket took the request.
  m_sent = letter();
  if (kv_NetworkUtil::PhysicalSocket().Send(m_sent)) m_lock->begin();
}

// While the lock is held, a refusal just unlocks the window and the text is still in the inputs.
// Once it is no longer held, a refused letter returns to the inputs if they are empty, and
// otherwise waits in front of the other drafts, so that nothing newer is overwritten.
void Postbox_Write_UI::OnRecvSend(bool hasArrived) {
  if (m_lock->isHeld() && hasArrived) close();  // it stays locked until it has faded out, or it could be sent again
  else if (m_lock->isHeld()) m_lock->end();
  else if (!hasArrived && isEmpty()) setLetter(m_sent);
  else if (!hasArrived) m_waiting.push_front(m_sent);
}

// From an answer back to the letter. When that closes, the answer is forgotten, unless it has a text and a key has
// closed it; what the player has begun for somebody else stays.
void Postbox_Write_UI::leave(bool forgets) {
  // The exchange runs only when writing. It is true for an answer, which then falls through to the
  // letter it belongs to; reading, or writing without answering, closes the window.
  if (m_isReading || !std::exchange(m_isAnswering, false)) {
    const bool isAnswer = m_isReading && m_receiver->text() == m_sender && m_title->text() == answerTitle();
    // With "Ann", "RE:Hello" and a text in the inputs while Ann's "Hello" is read, the button
    // clears them and the back key does not. A draft that is no answer to this letter is cleared
    // only by the button, and only when it is the one being written.
    if (isAnswer ? forgets || m_contents->text().empty() : forgets && !m_isReading) setLetter({});
    return close();
  }
  kv_CaretManager::EndEdit();
  showMode(true);
}

// --- Friends to choose from ---

void Postbox_Write_UI::showFriends(bool on) { Panel(this).enable("group_friend_list", on); }

// Takes any page number and clamps it, so the arrows can simply pass one less or one more. At
// least one row and one page are assumed, which avoids a division by zero and an empty range for
// the clamp. With 23 friends and 10 rows there are (23 + 9) / 10 = 3 pages, the last showing
// indices 20 to 22.
void Postbox_Write_UI::showFriendPage(int page) {
  const int rows = std::max(m_friendList->GetMaxVisibleElement(), 1);
  const int pages = std::max((int(m_friends.size()) + rows - 1) / rows, 1);
  m_page = std::clamp(page, 0, pages - 1);
  std::vector<kv_Ref<kv_FormItem>> shown;
  for (int i = m_page * rows; i < std::min((m_page + 1) * rows, int(m_friends.size())); ++i) {
    const std::string& name = m_friends[std::size_t(i)];
    const std::string label = kv_TextMarkup::plain(name);
    // The name is captured by value, since the reference points into m_friends, which is replaced
    // on activation. Choosing changes the receiver and keeps title and text.
    const kv_UIHandler choose(this, [this, name] {
      setLetter({name, m_title->text(), m_contents->text()});
      showFriends(false);
    });
    shown.push_back(kv_Make<kv_FormItem>(std::vector<kv_UIValue>{label, label, label, label, true},
                                         std::vector<kv_UIHandler>{choose}));
  }
  m_friendList->DataProvider().Set(shown);
  FindCustomId_Safety("btn_friend_prev").SetEnable(m_page > 0);
  FindCustomId_Safety("btn_friend_next").SetEnable(m_page < pages - 1);
  Panel(this).text("label_friend_page",
                   std::to_string(m_page + 1) + localText(TID::POSTBOXWRITE_SLASH) + std::to_string(pages));
}
