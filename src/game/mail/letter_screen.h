#pragma once

#include <list>

#include "protocol/messages/mail_messages.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/screen_part.h"

class kv_ListControl;
class kv_TextInput;

// Where a letter is written, to a friend from the list or to any name, or read and answered.
class Postbox_Write_UI final : public Popup_UI {
 public:
  static void write(const std::string& receiver = {});  // without one, the letter that was begun last goes on
  static void read(const CMsgData& letter, const std::string& contents);

  Postbox_Write_UI();
  void OnRecvSend(bool hasArrived);  // else the player can mend the letter, also after the window has closed

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;

  void showMode(bool isReading);
  CPacket_MSG_SEND_REQ letter() const;
  void setLetter(const CPacket_MSG_SEND_REQ& letter);
  bool isEmpty() const;
  void begin(const std::string& receiver);
  std::string answerTitle() const;
  void reply();
  void send();
  void leave(bool forgets);  // by its button, and not by a key that is hit by mistake
  std::uint32_t whatIsMissing() const;

  void showFriends(bool on);
  void showFriendPage(int page);

  kv_Ref<kv_TextInput> m_receiver, m_title, m_contents;
  kv_Ref<kv_ListControl> m_friendList, m_read;
  std::string m_sender, m_readTitle;
  CPacket_MSG_SEND_REQ m_sent;
  std::list<CPacket_MSG_SEND_REQ> m_waiting;  // from the last one that was begun
  bool m_isReading = false, m_isAnswering = false;
  std::vector<std::string> m_friends;
  int m_page = 0;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};
