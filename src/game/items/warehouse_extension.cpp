/*
 * Sells the player the next warehouse level in two steps. offerWarehouseExtension() looks up the
 * next room and asks with its price. On a yes, extend() looks it up again and then sends the
 * request, opens the charge popup or makes a new offer.
 */
#include "game/items/warehouse_extension.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/menu/charge_prompt.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/network_util.h"
#include "rules/storage_room.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;
using T = kv_ConstTIDs;

namespace {

std::optional<StorageRoom> nextRoom() { return nextWarehouseRoom(kv_UserDB::UserStatusModel().ItemSlotLevel()); }

// An earlier extension may have come through since the player was told the price.
void extend(int toldPrice, const ExtensionTexts& texts) {
  const auto next = nextRoom();
  // Told 10 while the next level now costs 20, the player is asked again with 20; at the last
  // level the new offer tells of the limit.
  if (!next || next->price != toldPrice) return offerWarehouseExtension(texts);
  if (kv_UserDB::UserStatusModel().Cash() >= next->price)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_UPGRADE_ITEM_SLOT_REQ{});
  else qd_UIDataSettingHelper::OpenChargeDragonStonePopup();
}

}  // namespace

bool canExtendWarehouse() { return nextRoom().has_value(); }

void offerWarehouseExtension(const ExtensionTexts& texts) {
  const auto next = nextRoom();
  if (!next) {
    kv_DialogCloser::tell("", localText(T::INVENSKINLAYER_WARNING_LIMIT_REACHED_01), localText(texts.limitOk));
    return;
  }
  // The texts and the price are captured by value, since the answer may come after this function
  // has returned.
  kv_DialogCloser::ask(
      kv_TextL10N::INST().GetFormat(T::INVENSKINLAYER_SPENDCASH_NOTI_01, next->price, next->slots),
      localText(texts.yes), [texts, price = next->price] { extend(price, texts); }, localText(texts.no));
}
