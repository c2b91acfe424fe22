/*
 * Offers the player the next step of room for fellows. The question shows a price and a number of
 * slots, and a yes sends the request only if that price still holds. If the step has changed or
 * none is left, control goes back to the start, which asks again or says that there is no more.
 */
#include "game/party/fellow_room.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/menu/charge_prompt.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "rules/storage_room.h"

// An earlier extension may have come through since the player was told the price.
static void extendStorage(int toldPrice) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  const auto next = nextFellowRoom(player.FellowSlotLevel());
  // If 100 was told and the next step now costs 200, the player is asked again with 200 instead of
  // sending at once.
  if (!next || next->price != toldPrice) return offerFellowRoom();
  if (player.Cash() >= next->price) kv_NetworkUtil::PhysicalSocket().Send(CPacket_UPGRADE_FELLOW_SLOT_REQ{});
  else qd_UIDataSettingHelper::OpenChargeDragonStonePopup();
}

void offerFellowRoom() {
  const auto next = nextFellowRoom(kv_UserDB::UserStatusModel().FellowSlotLevel());
  if (!next)
    return PopupHelper::OpenPopupStype1InputTextTID(0, kv_ConstTIDs::FELLOWINFO_CANTEXTEND, false,
                                                    kv_ConstTIDs::BTN_OK_02);
  PopupHelper::confirm(
      kv_TextL10N::INST().GetFormat(kv_ConstTIDs::FELLOWINFO_EXTENTCONFIRM_01, next->price, next->slots),
      [price = next->price] { extendStorage(price); });
}
