/*
 * Takes in the server's answer about the balance of premium currency; a refused answer leaves the
 * balance as it was.
 */
#include "game/shop/cash_hooks.h"

#include "game/scenes/popup_helper.h"
#include "game/shop/cash_shop_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/shop_messages.h"

namespace SOCKET_CASH {
namespace {

void Recv_REFRESH_CASH_RES(const CPacket_REFRESH_CASH_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // The status model comes first, so that whatever onRefreshed sets off finds the new balance.
  kv_UserDB::UserStatusModel().UpdateCash(answer);
  qd_CashShopHelper::onRefreshed();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_REFRESH_CASH_RES); }

}  // namespace SOCKET_CASH
