/*
 * Builds the requests to put on, swap and take off an item, each with the player's own UID as
 * owner, and passes them to one send helper.
 */
#include "game/items/equip_request.h"

#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/network_util.h"

namespace {

void send(kv_MessageRef request, EquipWait wait) {
  const bool hasLeft = kv_NetworkUtil::PhysicalSocket().Send(request);
  // Skipped when the send failed: no answer would come to a request that never left, and the lock
  // on input would stay.
  if (hasLeft && wait == EquipWait::COVERED) qd_LoadingBarHelper::AwaitAnswer();
}

std::uint32_t player() { return kv_UserDB::UserStatusModel().UID(); }

}  // namespace

void requestEquip(std::uint32_t uid, EquipWait wait) {
  send(CPacket_EQUIP_ITEM_REQ{.m_EquipOwnerUID = player(), .m_ItemUID = uid}, wait);
}

void requestSwap(std::uint32_t uid, std::uint32_t wornUid, EquipWait wait) {
  send(CPacket_SWAP_ITEM_REQ{.m_EquipOwnerUID = player(), .m_ItemEquipUID = uid, .m_ItemUnEquipUID = wornUid}, wait);
}

void requestTakeOff(std::uint32_t uid, EquipWait wait) {
  send(CPacket_UNEQUIP_ITEM_REQ{.m_EquipOwnerUID = player(), .m_ItemUID = uid}, wait);
}
