#pragma once

class kv_DefClientPacket;

// The part of the screen UIFileCID::Postbox that steers its run of accepting all presents. While that is on, the hooks
// show no refusal but note it here.
class MailboxReceiver {
 public:
  bool _isGiftAllRecving = false;
  int errorPopupMsgIdx = 0;  // the last code
  bool isFullInventory = false, isFullFellow = false, isFullOverFlowPoint = false;

 protected:
  ~MailboxReceiver() = default;
};

// The gift box. What an accepted present gives comes by notices of its own, so these hooks change no model.
namespace SOCKET_PRESENT {

void registerHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_PRESENT
