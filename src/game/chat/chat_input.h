#pragma once

#include "game/chat/channel_lists.h"
#include "game/chat/flood_guard.h"
#include "game/chat/phrase_pager.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_input.h"

// Where the player writes: to everybody in the channel that shows, or in a whisper, whose line begins with the name of
// the player who gets it. Enter confirms that name, and sends the message.
class ChattingInput_UI final : public kv_CoreLayerUI {
 public:
  enum : int { WHISPER = 1, EVERYBODY };                         // the chat mode, which outlives the closing
  enum : int { NONE, PRIVATE_INPUT_ID, PRIVATE_INPUT_MESSAGE };  // what is being typed of a whisper

  void SetChattingMsg(const ChatLines& lines, int channel = -1);  // -1: of the channel that shows
  void setChattingMode(int mode);
  void setTalkwhisperUserId(const std::string& name);
  void setPrivateInputMode(int mode);         // PRIVATE_INPUT_ID asks for the name anew
  void takeBack(const std::string& refused);  // a whisper that did not arrive, to be sent to another name

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  void OnFocusOut() override;

  void bindLine();
  void beginLine();
  void typeName();
  void showName();
  void placeName(int width);
  void placeMessage(int x, int width);
  void followTyping();
  void showCount();
  void clearMessage();

  void onEnter();
  void confirmName();
  bool send();  // false when the line was refused
  void InputMessage(const std::string& message);
  void SendInstantChat(const std::string& phrase);
  void warn(const std::string& text);

  bool isWhisper() const { return m_eChattingMode == WHISPER; }

  int m_eChattingMode = EVERYBODY, m_ePrivateInputMode = NONE;
  std::string m_strPrivateChattingUserId;  // who gets the whispers
  ChannelLists m_channels;
  PhrasePager m_phrases;
  FloodGuard m_floodGuard;
  kv_DialogCloser m_warning;

  kv_Ref<kv_Group> m_privateGroup, m_globalGroup;
  kv_Ref<kv_TextInput> m_name, m_nameHint, m_message, m_messageHint;
  kv_Ref<kv_CoreControl> m_namePlate;
  kv_Ref<kv_TextLabel> m_guide, m_count;
  int m_lineStart = 0;
};
