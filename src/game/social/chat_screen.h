#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "game/social/dunnet/live_question.h"
#include "ui/lists/item_renderer.h"
#include "ui/popups/dialog_closer.h"

class DunTalkChatInput_UI;
class kv_ListControl;
class kv_TextInput;

// One conversation at the social service. Messages that arrive while it is open are shown and marked read at once, the
// player's own too.
class DunTalkChat_UI final : public kv_CoreLayerUI {
 public:
  struct Info {
    int idType = 0;
    std::string uniqueId, nickname, iconUrl;
    int lastChatId = 0;
    bool backToTalkList = false;
  };
  static void open(const Info& info);

  DunTalkChat_UI();
  void dispose() override;

 private:
  using Chats = std::vector<DunnetStruct::DuntalkChat>;

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void ResetChatList(bool bUseLoadingUI = true);
  void takeLive(const kv_WebValue& message);
  void merge(const Chats& chats);
  void show();
  void sendReadMark();

  void showMenu(bool on);
  void write();
  void askToDelete();
  void leave();

  Info m_info;
  Chats m_chats;  // the oldest first
  bool m_isShowDue = false;
  kv_Ref<qd_DunnetHelper::LiveQuestion> m_chatList, m_readMark;  // of this conversation
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<DunTalkChatInput_UI> m_input;
  kv_DialogCloser m_question;
};

// Where a message is written. It stays open for the next one.
class DunTalkChatInput_UI final : public kv_CoreLayerUI {
 public:
  static constexpr int MAX_LEN = 128;

  void SetInfo(int idType, const std::string& uniqueId) { m_idType = idType, m_id = uniqueId; }

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  void showCount();
  void send();

  int m_idType = 0;
  std::string m_id;
  kv_Ref<kv_TextInput> m_input;
};

// A line of a message, or the one with its time.
class kv_TileDunTalkChat final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
};
