#include "game/friends/friend_code_helper.h"

#include "data/enums/screen_ids.h"
#include "game/friends/friend_receivers.h"
#include "objects/client_state.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace FriendCodeHelper {
namespace {

std::string& code = kv_ClientState<std::string>();
int& count = kv_ClientState<int>();

}  // namespace

const std::string& friendCode() { return code; }
int friendCount() { return count; }

void SendFriendCodeRegisterInfo() { kv_NetworkUtil::PhysicalSocket().Send(CPacket_MY_FRIEND_CODE_INFO_REQ{}); }

void SetFriendCodeInfo(int newCount, const std::string& newCode) {
  count = newCount;
  code = newCode;
  auto* const screen = kv_AwakeScreen<FriendCodeReceiver>(UIFileCID::FriendMain);
  if (!screen) return;
  screen->SetMyFriendCode(code);
  screen->SetFriendCount(count);
}

}  // namespace FriendCodeHelper
