#include "game/login/login_load.h"

#include "game/chat/chat_hooks.h"
#include "game/scenes/popup_helper.h"
#include "objects/client_state.h"
#include "player/user_db.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"

namespace LoginLoad {
namespace {

bool& loading = kv_ClientState<bool>();  // from an accepted login to the end of its load, good or bad
int& openLists = kv_ClientState<int>();  // the bits of those whose last part is still to come

template <class... Requests>
void send() {
  (kv_NetworkUtil::PhysicalSocket().Send(Requests{}), ...);
}

void fail(int code) {
  loading = false;
  kv_UserDB::setLoading(false);
  notices().dispatch(FAILED, code);
}

}  // namespace

platform::Notifier& notices() {
  static const auto& notifier = *new kv_Ref(kv_Make<platform::Notifier>());
  return *notifier;
}

bool refused(int code) {
  if (code == 0) return false;
  openLists = 0;
  kv_NetworkUtil::PrintError(std::uint32_t(code));
  if (loading) fail(code);
  else PopupHelper::OpenErrorMsgPopup(code);
  return true;
}

void arrived(int bit) {
  if (loading) kv_NetworkUtil::Set_LoadingMask(bit);
}

bool beginsList(int bit, int remainCount) {
  const bool isFirst = !(openLists & bit);
  openLists = remainCount == 0 ? openLists & ~bit : openLists | bit;
  return isFirst;
}

void onVersion(int code) {
  if (code != 0) return fail(code);
  loading = false;
  notices().dispatch(VERSION_ACCEPTED);
}

void onLogin(int code) {
  if (code != 0) fail(code);
  else begin();
}

void begin() {
  loading = true;
  kv_UserDB::setLoading(true);
  openLists = 0;  // the last connection may have broken in the middle of one
  kv_NetworkUtil::Clear_LoadingMask();
  SOCKET_CHAT::WHISPER_MY_MESSAGE.clear();
  arrived(ELOAD_STATE::LOGIN);
  notices().dispatch(LOGGED_IN);
  send<CPacket_USER_INFO_REQ>();
}

bool isUnderWay() { return loading; }

void onUser(bool hasCharacter) {
  if (!loading || kv_NetworkUtil::LoadingMask() & ELOAD_STATE::USER) return;
  if (!hasCharacter) {
    kv_UserDB::setLoading(false);
    return notices().dispatch(NO_CHARACTER);
  }
  arrived(ELOAD_STATE::USER);
  // Those without a bit go first, so that their answers are in when the mask is full.
  send<CPacket_CURRENT_DATE_REQ, CPacket_INFORMATION_INFO_REQ, CPacket_COUPON_INFO_REQ, CPacket_GUILD_INFO_REQ>();
  send<CPacket_HOMETOWN_INFO_REQ, CPacket_QUEST_INFO_REQ, CPacket_FELLOW_INFO_REQ, CPacket_ITEM_LIST_REQ,
       CPacket_MISSION_HISTORY_REQ, CPacket_ACHIEVEMENT_INFO_REQ, CPacket_PC_PREV_CLASS_INFO_REQ>();
}

void onComplete(int code) {
  if (refused(code) || !std::exchange(loading, false)) return;
  kv_UserDB::setLoading(false);
  notices().dispatch(COMPLETE);
}

}  // namespace LoginLoad
